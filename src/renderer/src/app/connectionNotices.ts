import type { ConnectionState } from '../../../shared/domain/connection'
import { notify } from '../services/notices'
import { linkedUnreadAdvice } from '../state/linkedStore'
import { useSessionStore } from '../state/sessionStore'
import { isTablet } from '../state/tabletMode'

/** A desk stopped answering and was given up on. */
export function announceLost(previous: ConnectionState, next: ConnectionState): void {
  if (previous.status === 'reconnecting' && next.status === 'disconnected' && next.lastError) {
    notify('warning', next.lastError)
  }
}

export function announceLinkedUnread(previous: ConnectionState, next: ConnectionState, label: string): void {
  if (!next.readIncomplete || previous.readIncomplete) return
  const canManage = !isTablet() && useSessionStore.getState().can({ capability: 'connection.manage' })
  notify(
    'warning',
    `Part of ${label || 'the linked desk'} could not be read, so what is sent to it may rest on out-of-date values. ${linkedUnreadAdvice(canManage)}`,
  )
}
