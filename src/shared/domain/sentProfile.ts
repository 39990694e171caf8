import type { Profile } from '../schemas/profile'

/**
 * A profile on its way between the processes: hundreds of layouts, with their pictures, would hold up faders each time.
 * Those that the receiver has are left out.
 */
export type SentProfile = Profile & {
  known?:
    | {
        /** Of the profile that the receiver must have for that. */
        updatedAt: number
        /** Of all layouts, in their order. */
        layoutIds: string[]
      }
    | undefined
}

/** Leaves out the layouts that are the same objects in the profile that the receiver has. */
export function withoutKnown(profile: Profile, receivers: Profile | undefined): SentProfile {
  const layoutIds = profile.layouts.map(({ id }) => id)
  // A file made by hand may hold two of one identifier, and the receiver would take one of them for both.
  if (receivers?.id !== profile.id || new Set(layoutIds).size < layoutIds.length) return profile
  const theirs = new Set(receivers.layouts)
  const layouts = profile.layouts.filter((layout) => !theirs.has(layout))
  return { ...profile, layouts, known: { updatedAt: receivers.updatedAt, layoutIds } }
}

/** The whole profile again; absent where the receiver has another one than the sender thought. */
export function withKnown({ known, ...sent }: SentProfile, own: Profile | undefined): Profile | undefined {
  if (!known) return sent
  if (own?.id !== sent.id || own.updatedAt !== known.updatedAt) return undefined
  const byId = new Map([...own.layouts, ...sent.layouts].map((layout) => [layout.id, layout]))
  return { ...sent, layouts: known.layoutIds.flatMap((id) => byId.get(id) ?? []) }
}
