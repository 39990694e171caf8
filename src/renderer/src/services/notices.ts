import { isFaderOrMute } from '../../../shared/domain/params'
import { SCENE_CUT_OFF } from '../../../shared/domain/scenes'
import type { IpcError, IpcResult } from '../../../shared/ipc/results'
import { keptWork } from '../state/keptWork'
import { type LostChange, type Notification, useUiStore } from '../state/uiStore'

export const notify: ReturnType<typeof useUiStore.getState>['notify'] = (severity, message, lost) =>
  useUiStore.getState().notify(severity, message, lost)

/** For news of what the console has got: behind that "Scene recalled" would come up once more, or that it has gone. */
export function withdrawOutcome(): void {
  const { dismiss, notifications } = useUiStore.getState()
  for (const { id, severity, message } of notifications)
    if (severity === 'success' || message === SCENE_CUT_OFF) dismiss(id)
}

/** Another scene is on: nobody misses a change of before. `butStrips`: a microphone may be open as it was. */
export function withdrawLost({ butStrips = false } = {}): void {
  const { dismiss, notifications } = useUiStore.getState()
  // What the scene has set of these, `followLost` has taken off already.
  const isOfStrips = ({ held }: LostChange) => held.some(({ key }) => isFaderOrMute(key))
  // No scene sets where the talkback goes.
  const isOfDesk = ({ held }: LostChange) => held.some(({ key }) => key.startsWith('sys/talk.'))
  for (const { id, lost } of notifications) if (lost && !(butStrips && isOfStrips(lost)) && !isOfDesk(lost)) dismiss(id)
}

const keptLost = keptWork<Notification[]>('corvane.lost')

/** Before a tablet's page starts anew: whoever has muted what whistles still doesn't know whether it is. */
export const keepLost = (): void => keptLost.write(useUiStore.getState().notifications.filter(({ lost }) => lost))

export function restoreLost(): void {
  tellAgain(keptLost.read())
  keptLost.forget()
}

/** By the serial number of the desk that hasn't taken it. */
const lostElsewhere = new Map<string, readonly Notification[]>()

/** Control goes from one desk to another. Once it is back, a microphone that was to be muted may still be open there. */
export function followDesk(from: string, to: string): void {
  lostElsewhere.set(
    from,
    useUiStore.getState().notifications.filter(({ lost }) => lost),
  )
  withdrawLost()
  tellAgain(lostElsewhere.get(to))
}

function tellAgain(notices: readonly Notification[] = []): void {
  for (const { severity, message, lost } of notices) notify(severity, message, lost)
}

/** Once all of a scene has arrived, no earlier one that it hasn't may come up again. A MUTE that was lost still is. */
export function withdrawAllButLost(): void {
  const { dismiss, notifications } = useUiStore.getState()
  for (const { id, lost } of notifications) if (!lost) dismiss(id)
}

/** `attempt` says what was tried, where the message alone would leave that open. */
export const notifyError = ({ message }: IpcError, attempt?: string): void =>
  notify('error', attempt ? `${attempt}: ${message}` : message || 'Failed')

/** What was answered; a failure is shown to the engineer and gives nothing. */
export async function valueOrNotice<T>(
  answer: Promise<IpcResult<T>>,
  attempt?: string,
): Promise<{ value: T } | undefined> {
  const result = await answer
  if (result.ok) return result
  notifyError(result.error, attempt)
  return undefined
}
