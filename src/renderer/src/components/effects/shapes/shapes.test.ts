/*
 * Checks the numbers behind the effect drawings: which kind a model gets, and the shapes, curves
 * and scales worked out from its values. Most cases pass a small record of values straight to a
 * shape function, so whatever the record leaves out runs through the fallbacks. Where a function
 * needs a model's parameter list, the spec comes from the real catalog, so changes there can
 * change these results.
 */
import { describe, expect, test } from 'vitest'
import { fxModel, fxParamSpec } from '../../../../../shared/fx/catalog'
import { delayTaps } from './delay'
import { fxDisplayValues, fxScaleConversion } from './fxScale'
import type { FxValues } from './fxValues'
import { bandHz, geqCurve } from './graphicEq'
import { lfoShape } from './modulation'
import { enabledNotes, pitchVoices } from './pitch'
import { reverbShape } from './reverb'
import { stereoWidth } from './stereoWidth'
import { stripChain } from './stripChain'
import { limiterTransfer, saturate, saturationDrive } from './transfer'
import { fxVisualKind } from './visualKind'

const spec = (code: string) => fxModel(code)!
/**
 * toFixed gives text, so it is turned back into a number for exact comparison.
 */
const rounded = (numbers: readonly number[], digits = 3) => numbers.map((value) => Number(value.toFixed(digits)))

test('each model is drawn as what it does, whatever its family', () => {
  const codes = [
    'HALL',
    'DEL/REV',
    'ROTARY',
    'DIMCRS',
    'SUB',
    'PCORR',
    'MACH4',
    'LIMITER',
    'TAPE',
    '*BUS*',
    'DEQ3',
    'NEW',
  ]
  // DIMCRS, PCORR, MACH4 and LIMITER have entries of their own in the model table; the others get
  // here through their family.
  expect(codes.map(fxVisualKind)).toEqual([
    'reverb',
    'delay',
    'modulation',
    'stereo',
    'pitch',
    'keys',
    'geq',
    'limiter',
    'saturation',
    'strip',
    'none',
    'none',
  ])
})

describe('a reverb', () => {
  test('a hall starts after its pre-delay, builds up and falls by 60 dB', () => {
    const { duration, envelope, reflections, band } = reverbShape('HALL', { pdel: 30, dcy: 3 })
    // 0.03 s of pre-delay and 1.1 times the decay of 3 s.
    expect(duration).toBeCloseTo(3.33)
    // Two fixed points at silence, then the 121 that steps(120) gives.
    expect(envelope).toHaveLength(123)
    expect(envelope.slice(0, 2)).toEqual([
      [0, 0],
      [0.03, 0],
    ])
    // The first sounding point has the build-up at 0.15, and 0.15 * 0.85 is 0.1275.
    expect(envelope[2]?.[1]).toBeCloseTo(0.1275)
    // No size is given, so the typical 7 ms stays unscaled and lands at 37 ms after the pre-delay.
    expect(rounded(reflections.map(([seconds]) => seconds))).toEqual([0.037, 0.043, 0.049, 0.059, 0.067])
    expect(rounded(reflections.map(([, height]) => height))).toEqual([0.95, 0.83, 0.71, 0.59, 0.47])
    expect(band).toBeUndefined()
  })

  test('reflections that the model tells come before typical ones', () => {
    const { reflections, band } = reverbShape('ROOM', { pdel: 0, ecl: 100, ecr: 0, lc: 50 })
    // The 0 of ecr is dropped, and the one told time replaces all five typical ones.
    expect(reflections).toEqual([[0.1, 0.95]])
    expect(band).toEqual([50, 20_000])
  })

  test.each([
    ['GATED', 0.85, 0.85],
    ['REVERSE', 0.1, 0.825],
  ])('%s holds or grows, then is cut', (code, atStart, nearDecay) => {
    const { envelope, reflections } = reverbShape(code, { pdel: 0, dcy: 1 })
    // The points lie about 12 ms apart, so this takes the last one at or before the time asked
    // for.
    const levelAt = (seconds: number) => envelope.findLast(([t]) => t <= seconds)?.[1]
    expect(envelope[2]?.[1]).toBeCloseTo(atStart)
    expect(levelAt(0.999)).toBeGreaterThanOrEqual(nearDecay)
    expect(envelope.at(-1)?.[1]).toBe(0)
    expect(reflections).toEqual([])
  })
})

