import type { EntityId, IoId, StripId } from './entities'

/** A parameter's path inside its entity, as in "eq.band.2.gain". */
export type ParamPath = string

/** "<entity>/<path>", as in "ch.1/fader". */
export type ParamKey = `${string}/${string}`

export type ParamValue = number | boolean | string

/** Values by key, as pages and stored documents hold them. */
export type ParamValues = Record<ParamKey, ParamValue>

export type ParamType = 'float' | 'int' | 'bool' | 'string' | 'enum'
export type ParamUnit = 'dB' | 'Hz' | 'ms' | '%' | 'ratio' | 'Q' | ''
export type ParamScale = 'linear' | 'log' | 'fader'

export interface ParamRange {
  min: number
  max: number
  /** The smallest increment that means something: one nudge of a key or an encoder. */
  step: number
  scale: ParamScale
}

/** What a key holds on the connected console. A key without a descriptor isn't there. */
export interface ParamDescriptor {
  key: ParamKey
  type: ParamType
  unit?: ParamUnit
  range?: ParamRange
  /** The choices of an "enum", in the order in which they are offered. */
  enumValues?: readonly string[]
  readOnly?: boolean
  /** 0 is what the first screen needs; 1 and 2 are read later, in that order. */
  syncPriority: 0 | 1 | 2
  /** Local scenes include this parameter. */
  snapshot: boolean
}

export interface ParamChange {
  key: ParamKey
  value: ParamValue
}

/**
 * Gain and 48 V of a strip go to the input that feeds it. Planned for the one that is named here, they go nowhere once the
 * strip has another.
 */
export interface PlannedChange extends ParamChange {
  input?: IoId
}

/**
 * Where a change came from: "console" is what the console reported, "user" and "scene" what we wrote
 * to it, "late" where it has stayed since it got somebody's change too late or never, "unconfirmed" the same of a scene's,
 * "cache" its last-known state from an earlier session.
 */
export type ChangeOrigin = 'console' | 'user' | 'scene' | 'sync' | 'late' | 'unconfirmed' | 'cache'

export interface ParamChangeBatch {
  origin: ChangeOrigin
  changes: readonly ParamChange[]
  /** The changes are the whole state: whoever applies them first drops every value that it holds. */
  replace?: boolean
  /** Wall clock, in ms since 1970. It can run backwards, so never order batches by it. */
  at: number
}

export const EQ_BANDS = ['low', '1', '2', '3', '4', '5', '6', 'high'] as const
export type EqBand = (typeof EQ_BANDS)[number]
export type EqBandField = 'gain' | 'freq' | 'q'
export type SendField = 'level' | 'on' | 'mode' | 'pan' | 'pre' | 'plink'
export const TALK_CHANNELS = ['A', 'B'] as const
export type TalkChannel = (typeof TALK_CHANNELS)[number]

/** The fader value that stands for minus infinity. */
export const FADER_MIN_DB = -144
export const FADER_MAX_DB = 10

