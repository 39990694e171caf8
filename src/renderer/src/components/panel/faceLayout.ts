/*
 * Turns the list of parameters that the console has for a model into sections of controls. The
 * tokens are put in order first; then a drawn layout, if the model has one, is cut down to what is
 * listed, and otherwise the tokens are grouped by role. Both ways use the same function for
 * controls that no layout describes. Tokens are compared in lower case but keep the console's
 * spelling in automatic controls.
 */
import { pluginParamOrder, pluginParamSpec } from '../../../../shared/fx/plugins'
import type { FxParamSpec, ProcessorSection } from '../../../../shared/fx/records'
import { CAPS, type FaceControl, type FaceLayout, type FaceSection } from './face'
import { oneDecimal, printedHz } from './faces/controls'
import { LAYOUTS } from './faces/processors'

const { grey, cyan, blue, green, white, orange, red } = CAPS

const OUTPUT = 'Output'
/**
 * Tested before the bands and roles, so these tokens go to the output in an EQ, a gate and a
 * dynamics model alike.
 */
const OUTPUT_TOKENS: ReadonlySet<string> = new Set(['mix', 'gain', 'g', 'out', 'tilt'])

/**
 * The keys gate and dyn must match the section names, because titleOf reads the title by section:
 * thr stands under Threshold in a gate and under Compression in dynamics.
 */
const DYN_ROLES = [
  {
    tokens: ['thr', 'ratio', 'range', 'hyst', 'knee', 'det', 'env', 'mode', 'm40', 'acc', 'peak'],
    gate: 'Threshold',
    dyn: 'Compression',
  },
  { tokens: ['att', 'hld', 'rel', 'fast', 'slow', 'auto'], gate: 'Timing', dyn: 'Timing' },
  { tokens: ['lim', 'lrel'], gate: 'Limiter', dyn: 'Limiter' },
]

/**
 * The lookaheads keep the middle bands out of the outer ones: lmf fails the first pattern and
 * matches Low mid, while lf matches Low. No token fits two patterns.
 */
const EQ_BANDS: readonly [start: RegExp, title: string][] = [
  [/^l(?!m)/, 'Low'],
  [/^lm/, 'Low mid'],
  [/^m/, 'Mid'],
  [/^hm/, 'High mid'],
  [/^h(?!m)/, 'High'],
]
const EQ_BAND_TITLES: ReadonlySet<string> = new Set(EQ_BANDS.map(([, title]) => title))

/**
 * Keys are in lower case, as the lookup is. An entry here wins over the catalogue's label.
 */
const LABELS: ReadonlyMap<string, string> = new Map([
  ['thr', 'Threshold'],
  ['att', 'Attack'],
  ['hld', 'Hold'],
  ['rel', 'Release'],
  ['det', 'Detector'],
  ['env', 'Envelope'],
  ['hyst', 'Hysteresis'],
  ['acc', 'Accent'],
  ['lim', 'Limit'],
  ['lrel', 'Limit release'],
])

const SECTION_CAPS = [grey, cyan, blue, green, orange, red]
const AUTO_ROWS = 2

/** The panel of a gate, EQ or dynamics model, made of the parameters that the console lists for it. */
export function faceLayout(section: ProcessorSection, model: string, tokens: readonly string[]): FaceLayout {
  const ordered = pluginParamOrder(section, model, tokens)
  // The layouts are keyed by upper-case codes, so e88 finds the panel of E88.
  const drawn = LAYOUTS[section].get(model.toUpperCase())
  const control = (token: string, cap: string) => automaticControl(section, model, token, cap)
  return { sections: drawn ? listedSections(drawn, ordered, control) : sectionsByRole(section, ordered, control) }
}

type ControlOf = (token: string, cap: string) => FaceControl

function listedSections(
  sections: readonly FaceSection[],
  tokens: readonly string[],
  control: ControlOf,
): FaceSection[] {
  const listed = new Set(tokens.map((token) => token.toLowerCase()))
  // Taken from the whole layout and not from what is left after filtering. Tokens in a layout must
  // be in lower case, or they would match neither set and their parameters would land under More.
  const placed = new Set(sections.flatMap(({ controls }) => controls.map(({ token }) => token)))
  const drawn = sections.map((section) => ({
    ...section,
    controls: section.controls.filter(({ token }) => listed.has(token)),
  }))
  const others = tokens.filter((token) => !placed.has(token.toLowerCase())).map((token) => control(token, grey))
  // Sections left without controls disappear, and so does More when the layout covers everything.
  return [...drawn, { title: 'More', rows: AUTO_ROWS, controls: others }].filter(({ controls }) => controls.length > 0)
}

/**
 * A Map keeps the order of insertion, so sections stand in the order in which their first token
 * comes, and tokens keep their order within a section.
 */
function sectionsByRole(section: ProcessorSection, tokens: readonly string[], control: ControlOf): FaceSection[] {
  const byTitle = new Map<string, string[]>()
  for (const token of tokens) {
    const title = titleOf(section, token.toLowerCase())
    byTitle.set(title, [...(byTitle.get(title) ?? []), token])
  }
  // The comparison only tells the output from the rest. As the sort is stable, the others stay
  // where they were.
  return [...byTitle]
    .sort(([a], [b]) => Number(a === OUTPUT) - Number(b === OUTPUT))
    .map(([title, own], at) => {
      // The index is the one after sorting, so colours follow the places on the panel and start
      // again with grey at the seventh.
      const cap = title === OUTPUT ? white : (SECTION_CAPS[at % SECTION_CAPS.length] ?? grey)
      // The bands of an EQ stand as one column each, as on a console.
      const isBand = section === 'eq' && EQ_BAND_TITLES.has(title)
      return { title, controls: own.map((token) => control(token, cap)), ...(!isBand && { rows: AUTO_ROWS }) }
    })
}

function titleOf(section: ProcessorSection, token: string): string {
  if (OUTPUT_TOKENS.has(token)) return OUTPUT
  const title =
    section === 'eq'
      ? EQ_BANDS.find(([start]) => start.test(token))?.[1]
      : DYN_ROLES.find(({ tokens }) => tokens.includes(token))?.[section]
  return title ?? 'Controls'
}

/**
 * Three marks mean that the range crosses 0, which is what makes the knob bipolar. Only the first
 * letter of the label is raised; the rest stays as it was.
 */
function automaticControl(section: ProcessorSection, model: string, token: string, cap: string): FaceControl {
  const spec = pluginParamSpec(section, model, token)
  const scale = autoScale(spec)
  const label = LABELS.get(token.toLowerCase()) ?? spec?.label ?? token
  return {
    token,
    label: label.charAt(0).toUpperCase() + label.slice(1),
    cap,
    ...(scale && { scale }),
    ...(scale?.length === 3 && { bipolar: true }),
  }
}

/** What to print round a knob: both ends of its range, and the 0 between them. */
export function autoScale(spec: FxParamSpec | undefined): string[] | undefined {
  // Compared with undefined because 0 is a valid end of a range.
  if (spec?.min === undefined || spec.max === undefined) return undefined
  const end = (value: number) => {
    if (spec.unit === 'Hz') return printedHz(value)
    return Math.abs(value) >= 100 ? `${Math.round(value)}` : oneDecimal(value)
  }
  // Both comparisons are strict: a range from 0 to 100 prints 0 and 100, without a second 0.
  return spec.min < 0 && spec.max > 0 ? [end(spec.min), '0', end(spec.max)] : [end(spec.min), end(spec.max)]
}
