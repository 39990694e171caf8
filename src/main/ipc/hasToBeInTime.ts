import { isParamKeyText } from '../../shared/domain/paramKeyText'
import { isOn, type ParamChange, type ParamKey, type ParamValue, splitParamKey } from '../../shared/domain/params'
import { riseOf } from '../../shared/domain/rise'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { REMOTE_IN_TIME } from '../../shared/ipc/tabletAccess'
import type { ClientMessage } from '../../shared/ipc/tabletProtocol'
import { sameValue } from '../../shared/utils/sameValue'

type Call = Pick<Extract<ClientMessage, { t: 'call' }>, 'ch' | 'args'>

/**
 * Whether a call may do harm that has waited for the network, or until the computer woke. It would open a microphone over
 * the head of whoever has closed it since; one that closes is welcome at any time. So is a press that only takes back
 * another: the console holds again what it held `before`.
 */
export function hasToBeInTime({ ch, args }: Call, before?: ReadonlyMap<ParamKey, ParamValue>): boolean {
  const changes = changesIn(args[0])
  switch (ch) {
    case IPC_CHANNELS.pressButton:
      return changesIn([{ key: args[0], value: args[1] }]).some((change) => rise(change) > 0)
    case IPC_CHANNELS.setParams:
      return changes.some((change) => rise(change) > 0 && !sameValue(before?.get(change.key), change.value))
    case IPC_CHANNELS.setParamsConfirmed:
      // A tone goes off at any time. One that is to come on begins with what closes, too.
      return !changes.every((change) => rise(change) < 0)
    default:
      return REMOTE_IN_TIME.has(ch)
  }
}

/**
 * What closes the talkback that a late press wanted to hold. A tap has opened it before the network went, and nobody has
 * told since that the finger has left.
 */
export function talkToClose({ ch, args: [key, , up] }: Call): ParamChange | undefined {
  if (ch !== IPC_CHANNELS.pressButton || typeof key !== 'string' || !isParamKeyText(key) || isOn(up as ParamValue))
    return undefined
  return splitParamKey(key).path.startsWith('talk.') ? { key, value: false } : undefined
}

/** Those that can be read: what a tablet says has not been checked yet. */
export function changesIn(said: unknown): ParamChange[] {
  if (!Array.isArray(said)) return []
  return said.filter((change) => typeof change?.key === 'string' && isParamKeyText(change.key) && 'value' in change)
}

function rise(change: ParamChange): number {
  const isTalk = splitParamKey(change.key).path.startsWith('talk.')
  if (isTalk) return isOn(change.value) ? 1 : -1
  return riseOf(change, undefined)
}
