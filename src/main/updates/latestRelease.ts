import { z } from 'zod'

/** The site leaves empty what it does not know. */
const text = z.string().min(1).optional().catch(undefined)
const installerSchema = z.object({ version: text, url: text, filename: text })

/** What the update site says about the newest version. Only the version has to be there. */
const releaseSchema = z.object({
  version: z.string().min(1),
  /** By system and processor. The site writes an empty list when it has none. */
  platforms: z.record(z.string(), installerSchema.catch({})).catch({}),
  /** An installer for an unknown processor, from before there was one for each. */
  download: text,
  page: text,
})

const feedSchema = z.object({ success: z.literal(true), data: releaseSchema })

export type LatestRelease = z.infer<typeof releaseSchema>
export type Installer = z.infer<typeof installerSchema>

export function readFeed(answer: unknown): LatestRelease {
  const feed = feedSchema.safeParse(answer)
  if (!feed.success) throw new Error('The website did not list Corvane')
  return feed.data.data
}
