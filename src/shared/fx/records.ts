/**
 * How the console holds a parameter:
 * - `linear`, `log`: a number over `min`..`max` in `steps` positions
 * - `int`: a whole number over `min`..`max`
 * - `enum`: one of the texts in `options`, exchanged with the console as that very text.
 *   Where the texts are not known there are no `options`: show what the console reports.
 * - `fader`: a level in dB on the console's fader scale, without a range of its own
 * - `values`: one of the numbers in `values`
 */
export type FxParamKind = 'linear' | 'log' | 'int' | 'enum' | 'fader' | 'values'

export type FxUnit = 'dB' | '%' | 'Hz' | 'ms' | 's'

export interface FxParamSpec {
  /** The name of the parameter's child under the model's console node, and the end of its key. */
  readonly token: string
  readonly kind: FxParamKind
  readonly label: string
  /** Absent for plain numbers and unmarked knob positions. */
  readonly unit?: FxUnit
  readonly min?: number
  readonly max?: number
  /** Positions across the range, both ends included: the step is (max - min) / (steps - 1). */
  readonly steps?: number
  readonly options?: readonly string[]
  /** In printed order, which is not always ascending: take a range from the smallest and largest. */
  readonly values?: readonly number[]
}

/** `channel` is a complete channel strip loaded as an effect. */
export type FxCategory = 'standard' | 'premium' | 'channel'

export interface FxModelSpec {
  /** What the slot's model parameter holds: "HALL", "ST-DL", "*EVEN*". */
  readonly code: string
  readonly name: string
  readonly description?: string
  readonly category: FxCategory
  readonly params: readonly FxParamSpec[]
}

/** The groups of the model picker, in its order. */
export const FX_FAMILY_ORDER = [
  'Reverb',
  'Delay',
  'Modulation',
  'Pitch',
  'EQ & dynamics',
  'Amp & colour',
  'Channel strip',
  'Utility',
] as const

export type FxFamily = (typeof FX_FAMILY_ORDER)[number]

/** The processing sections of a strip whose model can be chosen. */
export type PluginSection = 'filter' | 'gate' | 'eq' | 'dyn'

/** The sections whose model this system follows. */
export type ProcessorSection = Exclude<PluginSection, 'filter'>

export interface PluginModelSpec {
  /** Unique within its section only: "LA" is one model in the gate and another in the dynamics. */
  readonly code: string
  readonly name: string
  readonly description?: string
  readonly section: PluginSection
  readonly params: readonly FxParamSpec[]
}