/** Every parameter path without an index or a model's token in it. Code names a path through this table only. */
export const P = {
  // Strip identity and mix
  name: 'name',
  color: 'color',
  icon: 'icon',
  fader: 'fader',
  mute: 'mute',
  pan: 'pan',
  width: 'width',
  solo: 'solo',
  shownName: 'shown.name',
  shownColor: 'shown.color',
  shownIcon: 'shown.icon',
  customLink: 'link',
  tags: 'tags',

  // Strip input
  inputTrim: 'input.trim',
  inputPolarity: 'input.polarity',
  inputBalance: 'input.balance',
  inputSourceGroup: 'input.source.group',
  inputSourceIndex: 'input.source.index',
  inputAltSourceGroup: 'input.altSource.group',
  inputAltSourceIndex: 'input.altSource.index',
  inputAltSourceOn: 'input.altSource.on',

  // Input and output points
  ioMode: 'mode',
  remoteActive: 'remote.active',
  outputSourceGroup: 'source.group',
  outputSourceIndex: 'source.index',
  userSignalGroup: 'user.group',
  userSignalIndex: 'user.index',
  userSignalTap: 'user.tap',
  userSignalLr: 'user.lr',
  oscMode: 'osc.mode',
  oscLevel: 'osc.level',
  oscFreq: 'osc.freq',

  // Preamp
  preampGain: 'preamp.gain',
  preampPhantom: 'preamp.phantom',

  // Filters
  lowCutOn: 'filter.lowCut.on',
  lowCutFreq: 'filter.lowCut.freq',
  highCutOn: 'filter.highCut.on',
  highCutFreq: 'filter.highCut.freq',
  lowCutSlope: 'filter.lowCut.slope',
  highCutSlope: 'filter.highCut.slope',

  // Gate
  gateOn: 'gate.on',
  gateModel: 'gate.model',
  gateThreshold: 'gate.threshold',
  gateRange: 'gate.range',
  gateAttack: 'gate.attack',
  gateHold: 'gate.hold',
  gateRelease: 'gate.release',

  // EQ
  eqOn: 'eq.on',
  eqModel: 'eq.model',
  eqLowType: 'eq.band.low.type',
  eqHighType: 'eq.band.high.type',

  // Dynamics
  dynOn: 'dyn.on',
  dynModel: 'dyn.model',
  dynThreshold: 'dyn.threshold',
  dynRatio: 'dyn.ratio',
  dynKnee: 'dyn.knee',
  dynAttack: 'dyn.attack',
  dynHold: 'dyn.hold',
  dynRelease: 'dyn.release',
  dynMakeup: 'dyn.makeup',
  dynMix: 'dyn.mix',

  // Inserts and order
  preInsertOn: 'insert.pre.on',
  preInsertSlot: 'insert.pre.slot',
  postInsertOn: 'insert.post.on',
  postInsertSlot: 'insert.post.slot',
  procOrder: 'proc.order',

  // Console clock
  clockTime: 'clock.time',
  clockDate: 'clock.date',
  clockError: 'clock.error',

  // Console analyser
  rtaSource: 'rta.source',
  rtaSourceActive: 'rta.sourceActive',
  rtaTap: 'rta.tap',
  rtaDecay: 'rta.decay',
  rtaDetector: 'rta.detector',
  rtaRange: 'rta.range',
  rtaGain: 'rta.gain',
  rtaAuto: 'rta.auto',

  // Delay and strip switches
  delayOn: 'delay.on',
  delayMode: 'delay.mode',
  delayTime: 'delay.time',
  inputMode: 'input.mode',
  soloSafe: 'soloSafe',
  busMono: 'busMono',

  // Sidechain and crossover
  gateScType: 'gate.sc.type',
  gateScFreq: 'gate.sc.freq',
  gateScQ: 'gate.sc.q',
  gateScSource: 'gate.sc.source',
  gateScTap: 'gate.sc.tap',
  gateScListen: 'gate.sc.listen',
  dynScType: 'dyn.sc.type',
  dynScFreq: 'dyn.sc.freq',
  dynScQ: 'dyn.sc.q',
  dynScSource: 'dyn.sc.source',
  dynScTap: 'dyn.sc.tap',
  dynScListen: 'dyn.sc.listen',
  dynXoType: 'dyn.xo.type',
  dynXoDepth: 'dyn.xo.depth',
  dynXoFreq: 'dyn.xo.freq',
  dynXoListen: 'dyn.xo.listen',

  // Solo
  soloActive: 'solo.active',
  soloMode: 'solo.mode',
  soloMonitor: 'solo.monitor',
  soloMuteOthers: 'solo.mute',
  soloDim: 'solo.dim',
  soloMono: 'solo.mono',
  soloFlip: 'solo.flip',
  soloChannelTap: 'solo.tap.ch',
  soloBusTap: 'solo.tap.bus',
  soloMainTap: 'solo.tap.main',
  soloMatrixTap: 'solo.tap.mtx',

  // Talkback
  talkAssign: 'talk.assign',
  talkLevel: 'talk.level',

  // Console-wide switches
  altSwitch: 'io.altSwitch',
  altOverride: 'io.altOverride',
  mainLink: 'main.link',
  oscReadOnly: 'osc.readOnly',

  // Diagnostics
  clockLock: 'clock.lock',
  clockPpm: 'clock.ppm',
  clockRate: 'clock.rate',
  clockSource: 'clock.source',
  stageConnectStatus: 'sc.status',
  stageConnectDevices: 'sc.devices',

  // Effect slot
  fxModel: 'model',
  fxMix: 'mix',
  fxHostStrip: 'host.strip',
  fxHostPosition: 'host.position',
} as const satisfies Record<string, ParamPath>

