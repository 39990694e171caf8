import type { ConsoleTopology } from '../../../shared/domain/console'
import {
  type EntityId,
  fxId,
  ioId,
  mgrpId,
  STRIP_KINDS,
  type StripId,
  type StripKind,
  stripIndexOf,
  stripKindOf,
} from '../../../shared/domain/entities'
import {
  aes50Path,
  EQ_BANDS,
  type EqBand,
  eqBandPath,
  fxParamPath,
  monitorPath,
  P,
  type ParamDescriptor,
  type ParamKey,
  type ParamPath,
  type ParamRange,
  type ParamUnit,
  type ParamValue,
  paramKey,
  processorParamPath,
  sendPath,
  talkPath,
} from '../../../shared/domain/params'
import { RANGES } from '../../../shared/domain/ranges'
import { fxParamSpec, modelsForSlot, WING_PREMIUM_SLOTS } from '../../../shared/fx/catalog'
import { pluginModels, pluginParamSpec, SECTION_FIXED_TOKENS, STANDARD_MODELS } from '../../../shared/fx/plugins'
import type { FxParamSpec, FxUnit, ProcessorSection } from '../../../shared/fx/records'
import {
  channelSourceGroups,
  DELAY_MODES,
  HIGH_CUT_SLOPES,
  LOW_CUT_SLOPES,
  MONITOR_SOURCES,
  outputSourceGroups,
  RTA_TAPS,
  SC_FILTER_TYPES,
  SOLO_TAPS,
  sidechainSources,
  sidechainTaps,
  WING_OUTER_BAND_TYPES,
  WING_PROC_ORDERS,
  WING_SEND_MODES,
  XO_TYPES,
} from './enumerations'
import {
  stripRoot,
  stripsOf,
  WING_HAS_FILTER,
  WING_HAS_GATE,
  WING_HAS_GROUP_TAGS,
  WING_HAS_POST_INSERT,
  WING_HAS_SOURCE,
  WING_INTERNAL_SOURCES,
} from './topology'

export type WingWireType = 'float' | 'int' | 'bool' | 'string'

/** One parameter and the one console address at which it lives. */
export interface WingBinding {
  readonly key: ParamKey
  readonly address: string
  readonly wire: WingWireType
  readonly descriptor: ParamDescriptor
  /** The address follows another parameter: a preamp lives at the input that its channel is patched to. */
  readonly dynamic?: 'preamp'
}

/** Children of an effect slot that belong to the slot, not to the model that it has loaded. */
export const WING_FX_FIXED_TOKENS: ReadonlySet<string> = new Set([
  'mdl',
  'fxmix',
  '$esrc',
  '$emode',
  '$a_chn',
  '$a_pos',
])

/** Every binding that follows from the topology alone. */
export function buildWingBindings(topology: ConsoleTopology): WingBinding[] {
  const choices = topologyChoices(topology)
  return [
    ...STRIP_KINDS.flatMap((kind) => stripBindings(kind, topology, choices)),
    ...Object.entries(topology.sourceGroups).flatMap(([group, size]) =>
      bindAll(
        size,
        (n) => ioId('in', group, n),
        (n) => `/io/in/${group}/${n}`,
        inputRows(group),
      ),
    ),
    ...Object.entries(topology.outputGroups ?? {}).flatMap(([group, size]) =>
      bindAll(
        size,
        (n) => ioId('out', group, n),
        (n) => `/io/out/${group}/${n}`,
        outputRows(choices),
      ),
    ),
    ...consoleRows(topology, choices).map((row) => bind('sys', '', row)),
    ...bindAll(topology.muteGroups, mgrpId, (n) => `/mgrp/${n}`, MUTE_GROUP_ROWS),
    ...numbers(topology.fxSlots).flatMap((n) =>
      (n <= WING_PREMIUM_SLOTS ? PREMIUM_SLOT_ROWS : STANDARD_SLOT_ROWS).map((row) => bind(fxId(n), `/fx/${n}`, row)),
    ),
  ]
}

