/*
 * Turns a token that the console lists under an effect slot, or under a strip's gate, EQ or
 * dynamics, into a binding to a parameter path with a matching value field. A standard processor
 * model takes its row from a fixed table with dedicated paths; a token without such a row gets a
 * path built from the token and a field derived from its catalogue entry. The same tables tell
 * which paths a section's model may occupy. They are built once while the module loads, so their
 * order below matters.
 */
import { fxId, type StripId, type StripKind, stripKindOf } from '../../../shared/domain/entities'
import {
  EQ_BANDS,
  type EqBand,
  eqBandPath,
  fxParamPath,
  P,
  type ParamPath,
  type ParamUnit,
  type ParamValue,
  processorParamPath,
} from '../../../shared/domain/params'
import { RANGES } from '../../../shared/domain/ranges'
import { fxParamSpec } from '../../../shared/fx/catalog'
import { pluginParamSpec, SECTION_FIXED_TOKENS, STANDARD_MODELS } from '../../../shared/fx/plugins'
import type { FxParamSpec, FxUnit, ProcessorSection } from '../../../shared/fx/records'
import { WING_OUTER_BAND_TYPES } from './enumerations'
import { stripRoot } from './topology'
import {
  bind,
  choice,
  DETAIL,
  type Field,
  NUMBER,
  number,
  type Row,
  row,
  TEXT,
  type WingBinding,
  whole,
} from './WingBinding'

/** Children of an effect slot that belong to the slot, not to the model that it has loaded. */
export const WING_FX_FIXED_TOKENS: ReadonlySet<string> = new Set([
  'mdl',
  'fxmix',
  '$esrc',
  '$emode',
  '$a_chn',
  '$a_pos',
])

/** A child that the console lists under an effect slot. One that the catalogue lacks is a plain number. */
export function fxParamBinding(slot: number, token: string, model: string | undefined): WingBinding {
  // The path comes from the token alone: the same token under another model keeps its path, and
  // only the field changes with the model.
  return bind(fxId(slot), `/fx/${slot}`, row(fxParamPath(token), token, fieldOf(fxParamSpec(model, token)), DETAIL))
}

/** A child that the console lists under a strip's gate, EQ or dynamics; absent when it is no parameter of the model. */
export function processorBinding(
  strip: StripId,
  section: ProcessorSection,
  token: string,
  model: ParamValue | undefined,
): WingBinding | undefined {
  // The first table differs by section: it holds back "mix" under dyn, for instance, but not under
  // gate.
  if (STATIC_SECTION_TOKENS[section].has(token) || SECTION_FIXED_TOKENS.has(token) || token.startsWith('$')) {
    return undefined
  }
  const root = `${stripRoot(strip)}/${section}`
  // The name is compared in upper case, so the sets must hold upper-case names. A model that is
  // undefined or not a string counts as not standard, and its tokens take the catalogue's way.
  const isStandard = typeof model === 'string' && STANDARD_MODELS[section].has(model.toUpperCase())
  // A standard model may still list a token that has no row here; it then gets a generic path like
  // that of any other model.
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
  /**
   * Generic paths are recognised by this prefix. Dedicated ones do not come from the token, so
   * they have to be listed one by one.
   */
  readonly prefix: string
  readonly dedicated: ReadonlySet<ParamPath>
}

export const processorPathPrefixes = (section: ProcessorSection): ProcessorPaths => PROCESSOR_PATHS[section]

/**
 * A unit outside this set is dropped, and the number is then bound without one.
 */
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
      // Only the extremes count: 1, 2 and 4 become a range from 1 to 4 in steps of 0.1, which also
      // admits what lies between. An empty list needs its own range, as Math.min of nothing is
      // Infinity.
      const [from, to] = values.length > 0 ? [Math.min(...values), Math.max(...values)] : [0, 1]
      return number({ min: from, max: to, step: 0.1, scale: 'linear' }, unit)
    }
    case 'fader':
      return number(RANGES.fader, 'dB')
    case 'int':
      return { ...whole({ min, max, step: 1, scale: 'linear' }), ...(unit && { unit }) }
    case 'linear':
    case 'log': {
      // Steps count positions, not intervals: 0 to 10 with 21 steps gives 10 / 20 = 0.5. With 0 or
      // 1 steps the range is cut into 100, so that 20 to 20000 gives 199.8, rounded to 200. A
      // logarithmic range gets its step by the same linear division.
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

/**
 * Tokens must be unique within a table, as a later row would replace an earlier one.
 */
const byToken = (rows: readonly Row[]): ReadonlyMap<string, Row> => new Map(rows.map((row) => [row.token, row]))

const STANDARD_GATE = byToken([
  row(P.gateThreshold, 'thr', number(RANGES.gateThreshold, 'dB')),
  row(P.gateRange, 'range', number(RANGES.gateRange, 'dB')),
  row(P.gateAttack, 'att', number(RANGES.gateAttack, 'ms')),
  row(P.gateHold, 'hld', number(RANGES.gateHold, 'ms')),
  row(P.gateRelease, 'rel', number(RANGES.gateRelease, 'ms')),
])

/**
 * Shares "thr", "att", "hld" and "rel" with the gate, which is why each section has a table of its
 * own.
 */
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

/**
 * A band's token is its letter and then g, f or q: the low band has "lg", "lf" and "lq", while
 * "leq" is its type.
 */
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
      // Main and matrix strips use the bus table as well.
      return kind === 'ch' || kind === 'aux' ? STANDARD_EQ[kind] : STANDARD_EQ.bus
  }
}

/**
 * Any strip kind would do here: the EQ tables differ at most in the choices of their outer bands,
 * not in their paths.
 */
const pathsOf = (section: ProcessorSection): ProcessorPaths => ({
  prefix: `${section}.param.`,
  dedicated: new Set(Array.from(standardRows('bus', section).values(), ({ path }) => path)),
})

/**
 * Has to stay below the standard tables: pathsOf reads them at once, and a constant that is not
 * yet initialised would throw.
 */
const PROCESSOR_PATHS = { gate: pathsOf('gate'), eq: pathsOf('eq'), dyn: pathsOf('dyn') }
