/*
 * Says what the settings of an audio router may hold, with routes between two sides, and adds a
 * version for the stored document.
 */
import { z } from 'zod'
import { ROUTER_BUFFERS, ROUTER_MAX_ROUTES } from '../domain/audioRouter'
import { optionalField } from './optionalField'

const side = z.enum(['interface', 'madi'])
const channel = z.int().min(1).max(256)

/**
 * The literal takes a list: buffer has to equal one of its values.
 */
export const routerSettingsSchema = z.object({
  interfaceUid: optionalField(z.string().max(512)),
  interfaceName: optionalField(z.string().max(256)),
  madiUid: optionalField(z.string().max(512)),
  madiName: optionalField(z.string().max(256)),
  buffer: z.literal(ROUTER_BUFFERS),
  routes: z.array(z.object({ from: side, in: channel, to: side, out: channel })).max(ROUTER_MAX_ROUTES),
  autoStart: z.boolean(),
})

export const routerDocumentSchema = routerSettingsSchema.extend({ schemaVersion: z.literal(1) })