/** The strips that a strip of this kind sends to. A bus never sends to itself. */
export function wingSendTargets(kind: StripKind, topology: ConsoleTopology, self?: StripId): StripId[] {
  switch (kind) {
    case 'ch':
    case 'aux':
    case 'bus':
      return stripsOf(topology, 'bus', 'mtx', 'main').filter((target) => target !== self)
    case 'main':
      return stripsOf(topology, 'mtx')
    case 'mtx':
    case 'dca':
      return []
  }
}

/**
 * The preamp of an input strip, at the input that feeds it. A strip that is off or fed from a bus has none: to ask for it
 * would hold up each read of the console by 6 s.
 */
export function preampBindings(strip: StripId, group: string, index: number): [WingBinding, WingBinding] | undefined {
  if (group === '' || group === 'OFF' || group.startsWith('$') || group in WING_INTERNAL_SOURCES) return undefined
  const root = `/io/in/${group}/${index}`
  return [
    { ...bind(strip, root, PREAMP_GAIN), dynamic: 'preamp' },
    { ...bind(strip, root, PREAMP_PHANTOM), dynamic: 'preamp' },
  ]
}

/** A child that the console lists under an effect slot. One that the catalogue lacks is a plain number. */
export function fxParamBinding(slot: number, token: string, model: string | undefined): WingBinding {
  return bind(fxId(slot), `/fx/${slot}`, row(fxParamPath(token), token, fieldOf(fxParamSpec(model, token)), DETAIL))
}

/** A child that the console lists under a strip's gate, EQ or dynamics; absent when it is no parameter of the model. */
export function processorBinding(
  strip: StripId,
  section: ProcessorSection,
  token: string,
  model: ParamValue | undefined,
): WingBinding | undefined {
  if (STATIC_SECTION_TOKENS[section].has(token) || SECTION_FIXED_TOKENS.has(token) || token.startsWith('$')) {
    return undefined
  }
  const root = `${stripRoot(strip)}/${section}`
  const isStandard = typeof model === 'string' && STANDARD_MODELS[section].has(model.toUpperCase())
  const dedicated = isStandard ? standardRows(stripKindOf(strip), section).get(token) : undefined
  return bind(
    strip,
    root,
    dedicated ??
      row(processorParamPath(section, token), token, fieldOf(pluginParamSpec(section, model, token)), DETAIL),
  )
}

/** Which of a strip's paths belong to the model that a section has loaded. */
export interface ProcessorPaths {
  readonly prefix: string
  readonly dedicated: ReadonlySet<ParamPath>
}

export const processorPathPrefixes = (section: ProcessorSection): ProcessorPaths => PROCESSOR_PATHS[section]

// How a row becomes a binding

interface Field {
  wire: WingWireType
  unit?: ParamUnit
  range?: ParamRange
  enumValues?: readonly string[]
  priority?: ParamDescriptor['syncPriority']
  snapshot?: boolean
  readOnly?: true
}

interface Row {
  path: ParamPath
  /** Below the entity's root, or a full address when it begins with "/". */
  token: string
  wire: WingWireType
  about: Omit<ParamDescriptor, 'key'>
}

/** Everything about a parameter but whose it is: made once, then shared by all strips that have it. */
function row(path: ParamPath, token: string, field: Field, more?: Partial<Field>): Row {
  const { wire, priority = 1, readOnly, snapshot = !readOnly, ...limits } = { ...field, ...more }
  const type = wire !== 'string' ? wire : limits.enumValues ? 'enum' : 'string'
  return {
    path,
    token,
    wire,
    about: { type, ...limits, ...(readOnly && { readOnly }), syncPriority: priority, snapshot },
  }
}

function bind(entity: EntityId, root: string, { path, token, wire, about }: Row): WingBinding {
  const key = paramKey(entity, path)
  return {
    key,
    address: token.startsWith('/') ? token : `${root}/${token}`,
    wire,
    descriptor: { key, ...about },
  }
}

const numbers = (count: number): number[] => Array.from({ length: count }, (_, at) => at + 1)

const bindAll = (
  count: number,
  entityOf: (n: number) => EntityId,
  rootOf: (n: number) => string,
  rows: readonly Row[],
): WingBinding[] => numbers(count).flatMap((n) => rows.map((row) => bind(entityOf(n), rootOf(n), row)))

