import { z } from 'zod'
import { paramKeySchema, stripIdSchema } from './common'

export const streamDeckActionSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('none') }),
  z.object({ kind: z.literal('mute'), strip: stripIdSchema }),
  z.object({ kind: z.literal('solo'), strip: stripIdSchema }),
  z.object({ kind: z.literal('muteGroup'), group: z.int().min(1).max(32) }),
  z.object({ kind: z.literal('toggle'), key: paramKeySchema }),
  z.object({ kind: z.literal('momentary'), key: paramKeySchema }),
  z.object({
    kind: z.literal('set'),
    key: paramKeySchema,
    value: z.union([z.number(), z.boolean(), z.string().max(64)]),
  }),
  z.object({ kind: z.literal('tap'), slot: z.int().min(1).max(16) }),
  z.object({ kind: z.literal('scene'), command: z.enum(['go', 'next', 'prev']) }),
  z.object({ kind: z.literal('page'), target: z.union([z.enum(['next', 'prev']), z.int().min(0).max(49)]) }),
])

export const streamDeckKeySchema = z.object({
  label: z.string().max(32).optional(),
  color: z
    .string()
    .regex(/^#[0-9a-fA-F]{6}$/)
    .optional(),
  action: streamDeckActionSchema,
})

export const streamDeckPageSchema = z.object({
  name: z.string().min(1).max(32),
  /** By the device's key index, counted from 0 row by row. A key that no longer validates is dropped alone. */
  keys: z.record(z.string().regex(/^\d{1,2}$/), z.unknown()).transform(validKeys),
})

export const streamDeckConfigSchema = z.object({
  enabled: z.boolean(),
  brightness: z.int().min(0).max(100),
  pages: z.array(streamDeckPageSchema).min(1).max(50),
})

/** Kept beside the layout, which windows replace as a whole. */
export const shownDeckPageSchema = z.object({ page: z.int().min(0) })

export type StreamDeckAction = z.infer<typeof streamDeckActionSchema>
export type StreamDeckKey = z.infer<typeof streamDeckKeySchema>
export type StreamDeckPage = z.infer<typeof streamDeckPageSchema>
export type StreamDeckConfig = z.infer<typeof streamDeckConfigSchema>

/** What the Stream Deck service reports to the settings page. */
export interface StreamDeckStatus {
  /** The device access is available in this build. */
  supported: boolean
  connected: boolean
  model?: string
  /** Keys per row. */
  columns: number
  rows: number
  keyCount: number
  /** The page shown, from 0. */
  page: number
  /** Its keys have been used since the computer turned it. */
  isPlayed?: true
  /** The last device failure. */
  error?: string
}

function validKeys(stored: Record<string, unknown>): Record<string, StreamDeckKey> {
  const kept: Record<string, StreamDeckKey> = {}
  for (const [index, key] of Object.entries(stored)) {
    const read = streamDeckKeySchema.safeParse(key)
    if (read.success) kept[index] = read.data
  }
  return kept
}
