/*
 * Draws the graphics of effect models from one table that groups model codes and settings by
 * story. The codes are numbered in table order and loaded into those slots at module load, and the
 * drawings look up the same slot when they render.
 */
import Stack from '@mui/material/Stack'
import { ConfirmDialogHost } from '../../../src/renderer/src/components/controls/ConfirmDialogHost'
import { FxVisual } from '../../../src/renderer/src/components/effects/graphics/FxVisual'
import type { ParamValue } from '../../../src/shared/domain/params'
import { loadEffect } from '../loadModel'

/**
 * A code may stand here just once: it is the key of the slot map, so a repeated one would load
 * both settings into the later slot. Slots start at 1; 'ST-DL' is the third code and gets slot 3.
 */
const SHOWN: Record<string, [code: string, values: Record<string, ParamValue>][]> = {
  Reverbs: [
    ['HALL', { pdel: 30, dcy: 3, lc: 100, hc: 8000 }],
    ['GATED', { pdel: 20, dcy: 0.6 }],
  ],
  Delays: [
    ['ST-DL', { time: 300, feed: 50 }],
    ['OILCAN', { time: 6, sust: 4 }],
  ],
  Modulation: [
    ['CHORUS', { spd: 0.8, depl: 60 }],
    ['DOUBLE', { sprd: 30 }],
  ],
  Pitch: [
    ['D-PITCH', { semi1: 7, cent1: 0, semi2: -5, cent2: 50, lvl1: 0, lvl2: -12 }],
    ['PCORR', { sw_db: 1, sw_eb: 1, sw_gb: 1, sw_ab: 1, sw_bb: 1 }],
  ],
  GraphicEq: [
    ['GEQ', { '80': 3, '100': 4, '125': 2, '315': -4, '400': -6, '500': -4, '2k5': 2, '3k15': 3, '8k': 5, '10k': 4 }],
    ['MACH4', { sub: 2, '160': -2, air: 5, airm: '10k' }],
  ],
  Curves: [
    ['LIMITER', { gin: 12 }],
    ['UKROCK', { gain: 7 }],
    ['*EVEN*', { eq_on: 1, d_con: 1 }],
  ],
}

/** Each effect has its slot, in the order above. */
const slots = new Map(
  Object.values(SHOWN)
    .flatMap((effects) => effects.map(([code]) => code))
    .map((code, i) => [code, i + 1]),
)
// The fallback to slot 1 is there for the type checker. The codes come from the table that built
// the map, so the lookup finds them.
for (const [code, values] of Object.values(SHOWN).flat()) loadEffect(slots.get(code) ?? 1, code, values)

/**
 * `of` can be undefined because a group is looked up by name; the stack is then empty.
 */
const Drawings = ({ of }: { of: (typeof SHOWN)[string] | undefined }) => (
  <Stack spacing={1} sx={{ maxWidth: 760 }}>
    {of?.map(([code]) => (
      <FxVisual key={code} slot={slots.get(code) ?? 1} model={code} />
    ))}
  </Stack>
)

export const stories = {
  ...Object.fromEntries(Object.entries(SHOWN).map(([name, effects]) => [name, () => <Drawings of={effects} />])),
  // Must follow the spread, as it replaces the generated story of the same name with one that also
  // has a dialog host.
  GraphicEq: () => (
    <>
      <Drawings of={SHOWN.GraphicEq} />
      <ConfirmDialogHost />
    </>
  ),
}
