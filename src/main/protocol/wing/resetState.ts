/*
 * Works out what the console holds after it was initialised, from addresses and wire types,
 * without asking it. wingResetState goes through the bindings of a topology, the current preamps
 * and the standard models, drops what no show may touch, and takes each value from wingResetValue.
 * That looks in exact tables first, then tries patterns, and ends at a fallback, so no address
 * goes without a value. The source patching is written last, by the number of inputs.
 */
import type { ConsoleTopology } from '../../../shared/domain/console'
import { STRIP_KINDS, type StripKind, stripIndexOf } from '../../../shared/domain/entities'
import {
  FADER_MIN_DB,
  isOn,
  P,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import type { ProcessorSection } from '../../../shared/fx/records'
import { buildWingBindings } from './bindings'
import { EQ_BAND_LETTER, processorBinding } from './modelBindings'
import { processorSections, stripsOf, WING_EQ_LAYOUT } from './topology'
import type { WingBinding, WingWireType } from './WingBinding'

/** The value of an address after the console was initialised. */
export function wingResetValue(address: string, wire: WingWireType): number | string {
  // A bool comes back as a number too, such as 1 for /ch/1/main/1/on; wingResetState turns it into
  // true or false.
  return wire === 'string' ? resetText(address) : resetNumber(address)
}

/**
 * The whole console after it was initialised, as far as a show may touch it: output patching and the modes of
 * the sources are wiring of the stage. `current` are the bindings of the moment; the preamps among them reset too.
 */
export function wingResetState(
  topology: ConsoleTopology,
  current: Iterable<WingBinding> = [],
): Map<ParamKey, ParamValue> {
  const state = new Map<ParamKey, ParamValue>()
  const reset = (binding: WingBinding | undefined) => {
    if (!binding || !isShowState(binding)) return
    const value = wingResetValue(binding.address, binding.wire)
    state.set(binding.key, binding.wire === 'bool' ? isOn(value) : value)
  }

  for (const binding of buildWingBindings(topology)) reset(binding)
  // Just the preamps are taken from the current bindings: parameters of a model loaded now would
  // get into the result, though the reset replaces that model.
  for (const binding of current) if (binding.dynamic === 'preamp') reset(binding)
  // The values of the standard models, whatever is loaded now: the reset loads these models.
  for (const kind of STRIP_KINDS) {
    for (const section of processorSections(kind)) {
      const tokens = standardTokens(kind, section)
      for (const strip of stripsOf(topology, kind)) {
        for (const token of tokens) reset(processorBinding(strip, section, token, RESET_MODEL[section]))
      }
    }
  }
  // Patches each strip to the input of its own number, and to OFF with index 1 beyond the last.
  // With 8 inputs in LCL, ch.3 gets LCL 3 and ch.9 gets OFF 1; a group that the topology lacks
  // counts as 0 inputs. This must follow the bindings, as it replaces any value they gave these
  // keys.
  for (const [kind, group] of [
    ['ch', 'LCL'],
    ['aux', 'AUX'],
  ] as const) {
    const inputs = topology.sourceGroups[group] ?? 0
    for (const strip of stripsOf(topology, kind)) {
      const n = stripIndexOf(strip)
      state.set(paramKey(strip, P.inputSourceGroup), n <= inputs ? group : 'OFF')
      state.set(paramKey(strip, P.inputSourceIndex), n <= inputs ? n : 1)
    }
  }
  return state
}

/**
 * The descriptor rules out read-only parameters and those that snapshots leave out; the key then
 * rules out outputs, sys and the mode of inputs.
 */
function isShowState({ key, descriptor }: WingBinding): boolean {
  if (descriptor.readOnly || !descriptor.snapshot) return false
  const { entity, path } = splitParamKey(key)
  return !entity.startsWith('out.') && entity !== 'sys' && !(entity.startsWith('in.') && path === P.ioMode)
}

/** What each section has loaded after a reset. */
export const RESET_MODEL = { gate: 'GATE', eq: 'STD', dyn: 'COMP' } as const satisfies Record<ProcessorSection, string>

/**
 * The tokens must fit the models in RESET_MODEL: change one without the other, and the state names
 * parameters that the loaded model may not have.
 */
function standardTokens(kind: StripKind, section: ProcessorSection): string[] {
  switch (section) {
    case 'gate':
      return ['thr', 'range', 'att', 'hld', 'rel', 'mix', 'gain', 'acc', 'ratio']
    case 'dyn':
      return ['thr', 'ratio', 'knee', 'det', 'att', 'hld', 'rel', 'env', 'auto']
    case 'eq': {
      // Each band adds three tokens, its letter followed by g, f or q. Tilt needs more than six
      // bands, so bus.1 has it and ch.1 does not.
      const bands = WING_EQ_LAYOUT[kind]
      return [
        'mix',
        ...bands.flatMap((band) => ['g', 'f', 'q'].map((field) => `${EQ_BAND_LETTER[band]}${field}`)),
        'leq',
        'heq',
        ...(bands.length > 6 ? ['tilt'] : []),
      ]
    }
  }
}

// By the last two parts of the address, or by the last one where it says enough.
const NUMBERS: ReadonlyMap<string, number> = new Map(
  Object.entries({
    'flt/lcf': 100,
    'flt/hcf': 10000,
    'gate/thr': -40,
    'gate/range': 40,
    'gate/att': 10,
    'gate/hld': 10,
    'gate/rel': 199,
    'gate/mix': 100,
    'dyn/thr': -10,
    'dyn/ratio': 3,
    'dyn/knee': 3,
    'dyn/att': 50,
    'dyn/hld': 20,
    'dyn/rel': 153,
    'dyn/mix': 100,
    'dyn/auto': 1,
    'eq/mix': 100,
    'osc/lvl': -20,
    'osc/f': 1000,
    'rta/rtarange': 60,
    'rta/rtasrc': 1,
    // The shortest delay that the console can set, in metres.
    'set/dly': 0.1,
    'dly/dly': 0.1,
    'dly/m': 0.1,
    'gatesc/f': 1000,
    'gatesc/q': 2,
    'dynsc/f': 1000,
    'dynsc/q': 2,
    'dynxo/f': 1000,
    'dynxo/depth': 6,
    altin: 1,
    clink: 1,
    wid: 100,
    fxmix: 100,
    col: 1,
    srclvl: 0,
    srcmix: FADER_MIN_DB,
    dim: 20,
    pfldim: 12,
    lock: 1,
    clkrate: 48000,
  }),
)

const TEXTS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    'gate/ratio': '1:3',
    'user/tap': 'PRE',
    'user/lr': 'L+R',
    'dyn/det': 'RMS',
    'dyn/env': 'LOG',
    'rta/rtatap': 'POSTEQ',
    'rta/rtadecay': 'MED',
    'rta/rtadet': 'RMS',
    'set/dlymode': 'M',
    'flt/lcs': '24',
    'flt/hcs': '12',
    'dly/mode': 'M',
    'set/$mode': 'M',
    'gatesc/type': 'OFF',
    'gatesc/src': 'SELF',
    'gatesc/tap': 'IN',
    'dynsc/type': 'OFF',
    'dynsc/src': 'SELF',
    'dynxo/type': 'OFF',
    'solo/mode': 'LIVE',
    'solo/mon': 'PH',
    'solo/chtap': 'PFL',
    'solo/bustap': 'AFL',
    'solo/maintap': 'PFL',
    'solo/mtxtap': 'PFL',
    'talk/assign': 'CH40',
    'A/mode': 'PUSH',
    'B/mode': 'AUTO',
    'cfg/mainlink': 'OFF',
    '$globals/clksrc': 'INT',
  }),
)

