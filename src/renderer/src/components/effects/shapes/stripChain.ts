/*
 * Lists the blocks of a channel strip in signal order, each with its on state. stripChain finds
 * where a block's first parameter stands in the model's list, drops blocks without one and sorts
 * by that place, which is then left out of the result.
 */
import type { FxModelSpec } from '../../../../../shared/fx/records'
import { type FxValues, numberOf } from './fxValues'

interface StripBlock {
  label: string
  on: boolean
}

const BLOCKS: readonly { label: string; owns: RegExp; switches: readonly string[] }[] = [
  { label: 'Gate', owns: /^g_/, switches: ['g_on'] },
  { label: 'Wave', owns: /^w_/, switches: ['w_on'] },
  { label: 'Tape', owns: /^t_/, switches: ['t_on'] },
  { label: 'EQ', owns: /^(eq.*|lf|lg|lmf|hmf|hf|sub|1lb)$/, switches: ['eq_on', 'eq1', 'eq5'] },
  { label: 'Enhance', owns: /^e_/, switches: ['e_on'] },
  { label: 'Comp', owns: /^d_/, switches: ['d_on', 'd_con', 'd_lon'] },
  { label: 'Limiter', owns: /^l_/, switches: ['l_on'] },
]

/** What a signal goes through in a channel strip: the console lists the parameters in that order. */
export function stripChain(spec: FxModelSpec | undefined, values: FxValues): StripBlock[] {
  const tokens = spec?.params.map(({ token }) => token) ?? []
  return BLOCKS.map(({ label, owns, switches }) => {
    // Only switches that the model has are asked. A block without a switch counts as on; otherwise
    // one that is on is enough.
    const own = switches.filter((token) => tokens.includes(token))
    return {
      label,
      at: tokens.findIndex((token) => owns.test(token)),
      on: own.length === 0 || own.some((token) => numberOf(values, [token], 0) > 0),
    }
  })
    .filter(({ at }) => at >= 0)
    .sort((a, b) => a.at - b.at)
    .map(({ label, on }) => ({ label, on }))
}
