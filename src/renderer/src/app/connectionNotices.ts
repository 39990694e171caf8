import type { ConnectionState } from '../../../shared/domain/connection'
import { isSameDesk } from '../../../shared/domain/console'
import { heardDb, isInaudible } from '../../../shared/domain/groupSilence'
import { type LinkedDeskState, linkedTarget } from '../../../shared/domain/linkedDesk'
import { isOn, P, type ParamChange, paramKey, splitParamKey } from '../../../shared/domain/params'
import { isSwitched } from '../../../shared/domain/switches'
import { itemLabel } from '../components/pickers/paramItems'
import { notify } from '../services/notices'
import { isLive, lostDeskText, useConnectionStore } from '../state/connectionStore'
import { useConsoleStore } from '../state/consoleStore'
import { linkedUnreadAdvice } from '../state/linkedStore'
import { silentMetersText } from '../state/meterStore'
import { reportedChanges } from '../state/reportedChanges'
import { useSessionStore } from '../state/sessionStore'
import { isTablet } from '../state/tabletMode'

/** The linked desk stopped answering and was given up on. Of the one in control a banner says so. */
export function announceLost(previous: ConnectionState, next: ConnectionState): void {
  if (previous.status === 'reconnecting' && next.status === 'disconnected' && next.lastError) {
    notify('warning', lostDeskText(next.lastError, managesConnection()))
  }
}

export function announceLinkedUnread(previous: ConnectionState, next: ConnectionState, label: string): void {
  if (!next.readIncomplete || previous.readIncomplete) return
  notify(
    'warning',
    `Part of ${label || 'the linked desk'} could not be read, so what is sent to it may rest on out-of-date values. ${linkedUnreadAdvice(managesConnection())}`,
  )
}

const managesConnection = () => !isTablet() && useSessionStore.getState().can({ capability: 'connection.manage' })

/** Once, wherever the engineer looks at meters. A console that has gone itself is told of otherwise. */
export function announceSilentMeters(wasSilent: boolean, isSilent: boolean): void {
  const { status, missedHeartbeats = 0 } = useConnectionStore.getState().connection
  if (isSilent && !wasSilent && status === 'connected' && missedHeartbeats === 0) notify('warning', silentMetersText())
}

const CLEARLY_LOUDER_DB = 6

/**
 * Once the link is down, the computer takes back what the console has never confirmed. Whoever has just muted what whistles
 * looks at the stage, not at the button.
 */
export function announceUnconfirmed(changes: readonly ParamChange[]): void {
  if (isLive(useConnectionStore.getState().connection)) return
  const { values } = useConsoleStore.getState()
  const { canWrite } = useSessionStore.getState()
  const isMuted = ({ key, value }: ParamChange) => splitParamKey(key).path === P.mute && isOn(value)
  const muted = new Set(changes.filter(isMuted).map(({ key }) => key))
  const isLost = ({ key, value }: ParamChange) => {
    const { entity, path } = splitParamKey(key)
    if (path === P.mute) return isSwitched(values[key], value) && canWrite(key)
    const isPulledDown = path === P.fader && heardDb(value) - heardDb(values[key] ?? value) >= CLEARLY_LOUDER_DB
    const mute = paramKey(entity, P.mute)
    return isPulledDown && !isOn(values[mute]) && !muted.has(mute) && canWrite(key)
  }
  const stateOf = (change: ParamChange) => {
    if (isMuted(change)) return 'muted'
    const { key } = change
    return splitParamKey(key).path === P.mute || isInaudible(values[key]) ? 'open' : 'as loud as before'
  }
  const lost = changes.filter(isLost)
  // A musician's pull on a send goes back as well.
  const told = new Set(lost.map(({ key }) => splitParamKey(key).entity))
  const own = ownItem(changes.filter(({ key }) => !told.has(splitParamKey(key).entity)))
  if (own) notify('error', `${own}: the console has not confirmed your last change.`)
  // The last one is read first.
  for (const state of ['muted', 'as loud as before', 'open']) {
    const strips = lost.filter((change) => stateOf(change) === state)
    const names = strips.map(({ key }) => itemLabel(splitParamKey(key).entity, values))
    const who = names.length > 3 ? `${names.length} strips` : names.join(', ')
    // It may have arrived all the same, and only the console's word got lost.
    if (who) notify('error', `${who} may still be ${state}: the console has not confirmed the change.`)
  }
}

/** The network was away for a moment: what has come too late no longer makes anything louder. */
export function announceLate(changes: readonly ParamChange[]): void {
  const own = ownItem(changes)
  if (own) notify('error', `${own}: the console has not taken your last change. Set it again.`)
}

/** Longer than a console can be away before the link counts as lost. */
const OWN_CHANGE_MS = 10_000

/** The first of these that this window itself has set. */
function ownItem(changes: readonly ParamChange[]): string | undefined {
  const own = changes.find(({ key }) => reportedChanges.setMsAgo(key) < OWN_CHANGE_MS)
  return own && itemLabel(splitParamKey(own.key).entity, useConsoleStore.getState().values)
}

/** Under another address it is known for the desk in control only once it answers, and is then unlinked without a word. */
export function announceSameDesk(previous: LinkedDeskState, next: LinkedDeskState): void {
  const { target, identity } = useConnectionStore.getState().connection
  const linked = linkedTarget(previous.settings)
  if (!linked || linkedTarget(next.settings) || isSameDesk(linked, target)) return
  if (identity?.serial && identity.serial === next.connection.identity?.serial) {
    notify('warning', 'That is the desk the app is connected to: link the other one')
  }
}
