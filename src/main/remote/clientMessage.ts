import { z } from 'zod'
import { type ClientMessage, cleanDeviceName } from '../../shared/ipc/tabletProtocol'

const text = z.string().catch('')
const args = z.array(z.unknown()).catch([])

const clientMessageSchema = z.discriminatedUnion('t', [
  z.object({ t: z.literal('hello'), token: text }),
  z.object({ t: z.literal('pair'), deviceName: text.transform(cleanDeviceName) }),
  z.object({ t: z.literal('call'), id: z.coerce.number().catch(0), ch: text, args }),
  z.object({ t: z.literal('send'), ch: text, args }),
  z.object({ t: z.literal('meters'), on: z.boolean().catch(false) }),
  z.object({ t: z.literal('unpair') }),
])

/** Nothing for what is no message of ours: whoever reaches the port can send anything. */
export function readClientMessage(json: string): ClientMessage | undefined {
  try {
    return clientMessageSchema.safeParse(JSON.parse(json)).data
  } catch {
    return undefined
  }
}
