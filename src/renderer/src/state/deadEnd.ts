import { isInputStrip, type StripId } from '../../../shared/domain/entities'
import { INPUTS, isMain, isSent, isStripOpen, sendsOf, stripSilence } from '../../../shared/domain/outlets'
import type { ParamValues } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'

/** Before a strip or behind it: nothing comes in, or the mains that have it are closed. */
export type DeadEnd = 'noSource' | 'mainMuted' | 'mainDown'

/** Why nobody hears a strip though all of its own controls say that he does. */
export const useDeadEnd = (strip: StripId) => useConsoleStore(({ values }) => deadEnd(values, strip))

export function deadEnd(values: Readonly<ParamValues>, strip: StripId): DeadEnd | undefined {
  if (!isInputStrip(strip) || !isStripOpen(values, strip)) return undefined
  const input = INPUTS.find((each) => each.strip === strip)
  if (input && values[input.group] === 'OFF') return 'noSource'
  const silences = sendsOf(strip)
    .filter((send) => isMain(send.mix) && isSent(values, send))
    .map(({ mix }) => stripSilence(values, mix))
  if (silences.length === 0 || silences.some((silence) => !silence)) return undefined
  return silences.includes('muted') ? 'mainMuted' : 'mainDown'
}