const TEXT: Field = { wire: 'string' }
const SWITCH: Field = { wire: 'bool' }
const WHOLE: Field = { wire: 'int' }
const NUMBER: Field = { wire: 'float' }
const choice = (enumValues: readonly string[]): Field => ({ wire: 'string', enumValues })
const whole = (range: ParamRange): Field => ({ wire: 'int', range })
const number = (range: ParamRange, unit?: ParamUnit): Field => ({ wire: 'float', range, ...(unit && { unit }) })

const FIRST = { priority: 0 } as const
const DETAIL = { priority: 2 } as const
const SHOWN = { readOnly: true } as const
const OUTSIDE_SCENES = { snapshot: false } as const

// Choices that follow from the topology. The lists are long and thousands of descriptors offer them: build each once.

type TopologyChoices = ReturnType<typeof topologyChoices>

function topologyChoices(topology: ConsoleTopology) {
  return {
    channelSource: choice(channelSourceGroups(topology)),
    outputSource: choice(outputSourceGroups(topology)),
    monitorSource: choice(MONITOR_SOURCES(topology)),
    inputKey: choice(sidechainSources('ch', topology)),
    busKey: choice(sidechainSources('bus', topology)),
  }
}

const INPUT_KEY_TAP = choice(sidechainTaps('ch'))
const BUS_KEY_TAP = choice(sidechainTaps('bus'))
const MODEL_CODES = {
  gate: choice(pluginModels('gate').map((model) => model.code)),
  eq: choice(pluginModels('eq').map((model) => model.code)),
  dyn: choice(pluginModels('dyn').map((model) => model.code)),
}

// Strips

function stripBindings(kind: StripKind, topology: ConsoleTopology, choices: TopologyChoices): WingBinding[] {
  const rows = stripRows(kind, choices)
  const sends = wingSendTargets(kind, topology).map((target) => ({ target, rows: sendRows(kind, target) }))
  return stripsOf(topology, kind).flatMap((strip) => {
    const root = stripRoot(strip)
    const own = rows.map((row) => bind(strip, root, row))
    for (const send of sends) {
      if (send.target !== strip) for (const row of send.rows) own.push(bind(strip, root, row))
    }
    return own
  })
}

