import { isParamKeyText } from '../../shared/domain/paramKeyText'
import { isOn, type ParamChange, type ParamValue, splitParamKey } from '../../shared/domain/params'
import { riseOf } from '../../shared/domain/rise'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { REMOTE_IN_TIME } from '../../shared/ipc/tabletAccess'
import type { ClientMessage } from '../../shared/ipc/tabletProtocol'

type Call = Pick<Extract<ClientMessage, { t: 'call' }>, 'ch' | 'args'>

/**
 * Whether a press makes something louder. One that has waited for the network would open a microphone over the head of
 * whoever has closed it since; one that closes is welcome at any time.
 */
export function opensSomething({ ch, args }: Call): boolean {
  if (ch === IPC_CHANNELS.pressButton) return rises({ key: args[0], value: args[1] })
  return ch === IPC_CHANNELS.setParams && Array.isArray(args[0]) && args[0].some(rises)
}

/** Whether a call may do harm that has waited until the computer woke. What closes a microphone is welcome then, too. */
export function hasToBeInTime(call: Call): boolean {
  const isPress = call.ch === IPC_CHANNELS.pressButton || call.ch === IPC_CHANNELS.setParams
  return isPress ? opensSomething(call) : REMOTE_IN_TIME.has(call.ch)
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

function rises(change: unknown): boolean {
  const { key, value } = (change ?? {}) as Partial<ParamChange>
  if (typeof key !== 'string' || !isParamKeyText(key) || value === undefined) return false
  const isTalk = splitParamKey(key).path.startsWith('talk.')
  return isTalk ? isOn(value) : riseOf({ key, value }, undefined) > 0
}