const EQ_FREQ: Readonly<Record<string, number>> = {
  l: 80,
  1: 200,
  2: 600,
  3: 1500,
  4: 4000,
  5: 6000,
  6: 8000,
  h: 12000,
}

/**
 * The inner search finds the last slash, the outer one the slash before it: /ch/1/gate/thr gives
 * gate/thr.
 */
const lastTwoParts = (address: string): string =>
  address.slice(address.lastIndexOf('/', address.lastIndexOf('/') - 1) + 1)
const lastPart = (address: string): string => address.slice(address.lastIndexOf('/') + 1)

/** For the texts that no table names: the first rule that matches. */
const TEXT_RULES: readonly [matches: RegExp, value: string][] = [
  [/^\/(ch|aux)\/.*\/dynsc\/tap$/, 'IN'],
  [/\/dynsc\/tap$/, 'BUS'],
  [/^\/cfg\/mon\/.*\/src$/, 'MAIN.1'],
  [/^\/\$stat\/.*(\/stat|sc_stat)$/, '-'],
  [/^\/\$stat\//, ''],
  [/\/fx\/.*\/mdl$/, 'NONE'],
  [/\/gate\/mdl$/, 'GATE'],
  [/\/dyn\/mdl$/, 'COMP'],
  [/\/mdl$/, 'STD'],
  [/\/ins$/, 'NONE'],
  [/^\/ch\/\d+\/proc$/, 'GEDI'],
  [/\/osc\/mode$/, 'SINE'],
  [/\/mode$/, 'PRE'],
  [/\/[lh]eq$/, 'SHV'],
  [/\/(alt)?grp$/, 'OFF'],
]

/**
 * The table wins over the rules: /bus/1/dly/mode is M, though the rule for modes would give PRE.
 * /ch/1/send/3/mode ends in 3/mode, which the table lacks, and so gets PRE.
 */
function resetText(address: string): string {
  const known = TEXTS.get(lastTwoParts(address))
  if (known !== undefined) return known
  return TEXT_RULES.find(([matches]) => matches.test(address))?.[1] ?? ''
}

/**
 * Only the send to main 1 starts switched on, but the level is 0 towards each main: /ch/1/main/2
 * is off with its level at 0.
 */
const SEND_TO_MAIN_ON = /^\/(ch|aux|bus)\/\d+\/main\/1\/on$/
const SEND_TO_MAIN_LEVEL = /^\/(ch|aux|bus)\/\d+\/main\/\d+\/lvl$/
const EQ_BAND_VALUE = /\/eq\/([lh1-6])([gfq])$/

/**
 * Exact entries must come before the broader rules: osc/lvl is -20 by the table, but as any other
 * /lvl it would end at the fader minimum.
 */
function resetNumber(address: string): number {
  const known = NUMBERS.get(lastTwoParts(address)) ?? NUMBERS.get(lastPart(address))
  if (known !== undefined) return known
  if (SEND_TO_MAIN_ON.test(address)) return 1
  if (address.endsWith('/fdr')) return address.startsWith('/main/') ? 0 : FADER_MIN_DB
  if (address.endsWith('/lvl')) return SEND_TO_MAIN_LEVEL.test(address) ? 0 : FADER_MIN_DB
  if (address.endsWith('/in')) return 1
  // Without a match, field is undefined and the result is 0, as it is for a band's gain.
  // /ch/1/eq/hf gives 12000, /ch/1/eq/2q gives 1.
  const [, band = '', field] = EQ_BAND_VALUE.exec(address) ?? []
  if (field === 'f') return EQ_FREQ[band] ?? 0
  return field === 'q' ? 1 : 0
}
