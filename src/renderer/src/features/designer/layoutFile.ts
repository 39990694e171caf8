/*
 * Turns a layout into the text and the name of an export file, and reads chosen files as text or
 * as a data URL.
 */
import type { LayoutDocument } from '../../../../shared/schemas/layout'

export const LAYOUT_FILE_FORMAT = 'corvane-layout'
const LAYOUT_FILE_EXTENSION = '.cvlayout.json'
export const MAX_IMPORT_BYTES = 20 * 1024 * 1024

export const serializeLayout = (layout: LayoutDocument, exportedAt = Date.now()): string =>
  JSON.stringify({ format: LAYOUT_FILE_FORMAT, exportedAt, layout }, null, 2)

export function layoutFileName({ name }: Pick<LayoutDocument, 'name'>): string {
  // NFKD splits “é” into “e” and an accent, which the next step removes, so “Café Mix 2” becomes
  // “cafe-mix-2”.
  const plain = name
    .normalize('NFKD')
    .replace(/[^\w\s-]/g, '')
    .trim()
    .replace(/\s+/g, '-')
    .toLowerCase()
  return `${plain || 'layout'}${LAYOUT_FILE_EXTENSION}`
}

export const readFileAsText = (file: Blob): Promise<string> => file.text()

export function readFileAsDataUrl(file: Blob): Promise<string> {
  // Wraps the reader's callbacks, so that a failed read rejects the promise.
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result ?? ''))
    reader.onerror = () => reject(reader.error ?? new Error('Could not read file'))
    reader.readAsDataURL(file)
  })
}

export const megabytes = (bytes: number): string => (bytes / (1024 * 1024)).toFixed(1)
