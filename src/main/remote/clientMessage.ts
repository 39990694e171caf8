import { z } from 'zod'
import { type ClientMessage, cleanDeviceName } from '../../shared/ipc/tabletProtocol'

const text = z.string().catch('')
const args = z.array(z.unknown()).catch([])

const clientMessageSchema = z.discriminatedUnion('t', [
  z.object({ t: z.literal('hello'), token: text }),
  z.object({ t: z.literal('pair'), deviceName: text.transform(cleanDeviceName) }),
  z.object({
    t: z.literal('call'),
    id: z.coerce.number().catch(0),
    ch: text,
    args,
    packs: z.boolean().catch(false),
    after: z.number().optional().catch(undefined),
  }),
  z.object({ t: z.literal('send'), ch: text, args }),
  z.object({ t: z.literal('meters'), on: z.boolean().catch(false) }),
  z.object({ t: z.literal('watch'), on: z.boolean().catch(true) }),
  z.object({ t: z.literal('unpair') }),
])

/** Nothing for what is no message of ours: whoever reaches the port can send anything. */
export function readClientMessage(json: string): ClientMessage | undefined {
  if (hasTooManyParts(json)) return undefined
  try {
    return clientMessageSchema.safeParse(JSON.parse(json)).data
  } catch {
    return undefined
  }
}

/** The largest request sets 10,000 parameters and has 30,000, besides what their texts hold. */
const MAX_PARTS = 100_000
const PART_BEGINS = new Set([...'[{,'].map((character) => character.charCodeAt(0)))

/** Megabytes of nothing but brackets take seconds to read, while the faders wait. */
function hasTooManyParts(json: string): boolean {
  if (json.length <= MAX_PARTS) return false
  let parts = 0
  for (let at = 0; at < json.length && parts <= MAX_PARTS; at++) {
    if (PART_BEGINS.has(json.charCodeAt(at))) parts++
  }
  return parts > MAX_PARTS
}