// In the first row a sixth echo would be 0.031, below the faintest one shown, and five echoes last
// 5.5 * 0.3 s. A lone echo gets four delay times. In the last row the time of 0 is raised to 1 ms
// and the second level from 0.001 to 0.02.
test.each<[string, FxValues, number[], number]>([
  ['ST-DL', { time: 300, feed: 50 }, [1, 0.5, 0.25, 0.125, 0.063], 1.65],
  ['ST-DL', { time: 300, feed: 0 }, [1], 1.2],
  ['TAP-DL', { time: 100, rep: 5, slp: -6 }, [1, 0.501, 0.251, 0.126, 0.063], 0.55],
  ['TAP-DL', { time: 0, rep: 2, slp: -60 }, [1, 0.02], 0.004],
])('%s with %j echoes at %j', (code, values, levels, duration) => {
  const shape = delayTaps(code, values)
  expect(rounded(shape.taps.map(([, level]) => level))).toEqual(levels)
  expect(shape.duration).toBeCloseTo(duration)
})

test('full feedback echoes for as long as can be shown, and the delay with a reverb for as long as that', () => {
  // Feedback is held at 0.98, whose twelfth level is still about 0.8, so the count is what ends
  // the row.
  expect(delayTaps('ST-DL', { feed: 100 }).taps).toHaveLength(12)
  // The reverb lasts 0.02 + 1.1 * 5 s, longer than the 0.4 s that the single echo asks for.
  expect(delayTaps('DEL/REV', { time: 100, feed: 0, dcy: 5 }).duration).toBeCloseTo(5.52)
})

// Eight cycles at 10 Hz take 0.8 s, while 0.2 Hz needs 6.25 s for one and a quarter. STOP ignores
// the slow speed that is given.
test.each<[string, FxValues, object]>([
  ['CHORUS', { spd: 10, depl: 0 }, { rateHz: 10, duration: 0.8, depth: 0.05, wave: 'sine' }],
  ['CHORUS', { spd: 0.2 }, { duration: 6.25, depth: 0.5 }],
  ['MOOD', { spd: 2, wave: 'saw-' }, { duration: 2, wave: 'saw-down' }],
  ['ROTARY', { sw: 'SLOW' }, { rateHz: 0.8, depth: 1 }],
  ['ROTARY', { sw: 'STOP', lo: 3 }, { rateHz: 0, duration: 2 }],
])('%s with %j moves like %j', (code, values, expected) => {
  expect(lfoShape(code, values)).toMatchObject(expected)
})

test('how wide and how high a sound is drawn', () => {
  // Numbers and booleans both count as pressed: three switches give 0.25 + 3 * 0.18.
  expect([{}, { sw1: 1, sw2: true, sw4: 1 }].map((values) => stereoWidth('DIMCRS', values))).toEqual([0.15, 0.79])
  expect(stereoWidth('DOUBLE', { sprd: 30 })).toBe(0.3)
  // Half a semitone of cents lifts the fallback of -5 to -4.5, and -40 dB is raised to the lowest
  // visible level.
  expect(pitchVoices('D-PITCH', { cent2: 50, lvl1: -12, lvl2: -40 })).toEqual([
    { semitones: 7, level: expect.closeTo(0.251) },
    { semitones: -4.5, level: 0.05 },
  ])
  expect(pitchVoices('SUB', { oct1: 100 }).map(({ semitones, level }) => [semitones, level])).toEqual([
    [-12, 1],
    [-24, 0.5],
  ])
  // The digits run from C to B; the two switches that are on take out D and B.
  expect(enabledNotes({ sw_d: 1, sw_b: true }).map(Number).join('')).toBe('110111111110')
})

