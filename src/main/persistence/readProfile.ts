import { type LayoutDocument, storedLayoutDocumentSchema } from '../../shared/schemas/layout'
import { type Profile, profileSchema } from '../../shared/schemas/profile'
import { sameContent } from '../../shared/utils/sameContent'
import type { DocumentReading } from './JsonFileStore'
import { pausesBetween } from './longWork'

/**
 * Checks a profile as its schema does, one layout after another, since a profile may hold hundreds of them. Layouts that
 * are still as `known` stay the same objects, so that nobody compares them again.
 */
export async function readProfile(
  input: unknown,
  known: readonly LayoutDocument[] = [],
): Promise<DocumentReading<Profile>> {
  const given = isRecord(input) && Array.isArray(input.layouts) ? input.layouts : undefined
  const profile = profileSchema.safeParse(given ? { ...(input as object), layouts: [] } : input, { jitless: true })
  if (!profile.success || !given) return profile

  const knownById = new Map(known.map((layout) => [layout.id, layout]))
  const layouts: LayoutDocument[] = []
  const pause = pausesBetween()
  for (const [at, layout] of given.entries()) {
    await pause()
    const before = isRecord(layout) ? knownById.get(String(layout.id)) : undefined
    if (before && sameContent(before, layout)) {
      layouts.push(before)
      continue
    }
    const read = storedLayoutDocumentSchema.safeParse(layout, { jitless: true })
    if (!read.success) {
      const issues = read.error.issues.map((issue) => ({ ...issue, path: ['layouts', at, ...issue.path] }))
      return { success: false, error: { issues } }
    }
    layouts.push(read.data)
  }
  return { success: true, data: { ...profile.data, layouts } }
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