export const paramKey = (entity: EntityId, path: ParamPath): ParamKey => `${entity}/${path}`

export function splitParamKey(key: ParamKey): { entity: EntityId; path: ParamPath } {
  const cut = key.indexOf('/')
  return { entity: key.slice(0, cut) as EntityId, path: key.slice(cut + 1) }
}

/** Whether it makes a whole strip, group or input heard. */
export const isFaderOrMute = (key: ParamKey): boolean => /\/(fader|mute)$/.test(key)

/** Setting one of these makes the console rebuild the parameters beside it. */
export const isModelPath = (path: ParamPath): boolean => MODEL_PATHS.has(path)

const MODEL_PATHS: ReadonlySet<ParamPath> = new Set([P.fxModel, P.gateModel, P.eqModel, P.dynModel])

/** Which socket a strip gets its signal from. */
export const isPatchPath = (path: ParamPath): boolean => path === P.inputSourceGroup || path === P.inputSourceIndex

/** Gain and 48 V: they belong to the socket that feeds the strip. */
export const isPreampPath = (path: ParamPath): boolean => path === P.preampGain || path === P.preampPhantom

export const isPatch = ({ key }: Pick<ParamChange, 'key'>): boolean => isPatchPath(splitParamKey(key).path)
export const isPreamp = ({ key }: Pick<ParamChange, 'key'>): boolean => isPreampPath(splitParamKey(key).path)

/** Faders and sends, from minus infinity to +10 dB. */
export const isLevelPath = (path: ParamPath): boolean =>
  path === P.fader || (path.startsWith('send.') && path.endsWith('.level'))

/** What hands are on during a show, and what no console changes of its own accord. */
export const isLivePath = (path: ParamPath): boolean =>
  isLevelPath(path) ||
  path === P.mute ||
  isPatchPath(path) ||
  isPreampPath(path) ||
  (path.startsWith('send.') && path.endsWith('.on'))

/** Group and number of an input are one choice: half of another one would open a microphone that nobody has chosen. */
export function choiceOf(key: ParamKey): ParamKey[] {
  const { entity, path } = splitParamKey(key)
  return isPatchPath(path) ? [paramKey(entity, P.inputSourceGroup), paramKey(entity, P.inputSourceIndex)] : [key]
}

/** Whoever sets one of these sets that parameter anew: with another input a strip has another gain and 48 V. */
export function settersOf(key: ParamKey): ParamKey[] {
  const { entity, path } = splitParamKey(key)
  return isPreampPath(path) ? [key, ...choiceOf(paramKey(entity, P.inputSourceIndex))] : choiceOf(key)
}

/** The console reports a switch as true or as 1. */
export const isOn = (value: ParamValue | undefined): boolean => value === true || value === 1

export const eqBandPath = (band: EqBand, field: EqBandField): ParamPath => `eq.band.${band}.${field}`

export const sendPath = (target: StripId, field: SendField): ParamPath => `send.${target}.${field}`

export const fxParamPath = (token: string): ParamPath => `param.${token}`

export const processorParamPath = (section: 'gate' | 'eq' | 'dyn', token: string): ParamPath =>
  `${section}.param.${token}`

export type TalkField = 'on' | 'mode' | 'monDim' | 'busDim' | 'indiv' | `${'bus' | 'mtx' | 'main'}.${number}`

export const talkPath = (talk: TalkChannel, field: TalkField): ParamPath => `talk.${talk}.${field}`

export type MonitorField =
  'source' | 'sourceLevel' | 'soloMix' | 'level' | 'dim' | 'pflDim' | 'polarity' | 'limit' | 'delayOn' | 'delay'

/** 1 is the phones, 2 the speakers. */
export const monitorPath = (n: 1 | 2, field: MonitorField): ParamPath => `mon.${n}.${field}`

export type Aes50Port = 'A' | 'B' | 'C'
type Aes50Field = 'status' | 'device' | 'errors' | 'errorsUnc' | 'remote'

export const aes50Path = (port: Aes50Port, field: Aes50Field): ParamPath => `aes50.${port}.${field}`