function stripRows(kind: StripKind, choices: TopologyChoices): Row[] {
  const rows = [
    row(P.name, 'name', TEXT, FIRST),
    row(P.color, 'col', whole(RANGES.color), FIRST),
    row(P.icon, 'icon', whole(RANGES.icon), DETAIL),
    row(P.fader, 'fdr', number(RANGES.fader, 'dB'), FIRST),
    row(P.mute, 'mute', SWITCH, FIRST),
    row(P.solo, '$solo', SWITCH, { ...FIRST, ...OUTSIDE_SCENES }),
  ]
  if (kind === 'dca') return rows

  const isInput = WING_HAS_SOURCE.has(kind)
  rows.push(
    // What the console shows: with custom link on, what the input source is called.
    row(P.shownName, '$name', TEXT, { ...FIRST, ...SHOWN }),
    row(P.shownColor, '$col', whole(RANGES.color), { ...FIRST, ...SHOWN }),
    row(P.shownIcon, '$icon', whole(RANGES.icon), { ...DETAIL, ...SHOWN }),
  )
  if (isInput) rows.push(row(P.customLink, 'clink', SWITCH, FIRST))
  if (WING_HAS_GROUP_TAGS.has(kind)) rows.push(row(P.tags, 'tags', TEXT, FIRST))
  rows.push(
    row(P.pan, 'pan', number(RANGES.pan), FIRST),
    row(P.width, 'wid', number(RANGES.width, '%')),
    row(P.inputTrim, 'in/set/trim', number(RANGES.trim, 'dB')),
    row(P.inputPolarity, 'in/set/inv', SWITCH),
    row(P.inputBalance, 'in/set/bal', number(RANGES.balance, 'dB')),
    row(P.preInsertOn, 'preins/on', SWITCH, DETAIL),
    row(P.preInsertSlot, 'preins/ins', TEXT, DETAIL),
  )
  if (kind === 'ch') rows.push(row(P.procOrder, 'proc', choice(WING_PROC_ORDERS)))
  if (WING_HAS_POST_INSERT.has(kind)) {
    rows.push(row(P.postInsertOn, 'postins/on', SWITCH, DETAIL), row(P.postInsertSlot, 'postins/ins', TEXT, DETAIL))
  }
  if (isInput) {
    rows.push(
      row(P.inputSourceGroup, 'in/conn/grp', choices.channelSource, FIRST),
      row(P.inputSourceIndex, 'in/conn/in', WHOLE, FIRST),
      row(P.inputAltSourceGroup, 'in/conn/altgrp', choices.channelSource, DETAIL),
      row(P.inputAltSourceIndex, 'in/conn/altin', WHOLE, DETAIL),
      row(P.inputAltSourceOn, 'in/set/altsrc', SWITCH),
    )
  }
  if (WING_HAS_FILTER.has(kind)) {
    rows.push(
      row(P.lowCutOn, 'flt/lc', SWITCH),
      row(P.lowCutFreq, 'flt/lcf', number(RANGES.lowCut, 'Hz')),
      row(P.highCutOn, 'flt/hc', SWITCH),
      row(P.highCutFreq, 'flt/hcf', number(RANGES.highCut, 'Hz')),
      row(P.lowCutSlope, 'flt/lcs', choice(LOW_CUT_SLOPES), DETAIL),
      row(P.highCutSlope, 'flt/hcs', choice(HIGH_CUT_SLOPES), DETAIL),
    )
  }
  if (WING_HAS_GATE.has(kind)) {
    rows.push(row(P.gateOn, 'gate/on', SWITCH), row(P.gateModel, 'gate/mdl', MODEL_CODES.gate))
  }
  const delay = isInput
    ? { on: 'in/set/dlyon', mode: 'in/set/dlymode', time: 'in/set/dly' }
    : { on: 'dly/on', mode: 'dly/mode', time: 'dly/dly' }
  rows.push(
    row(P.eqOn, 'eq/on', SWITCH),
    row(P.eqModel, 'eq/mdl', MODEL_CODES.eq),
    row(P.delayOn, delay.on, SWITCH, DETAIL),
    row(P.delayMode, delay.mode, choice(DELAY_MODES), DETAIL),
    row(P.delayTime, delay.time, number(RANGES.delay), DETAIL),
  )
  rows.push(
    ...(isInput
      ? [row(P.inputMode, 'in/set/$mode', TEXT, SHOWN), row(P.soloSafe, 'solosafe', SWITCH, DETAIL)]
      : [row(P.busMono, 'busmono', SWITCH, DETAIL)]),
  )

  const keySource = isInput ? choices.inputKey : choices.busKey
  const keyTap = isInput ? INPUT_KEY_TAP : BUS_KEY_TAP
  if (WING_HAS_GATE.has(kind)) {
    rows.push(
      row(P.gateScType, 'gatesc/type', choice(SC_FILTER_TYPES), DETAIL),
      row(P.gateScFreq, 'gatesc/f', number(RANGES.scFreq, 'Hz'), DETAIL),
      row(P.gateScQ, 'gatesc/q', number(RANGES.scQ), DETAIL),
      row(P.gateScSource, 'gatesc/src', keySource, DETAIL),
      row(P.gateScTap, 'gatesc/tap', keyTap, DETAIL),
      row(P.gateScListen, 'gatesc/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    )
  }
  rows.push(
    row(P.dynScType, 'dynsc/type', choice(SC_FILTER_TYPES), DETAIL),
    row(P.dynScFreq, 'dynsc/f', number(RANGES.scFreq, 'Hz'), DETAIL),
    row(P.dynScQ, 'dynsc/q', number(RANGES.scQ), DETAIL),
    row(P.dynScSource, 'dynsc/src', keySource, DETAIL),
    row(P.dynScTap, 'dynsc/tap', keyTap, DETAIL),
    row(P.dynScListen, 'dynsc/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    row(P.dynXoType, 'dynxo/type', choice(XO_TYPES), DETAIL),
    row(P.dynXoDepth, 'dynxo/depth', number(RANGES.xoDepth, 'dB'), DETAIL),
    row(P.dynXoFreq, 'dynxo/f', number(RANGES.scFreq, 'Hz'), DETAIL),
    row(P.dynXoListen, 'dynxo/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    row(P.dynOn, 'dyn/on', SWITCH),
    row(P.dynModel, 'dyn/mdl', MODEL_CODES.dyn),
    row(P.dynMakeup, 'dyn/gain', number(RANGES.dynMakeup, 'dB')),
    row(P.dynMix, 'dyn/mix', number(RANGES.percent, '%')),
  )
  return rows
}

/** "/send/3" is a bus from wherever it is sent: a matrix is "/send/MX3" there, a main has a node of its own. */
function sendToken(target: StripId): string {
  const n = stripIndexOf(target)
  switch (stripKindOf(target)) {
    case 'main':
      return `main/${n}`
    case 'mtx':
      return `send/MX${n}`
    default:
      return `send/${n}`
  }
}

/** Inputs choose where a send taps them; buses and mains only switch it to before the fader. */
function sendRows(kind: StripKind, target: StripId): Row[] {
  const token = sendToken(target)
  const rows = [
    row(sendPath(target, 'level'), `${token}/lvl`, number(RANGES.fader, 'dB')),
    row(sendPath(target, 'on'), `${token}/on`, SWITCH),
  ]
  if (!WING_HAS_SOURCE.has(kind)) {
    rows.push(row(sendPath(target, 'pre'), `${token}/pre`, SWITCH))
  } else if (stripKindOf(target) !== 'main') {
    rows.push(
      row(sendPath(target, 'mode'), `${token}/mode`, choice(WING_SEND_MODES)),
      row(sendPath(target, 'pan'), `${token}/pan`, number(RANGES.pan)),
      row(sendPath(target, 'plink'), `${token}/plink`, SWITCH),
    )
  }
  return rows
}

const PREAMP_GAIN = row(P.preampGain, 'g', number(RANGES.preampGain, 'dB'))
const PREAMP_PHANTOM = row(P.preampPhantom, 'vph', SWITCH)

// Inputs and outputs

const HAS_HEAD_AMP: ReadonlySet<string> = new Set(['LCL', 'A', 'B', 'C'])

function inputRows(group: string): Row[] {
  // An internal source takes its name, colour and icon from the bus or matrix behind it; the console ignores writes.
  const own = group.startsWith('$') ? SHOWN : {}
  const rows = [
    row(P.name, 'name', TEXT, own),
    row(P.color, 'col', whole(RANGES.color), { ...DETAIL, ...own }),
    row(P.icon, 'icon', whole(RANGES.icon), { ...DETAIL, ...own }),
    row(P.ioMode, 'mode', choice(['M', 'ST', 'M/S']), { ...DETAIL, ...own }),
  ]
  // Another console controls this head amp: gain and phantom power follow that one.
  if (HAS_HEAD_AMP.has(group)) rows.push(row(P.remoteActive, '$ract', WHOLE, { ...DETAIL, ...SHOWN }))
  if (group === 'USR') {
    const detail = { ...DETAIL, ...OUTSIDE_SCENES }
    rows.push(
      row(P.userSignalGroup, 'user/grp', choice(['OFF', 'CH', 'AUX', 'BUS', 'MAIN', 'MTX']), detail),
      row(P.userSignalIndex, 'user/in', whole({ min: 1, max: 40, step: 1, scale: 'linear' }), detail),
      row(P.userSignalTap, 'user/tap', choice(['PRE', 'POST']), detail),
      row(P.userSignalLr, 'user/lr', choice(['L+R', 'L', 'R']), detail),
    )
  }
  if (group === 'OSC') {
    rows.push(
      row(P.oscMode, 'osc/mode', choice(['SINE', 'PINK', 'WHITE'])),
      row(P.oscLevel, 'osc/lvl', number(RANGES.oscLevel, 'dB')),
      row(P.oscFreq, 'osc/f', number(RANGES.oscFreq, 'Hz')),
      row(P.mute, 'mute', SWITCH),
    )
  }
  return rows
}

const outputRows = (choices: TopologyChoices): Row[] => [
  row(P.outputSourceGroup, 'grp', choices.outputSource),
  row(P.outputSourceIndex, 'in', WHOLE),
]

// The console as a whole

function consoleRows(topology: ConsoleTopology, choices: TopologyChoices): Row[] {
  return [
    row(P.clockTime, '/$stat/time', TEXT, SHOWN),
    row(P.clockDate, '/$stat/date', TEXT, SHOWN),
    row(P.clockError, '/$stat/rtcerr', SWITCH, SHOWN),
    row(P.soloActive, '/$stat/solo', SWITCH, SHOWN),
    row(P.soloMode, '/cfg/solo/mode', choice(['LIVE', 'STUDIO', 'SIP'])),
    row(P.soloMonitor, '/cfg/solo/mon', TEXT, SHOWN),
    row(P.soloMuteOthers, '/cfg/solo/mute', SWITCH),
    row(P.soloDim, '/cfg/solo/$dim', SWITCH),
    row(P.soloMono, '/cfg/solo/$mono', SWITCH),
    row(P.soloFlip, '/cfg/solo/$flip', SWITCH),
    row(P.soloChannelTap, '/cfg/solo/chtap', choice(SOLO_TAPS)),
    row(P.soloBusTap, '/cfg/solo/bustap', choice(SOLO_TAPS)),
    row(P.soloMainTap, '/cfg/solo/maintap', choice(SOLO_TAPS)),
    row(P.soloMatrixTap, '/cfg/solo/mtxtap', choice(SOLO_TAPS)),

    row(P.talkAssign, '/cfg/talk/assign', choice(['OFF', 'CH40', 'AUX8'])),
    row(P.talkLevel, '/cfg/talk/$lvl', number(RANGES.fader, 'dB'), SHOWN),
    ...(['A', 'B'] as const).flatMap((talk) => [
      row(talkPath(talk, 'on'), `/cfg/talk/${talk}/$on`, SWITCH, FIRST),
      row(talkPath(talk, 'mode'), `/cfg/talk/${talk}/mode`, choice(['AUTO', 'PUSH', 'LATCH'])),
      row(talkPath(talk, 'monDim'), `/cfg/talk/${talk}/mondim`, number(RANGES.dim, 'dB')),
      row(talkPath(talk, 'busDim'), `/cfg/talk/${talk}/busdim`, number(RANGES.dim, 'dB')),
      row(talkPath(talk, 'indiv'), `/cfg/talk/${talk}/indiv`, SWITCH),
      ...(['bus', 'mtx', 'main'] as const).flatMap((kind) =>
        numbers(topology.strips[kind]).map((n) =>
          row(talkPath(talk, `${kind}.${n}`), `/cfg/talk/${talk}/${TALK_TARGET[kind]}${n}`, SWITCH, DETAIL),
        ),
      ),
    ]),

    ...([1, 2] as const).flatMap((n) => [
      row(monitorPath(n, 'source'), `/cfg/mon/${n}/src`, choices.monitorSource),
      row(monitorPath(n, 'sourceLevel'), `/cfg/mon/${n}/srclvl`, number(RANGES.fader, 'dB')),
      row(monitorPath(n, 'soloMix'), `/cfg/mon/${n}/srcmix`, number(RANGES.fader, 'dB')),
      row(monitorPath(n, 'level'), `/cfg/mon/${n}/$lvl`, number(RANGES.fader, 'dB'), FIRST),
      row(monitorPath(n, 'dim'), `/cfg/mon/${n}/dim`, number(RANGES.dim, 'dB')),
      row(monitorPath(n, 'pflDim'), `/cfg/mon/${n}/pfldim`, number(RANGES.dim, 'dB')),
      row(monitorPath(n, 'polarity'), `/cfg/mon/${n}/inv`, SWITCH),
      row(monitorPath(n, 'limit'), `/cfg/mon/${n}/lim`, number(RANGES.monLimit, 'dB')),
      row(monitorPath(n, 'delayOn'), `/cfg/mon/${n}/dly/on`, SWITCH),
      row(monitorPath(n, 'delay'), `/cfg/mon/${n}/dly/m`, number(RANGES.monDelay)),
    ]),

    row(P.altSwitch, '/io/altsw', SWITCH, FIRST),
    row(P.altOverride, '/io/autoaltovr', SWITCH),
    row(P.mainLink, '/cfg/mainlink', choice(['OFF', '2', '2-3', '2-4'])),
    row(P.oscReadOnly, '/$ctl/osc/ronly', SWITCH, { ...FIRST, ...SHOWN }),
    ...(['A', 'B', 'C'] as const).flatMap((port) => [
      row(aes50Path(port, 'status'), `/$stat/${port}/stat`, TEXT, SHOWN),
      row(aes50Path(port, 'device'), `/$stat/${port}/dev`, TEXT, SHOWN),
      row(aes50Path(port, 'errors'), `/$stat/${port}/errorsc`, WHOLE, { ...DETAIL, ...SHOWN }),
      row(aes50Path(port, 'errorsUnc'), `/$stat/${port}/errorsu`, WHOLE, { ...DETAIL, ...SHOWN }),
      row(aes50Path(port, 'remote'), `/$stat/rmt_${port.toLowerCase()}`, TEXT, { ...DETAIL, ...SHOWN }),
    ]),
    row(P.clockLock, '/$stat/lock', SWITCH, SHOWN),
    row(P.clockPpm, '/$stat/ppm', WHOLE, { ...DETAIL, ...SHOWN }),
    row(P.clockRate, '/$globals/clkrate', NUMBER, SHOWN),
    row(P.clockSource, '/$globals/clksrc', TEXT, SHOWN),
    row(P.stageConnectStatus, '/$stat/sc_stat', TEXT, { ...DETAIL, ...SHOWN }),
    row(P.stageConnectDevices, '/$stat/sc_devices', TEXT, { ...DETAIL, ...SHOWN }),

    row(P.rtaSource, '/cfg/rta/rtasrc', whole({ min: 0, max: 76, step: 1, scale: 'linear' })),
    row(P.rtaSourceActive, '/cfg/rta/$src', WHOLE, SHOWN),
    row(P.rtaTap, '/cfg/rta/rtatap', choice(RTA_TAPS)),
    row(P.rtaDecay, '/cfg/rta/rtadecay', choice(['SLOW', 'MED', 'FAST'])),
    row(P.rtaDetector, '/cfg/rta/rtadet', choice(['PEAK', 'RMS', 'AVG'])),
    row(P.rtaRange, '/cfg/rta/rtarange', number({ min: 30, max: 60, step: 30, scale: 'linear' }, 'dB')),
    row(P.rtaGain, '/cfg/rta/rtagain', number({ min: -5, max: 50, step: 1, scale: 'linear' }, 'dB')),
    row(P.rtaAuto, '/cfg/rta/rtaauto', SWITCH),
  ].map((consoleWide) => ({ ...consoleWide, about: { ...consoleWide.about, ...OUTSIDE_SCENES } }))
}

const TALK_TARGET = { bus: 'B', mtx: 'MX', main: 'M' } as const

const MUTE_GROUP_ROWS = [row(P.name, 'name', TEXT, FIRST), row(P.mute, 'mute', SWITCH, FIRST)]

const fxSlotRows = (slot: number): Row[] => [
  row(P.fxModel, 'mdl', choice(modelsForSlot(slot).map((model) => model.code))),
  row(P.fxMix, 'fxmix', number(RANGES.percent, '%')),
  row(P.fxHostStrip, '$a_chn', WHOLE, SHOWN),
  row(P.fxHostPosition, '$a_pos', WHOLE, SHOWN),
]
const PREMIUM_SLOT_ROWS = fxSlotRows(1)
const STANDARD_SLOT_ROWS = fxSlotRows(WING_PREMIUM_SLOTS + 1)

// Parameters of the loaded models

const WORDED_UNITS: ReadonlySet<FxUnit | undefined> = new Set(['dB', 'Hz', 'ms', '%'])

/** What the catalogue knows of a model's parameter. What it does not know is a plain number. */
function fieldOf(spec: FxParamSpec | undefined): Field {
  if (!spec) return NUMBER
  const { kind, min = 0, max = 1, steps = 0, options, values = [] } = spec
  const unit = WORDED_UNITS.has(spec.unit) ? (spec.unit as ParamUnit) : undefined
  switch (kind) {
    case 'enum':
      return options ? choice(options) : TEXT
    case 'values': {
      const [from, to] = values.length > 0 ? [Math.min(...values), Math.max(...values)] : [0, 1]
      return number({ min: from, max: to, step: 0.1, scale: 'linear' }, unit)
    }
    case 'fader':
      return number(RANGES.fader, 'dB')
    case 'int':
      return { ...whole({ min, max, step: 1, scale: 'linear' }), ...(unit && { unit }) }
    case 'linear':
    case 'log': {
      const step = Number(((max - min) / (steps > 1 ? steps - 1 : 100)).toPrecision(3))
      return number({ min, max, step, scale: kind }, unit)
    }
  }
}

/** Children that every model of the section has: the topology binds them. */
const STATIC_SECTION_TOKENS: Readonly<Record<ProcessorSection, ReadonlySet<string>>> = {
  gate: new Set(['on', 'mdl']),
  eq: new Set(['on', 'mdl']),
  dyn: new Set(['on', 'mdl', 'mix', 'gain']),
}

const byToken = (rows: readonly Row[]): ReadonlyMap<string, Row> => new Map(rows.map((row) => [row.token, row]))

const STANDARD_GATE = byToken([
  row(P.gateThreshold, 'thr', number(RANGES.gateThreshold, 'dB')),
  row(P.gateRange, 'range', number(RANGES.gateRange, 'dB')),
  row(P.gateAttack, 'att', number(RANGES.gateAttack, 'ms')),
  row(P.gateHold, 'hld', number(RANGES.gateHold, 'ms')),
  row(P.gateRelease, 'rel', number(RANGES.gateRelease, 'ms')),
])

const STANDARD_DYN = byToken([
  row(P.dynThreshold, 'thr', number(RANGES.dynThreshold, 'dB')),
  row(P.dynRatio, 'ratio', number(RANGES.dynRatio, 'ratio')),
  row(P.dynKnee, 'knee', number(RANGES.dynKnee)),
  row(P.dynAttack, 'att', number(RANGES.dynAttack, 'ms')),
  row(P.dynHold, 'hld', number(RANGES.dynHold, 'ms')),
  row(P.dynRelease, 'rel', number(RANGES.dynRelease, 'ms')),
])

/** How the console's tokens call a band: "2q", "hf". */
export const EQ_BAND_LETTER = {
  low: 'l',
  1: '1',
  2: '2',
  3: '3',
  4: '4',
  5: '5',
  6: '6',
  high: 'h',
} as const satisfies Record<EqBand, string>

const standardEq = (outerShapes: readonly string[]) =>
  byToken([
    row(P.eqLowType, 'leq', choice(outerShapes), DETAIL),
    row(P.eqHighType, 'heq', choice(outerShapes), DETAIL),
    ...EQ_BANDS.flatMap((band) => [
      row(eqBandPath(band, 'gain'), `${EQ_BAND_LETTER[band]}g`, number(RANGES.eqGain, 'dB')),
      row(eqBandPath(band, 'freq'), `${EQ_BAND_LETTER[band]}f`, number(RANGES.eqFreq, 'Hz')),
      row(eqBandPath(band, 'q'), `${EQ_BAND_LETTER[band]}q`, number(RANGES.eqQ, 'Q')),
    ]),
  ])

const STANDARD_EQ = {
  ch: standardEq(WING_OUTER_BAND_TYPES.ch),
  aux: standardEq(WING_OUTER_BAND_TYPES.aux),
  bus: standardEq(WING_OUTER_BAND_TYPES.bus),
}

function standardRows(kind: StripKind, section: ProcessorSection): ReadonlyMap<string, Row> {
  switch (section) {
    case 'gate':
      return STANDARD_GATE
    case 'dyn':
      return STANDARD_DYN
    case 'eq':
      return kind === 'ch' || kind === 'aux' ? STANDARD_EQ[kind] : STANDARD_EQ.bus
  }
}

const pathsOf = (section: ProcessorSection): ProcessorPaths => ({
  prefix: `${section}.param.`,
  dedicated: new Set(Array.from(standardRows('bus', section).values(), ({ path }) => path)),
})

const PROCESSOR_PATHS = { gate: pathsOf('gate'), eq: pathsOf('eq'), dyn: pathsOf('dyn') }