describe('the bands of a graphic EQ', () => {
  test('are named by their frequencies', () => {
    expect(['630', '1k', '1k25', '12k5', 'sub', 'air', 'TRIM'].map(bandHz)).toEqual([
      630,
      1000,
      1250,
      12_500,
      10,
      undefined,
      undefined,
    ])
  })

  // OFF names no frequency, so the air band is missing. 2K5 is read in lower case and may share
  // 2500 Hz with a fixed band.
  test.each<[string, FxValues, object, number[]]>([
    ['PIA', { '63': 3 }, { range: 12, unit: 'dB', fMin: 20 }, [31, 63, 125, 250, 500, 1000, 2000, 4000, 8000, 16_000]],
    ['MACH4', { airm: 'OFF' }, { range: 10, unit: '', fMin: 10 }, [10, 40, 160, 650, 2500]],
    ['MACH4', { airm: '2K5' }, {}, [10, 40, 160, 650, 2500, 2500]],
    ['MACH4', { airm: '40k' }, { fMax: 40_000 }, [10, 40, 160, 650, 2500, 40_000]],
  ])('%s with %j', (code, values, expected, hz) => {
    const curve = geqCurve(spec(code), values)
    expect(curve).toMatchObject(expected)
    expect(curve.bands.map((band) => band.hz)).toEqual(hz)
  })
})

test('limiter, amp and strip', () => {
  // The default knee spans 3 dB: at 0 dB in, 1.5 ** 2 / 6 = 0.375 dB is taken off, and from 1.5 dB
  // upwards the output stays at the ceiling.
  expect([-1.5, 0, 1.5, 6].map(limiterTransfer({}))).toEqual([-1.5, -0.375, 0, 0])
  // With no knee, -20 + 12 - 3 gives -11, while -10 goes over the ceiling and leaves just the
  // output gain.
  expect([-20, -10].map(limiterTransfer({ gin: 12, gout: -3, knee: 0 }))).toEqual([-11, -3])
  expect(rounded([saturate(0.5, 0), saturate(0.5, 1), saturate(1, 0.3)])).toEqual([0.511, 0.996, 1])
  expect([{ vol: 10 }, {}].map((values) => saturationDrive(spec('DELUXE'), values))).toEqual([1, 0.5])
  expect(stripChain(spec('*VINTAGE*'), { d_on: 1, eq5: 1 })).toEqual([
    { label: 'Comp', on: true },
    { label: 'EQ', on: true },
    { label: 'Limiter', on: false },
  ])
})

describe('a parameter that is only a knob’s position', () => {
  const scaleOf = (code: string, token: string, scale: 'ms' | 'Hz' | 'percent') =>
    fxScaleConversion(fxParamSpec(code, token), scale)

  test('has its place on the drawing by its travel, and comes back from there', () => {
    const time = scaleOf('OILCAN', 'time', 'ms')
    // The knob runs from 0 to 10 over a nominal 1000 ms, so 2.5 is drawn at 250 and 750 comes back
    // as 7.5.
    expect([time?.exact, time?.to(2.5), time?.from(750)]).toEqual([false, 250, 7.5])
    expect(scaleOf('V-IMG', 'wid', 'percent')?.to(-0.5)).toBe(25)
    expect(scaleOf('ST-DL', 'feed', 'percent')?.exact).toBe(true)
    expect(scaleOf('PCORR', 'spd', 'Hz')).toBeUndefined()
  })

  test('values without one are handed on as they are', () => {
    const values = { time: 5, feed: 40 }
    // toBe demands the very same object, not an equal copy.
    expect(fxDisplayValues(spec('ST-DL'), values)).toBe(values)
    expect(fxDisplayValues(spec('OILCAN'), values)).toEqual({ time: 500, feed: 40 })
  })
})
