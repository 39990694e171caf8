/*
 * Turns the text of a layout file into a checked document or into messages. The checks run from
 * coarse to fine: JSON syntax, the wrapper's format, the schema version, the schema itself, and
 * last the rules that span pages and widgets. The first stage that fails ends the reading, so
 * later ones can rely on what the earlier ones established.
 */
import '../../utils/schemasWithoutEval'
import { LAYOUT_SCHEMA_VERSION, type LayoutDocument, layoutDocumentSchema } from '../../../../shared/schemas/layout'
import { LAYOUT_FILE_FORMAT } from './layoutFile'

/** The errors are written for the user. */
export type ParseResult = { ok: true; layout: LayoutDocument } | { ok: false; errors: string[] }

const refuse = (...errors: string[]): ParseResult => ({ ok: false, errors })

/** Reads an exported layout, or the bare document. Whatever is wrong with it becomes a message. */
export function parseLayoutJson(text: string, maxErrors = 8): ParseResult {
  let json: unknown
  try {
    json = JSON.parse(text)
  } catch (error) {
    return refuse(`The file is not valid JSON (${error instanceof Error ? error.message : error}).`)
  }
  if (!isRecord(json)) return refuse('The file does not contain a layout object.')
  if ('format' in json && json.format !== LAYOUT_FILE_FORMAT) {
    return refuse(`Unsupported file format "${json.format}" (expected "${LAYOUT_FILE_FORMAT}").`)
  }
  const candidate = 'format' in json ? json.layout : json
  // The version is looked at before the schema is applied, so that a newer layout leads to the
  // advice to update instead of a list of schema problems.
  const version = isRecord(candidate) ? candidate.schemaVersion : undefined
  if (typeof version === 'number' && version > LAYOUT_SCHEMA_VERSION) {
    return refuse(`This layout was made by a newer version of Corvane (schema ${version}); please update the app.`)
  }

  const read = layoutDocumentSchema.safeParse(candidate)
  if (!read.success) {
    const problems = read.error.issues.map(({ path, message }) => `${pathText(path)}: ${message}`)
    const rest = problems.length - maxErrors
    // With 11 problems and a limit of 8, the user gets eight messages and then "…and 3 more
    // problem(s)."
    return refuse(...problems.slice(0, maxErrors), ...(rest > 0 ? [`…and ${rest} more problem(s).`] : []))
  }
  const fault = inconsistency(read.data)
  return fault === undefined ? { ok: true, layout: read.data } : refuse(fault)
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function pathText(path: readonly PropertyKey[]): string {
  // The path pages, 0, name becomes ".pages[0].name", and the leading dot is dropped afterwards.
  const text = path.map((part) => (typeof part === 'number' ? `[${part}]` : `.${String(part)}`)).join('')
  return text.replace(/^\./, '') || '(root)'
}

/** What each part allows but the whole does not: pages and widgets are found by their identifiers. */
function inconsistency({ pages }: LayoutDocument): string | undefined {
  if (pages.length === 0) return 'pages: a layout needs at least one page.'
  const pageIds = new Set<string>()
  for (const { id, name, columns, rows, widgets } of pages) {
    if (pageIds.has(id)) return `Duplicate page id "${id}".`
    pageIds.add(id)
    // Touching the edge is allowed: on 12 columns a widget with x 8 and w 4 fits, with x 9 it
    // doesn't.
    const outside = widgets.find(({ rect: { x, y, w, h } }) => x < 0 || y < 0 || x + w > columns || y + h > rows)
    if (outside) return `Widget "${outside.id}" on page "${name}" lies outside the page (${columns} × ${rows}).`
  }
  // One set serves all pages, as a widget id must be unique in the whole layout.
  const widgetIds = new Set<string>()
  for (const { name, widgets } of pages) {
    for (const { id } of widgets) {
      if (widgetIds.has(id)) return `Duplicate widget id "${id}" on page "${name}".`
      widgetIds.add(id)
    }
  }
  return undefined
}
