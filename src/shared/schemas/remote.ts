import { z } from 'zod'
import { DEVICE_NAME_MAX, REMOTE_DEFAULT_PORT } from '../ipc/tabletProtocol'
import { optionalField } from './optionalField'

/** A tablet that has been paired. */
export const remoteDeviceSchema = z.object({
  id: z.string().regex(/^[\w-]{8,64}$/),
  name: z.string().max(DEVICE_NAME_MAX),
  /** The token itself is known to the tablet alone. */
  tokenHash: z.string().regex(/^[0-9a-f]{64}$/),
  pairedAt: z.number(),
  /** When its last session ended. */
  lastSeenAt: optionalField(z.number()),
  lastUserId: optionalField(z.string().max(64)),
  /** Missing in older files. */
  lastUserName: optionalField(z.string()),
  /** The last user's id for each profile by its id, as users of two profiles may have one id. Missing in older files. */
  lastUserIds: optionalField(z.record(z.string(), z.string().max(64))),
})

export const DEFAULT_REMOTE_CONFIG = {
  schemaVersion: 1 as const,
  enabled: false,
  port: REMOTE_DEFAULT_PORT,
  devices: [] as RemoteDevice[],
}

/** "remote.json": whether tablets may connect, and which are paired, in the order of pairing. */
export const remoteConfigSchema = z.object({
  schemaVersion: z.literal(1).default(DEFAULT_REMOTE_CONFIG.schemaVersion),
  enabled: z.boolean().default(DEFAULT_REMOTE_CONFIG.enabled),
  port: z.int().min(1024).max(65535).default(DEFAULT_REMOTE_CONFIG.port),
  devices: z.array(remoteDeviceSchema).max(100).default(DEFAULT_REMOTE_CONFIG.devices),
})

export type RemoteDevice = z.infer<typeof remoteDeviceSchema>
export type RemoteConfig = z.infer<typeof remoteConfigSchema>
