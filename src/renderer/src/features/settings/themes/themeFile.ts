/*
 * Turns themes into files and back, and checks them for both the importer and the editor. A theme
 * passes two stages: the schema, which settles its shape, and then a trial build of the
 * application's look, which shows whether its colours can be mixed. Problems are returned as text
 * and not thrown, so callers can show them as they are. The first import is there only for its
 * effect and must stay ahead of the schema's, as modules run in the order of their imports.
 */
import '../../../utils/schemasWithoutEval'
import { THEME_SCHEMA_VERSION, type ThemeDefinition, themeDefinitionSchema } from '../../../../../shared/schemas/theme'
import { createId } from '../../../../../shared/utils/createId'
import { createAppTheme } from '../../../theme/createAppTheme'

/**
 * Written at export and looked for at import. With another value, files exported before would no
 * longer be unwrapped.
 */
const THEME_EXPORT_FORMAT = 'corvane-theme'
/** Leaves room for a number behind it. */
const ROOT_MAX = 58

/**
 * Callers tell the two apart by whether there is an error key.
 */
type ThemeParseResult = { theme: ThemeDefinition } | { error: string }

const hasName = (themes: readonly ThemeDefinition[], name: string) =>
  themes.some((theme) => theme.name.toLowerCase() === name.toLowerCase())

export function uniqueThemeName(wanted: string, listed: readonly ThemeDefinition[]): string {
  // Cut first and trimmed after, so a space at the cut doesn't stay at the end. A blank name falls
  // through to the default.
  const root = wanted.slice(0, ROOT_MAX).trim() || 'Custom theme'
  if (!hasName(listed, root)) return root
  // Ends because the list is finite. With "Dark" and "Dark 2" listed, "dark" becomes "dark 3"; a
  // wanted "Dark 2" becomes "Dark 2 2", as a number already there isn't counted up.
  for (let number = 2; ; number++) {
    if (!hasName(listed, `${root} ${number}`)) return `${root} ${number}`
  }
}

const newThemeId = () => `custom-${createId()}`

/**
 * Cloned deeply, so that the copy shares no colours, fonts or meter settings with its source. The
 * id, name and flag must follow the spread to replace the source's.
 */
export const duplicateTheme = (source: ThemeDefinition, listed: readonly ThemeDefinition[]): ThemeDefinition => ({
  ...structuredClone(source),
  id: newThemeId(),
  name: uniqueThemeName(`${source.name} copy`, listed),
  builtIn: false,
})

export const themeFileName = (theme: ThemeDefinition): string =>
  `${theme.name.replace(/[^A-Za-z0-9_\- ]+/g, '_')}.corvanetheme.json`

/**
 * Clears the builtIn flag but keeps the id. Importing the file where that theme is still listed
 * therefore leads to a new id.
 */
export const themeExportJson = (theme: ThemeDefinition): string =>
  JSON.stringify(
    {
      format: THEME_EXPORT_FORMAT,
      schemaVersion: THEME_SCHEMA_VERSION,
      exportedAt: Date.now(),
      theme: { ...theme, builtIn: false },
    },
    null,
    2,
  )

/** A theme from a file, ready to join the others. */
export function parseThemeJson(text: string, listed: readonly ThemeDefinition[]): ThemeParseResult {
  let content: unknown
  try {
    content = JSON.parse(text)
  } catch {
    return { error: 'The file is not valid JSON.' }
  }
  // From here on only the schema's own output is used, not the raw content.
  const parsed = themeDefinitionSchema.safeParse(themeIn(content))
  if (!parsed.success) return { error: notATheme(issueText(parsed.error.issues[0])) }
  const theme = parsed.data
  // Has to wait for the schema, since it reads the colours by key and needs them to be there.
  const [problem] = displayProblems(theme)
  if (problem) return { error: notATheme(problem) }
  // A file that calls its theme built-in gets a new id even if the one it brings is free.
  const isTaken = theme.builtIn || listed.some(({ id }) => id === theme.id)
  // A free name is left as it is. Passing it through uniqueThemeName regardless would cut one of
  // more than 58 characters.
  return {
    theme: {
      ...theme,
      builtIn: false,
      id: isTaken ? newThemeId() : theme.id,
      name: hasName(listed, theme.name) ? uniqueThemeName(theme.name, listed) : theme.name,
    },
  }
}

const notATheme = (why: string | undefined) => `Not a valid Corvane theme${why ? ` (${why})` : ''}.`

/**
 * Opens the export wrapper only if its format mark fits. Anything else is returned whole and left
 * for the schema to accept or refuse.
 */
function themeIn(content: unknown): unknown {
  if (typeof content !== 'object' || content === null || !('theme' in content)) return content
  return 'format' in content && content.format === THEME_EXPORT_FORMAT ? content.theme : content
}

type Issue = { path: readonly PropertyKey[]; message: string }

/**
 * A path of colors and primary reads "colors.primary: …"; an empty path, meaning the theme as a
 * whole, reads "root: …".
 */
const issueText = (issue: Issue | undefined) => issue && `${issue.path.join('.') || 'root'}: ${issue.message}`

/** Why a theme can't be saved as it is. */
export function validateTheme(theme: ThemeDefinition): string[] {
  const parsed = themeDefinitionSchema.safeParse(theme)
  const issues = parsed.success ? [] : parsed.error.issues.map((issue) => issueText(issue) ?? '')
  // Read even if the schema found faults, so the theme must at least have its meter part. Equal
  // thresholds are refused too.
  const { midThresholdDb, highThresholdDb } = theme.meter
  return [
    ...issues,
    ...(midThresholdDb >= highThresholdDb ? ['meter: the mid threshold must be below the high threshold'] : []),
    ...displayProblems(theme),
  ]
}

/** What the window mixes its own shades from. */
const PALETTE = {
  colors: ['primary', 'secondary', 'danger', 'warning', 'success', 'text', 'textMuted', 'border'],
  backgrounds: ['app', 'surface'],
} as const

/**
 * Hex colours are matched to their end: #1234 passes, #12345 doesn't. Of the functions only the
 * beginning is matched; what stands in the brackets is left to the trial build.
 */
const MIXABLE = /^(?:#(?:[\da-fA-F]{3,4}|[\da-fA-F]{6}|[\da-fA-F]{8})$|(?:rgba?|hsla?|color)\()/

/** Why the window would show another theme in place of this one. */
function displayProblems(theme: ThemeDefinition): string[] {
  const problems = [
    ...PALETTE.colors.map((key) => [`colors.${key}`, theme.colors[key]] as const),
    ...PALETTE.backgrounds.map((key) => [`backgrounds.${key}`, theme.backgrounds[key]] as const),
  ]
    .filter(([, color]) => !MIXABLE.test(color))
    .map(([path]) => `${path}: use a hex, rgb() or hsl() colour`)
  // Returns before the trial build, so that every colour in question is named and not just the
  // first failure.
  if (problems.length > 0) return problems
  try {
    // The only sure test: a colour may look right and still not be one that can be mixed.
    createAppTheme(theme)
    return []
  } catch (error) {
    return [`theme: ${error instanceof Error ? error.message : 'it can’t be shown'}`]
  }
}

export function isCssColor(value: string): boolean {
  if (value.trim() === '') return false
  // Where there is no CSS object to ask, as outside a browser, any text that isn't blank counts as
  // a colour.
  return typeof CSS === 'undefined' || !CSS.supports ? true : CSS.supports('color', value)
}
