/*
 * Reads a chosen file into a parse result, and reports one that is too large or unreadable in the
 * same form as a faulty layout.
 */
import { MAX_IMPORT_BYTES, megabytes, readFileAsText } from './layoutFile'
import type { ParseResult } from './parseLayoutJson'

export async function readLayoutFile(file: File): Promise<ParseResult> {
  // Checked before reading, so that the text of an oversized file is never loaded.
  if (file.size > MAX_IMPORT_BYTES) {
    const limit = MAX_IMPORT_BYTES / 1024 / 1024
    return {
      ok: false,
      errors: [`The file is ${megabytes(file.size)} MB; layouts larger than ${limit} MB are not supported.`],
    }
  }
  // Only an import needs the schemas.
  const { parseLayoutJson } = await import('./parseLayoutJson')
  const text = await readFileAsText(file).catch(() => undefined)
  return text === undefined ? { ok: false, errors: ['The file could not be read.'] } : parseLayoutJson(text)
}
