/*
 * Defines the profile, the one document that holds connections, layouts, preferences, themes and
 * users, and takes its types from the schemas. Most limits and defaults come from the domain and
 * defaults modules, so a change there also changes which stored profiles are accepted. Damage to a
 * widget or a mixer button is repaired by dropping it; a bad connection, theme, user or preference
 * fails the profile.
 */
import { z } from 'zod'
import { DEFAULT_PREFERENCES } from '../defaults/preferences'
import { DEFAULT_WING_OSC_PORT } from '../domain/console'
import { STRIP_KINDS } from '../domain/entities'
import { LOG_LEVELS } from '../domain/logs'
import { METER_MAX_FPS, METER_MIN_FPS } from '../domain/meters'
import { MIXER_BUTTON_KINDS, MIXER_BUTTON_MAX } from '../domain/mixerButtons'
import { CAPABILITIES, ROLES } from '../permissions/permissions'
import { hostSchema, lenientArray, portSchema, stripIdSchema, stripScopeSchema } from './common'
import { storedLayoutDocumentSchema } from './layout'
import { streamDeckKeySchema } from './streamDeck'
import { themeDefinitionSchema } from './theme'

/**
 * The schema accepts this number and no other. Raising it refuses each profile stored with 1,
 * unless it is converted before it is parsed.
 */
export const PROFILE_SCHEMA_VERSION = 1

const name = z.string().min(1).max(64)

const savedConnectionSchema = z.object({
  id: z.string().min(1),
  name,
  host: hostSchema,
  port: portSchema.default(DEFAULT_WING_OSC_PORT),
  autoConnect: z.boolean().default(false),
  lastConnectedAt: z.number().optional(),
  lastKnownSerial: z.string().optional(),
})

/**
 * Missing lists mean no exceptions to the role. The scope has no default: a policy without one is
 * refused rather than read as unlimited.
 */
export const permissionPolicySchema = z.object({
  role: z.enum(ROLES),
  grant: z.array(z.enum(CAPABILITIES)).default([]),
  deny: z.array(z.enum(CAPABILITIES)).default([]),
  scope: z.object({
    strips: stripScopeSchema,
    sendTargets: stripScopeSchema,
    visibleKinds: z.union([z.literal('all'), z.array(z.enum(STRIP_KINDS))]),
  }),
})

const userAccountSchema = z.object({
  id: z.string().min(1),
  name,
  /** Never the PIN; outside the main process only the text "set". Absent: the user has no PIN. */
  pinHash: z.string().optional(),
  policy: permissionPolicySchema,
})

/**
 * Each field has its own default, so a profile saved before a preference existed still loads. That
 * covers missing fields only: a value out of range, or null, fails the profile.
 */
export const preferencesSchema = z.object({
  mainLrStrip: stripIdSchema.default(DEFAULT_PREFERENCES.mainLrStrip),
  monoStrip: stripIdSchema.default(DEFAULT_PREFERENCES.monoStrip),
  meterFps: z.int().min(METER_MIN_FPS).max(METER_MAX_FPS).default(DEFAULT_PREFERENCES.meterFps),
  /** Pixels. */
  stripWidth: z.int().min(64).max(160).default(DEFAULT_PREFERENCES.stripWidth),
  /** 0 puts all strips in one scrolling bank. */
  mixerBankSize: z.literal([8, 12, 16, 24, 0]).default(DEFAULT_PREFERENCES.mixerBankSize),
  confirmSceneRecall: z.boolean().default(DEFAULT_PREFERENCES.confirmSceneRecall),
  faderFineRatio: z.number().min(0.05).max(1).default(DEFAULT_PREFERENCES.faderFineRatio),
  showLatency: z.boolean().default(DEFAULT_PREFERENCES.showLatency),
  touchMode: z.enum(['auto', 'on', 'off']).default(DEFAULT_PREFERENCES.touchMode),
  autoConnectLast: z.boolean().default(DEFAULT_PREFERENCES.autoConnectLast),
  autoReconnectLost: z.boolean().default(DEFAULT_PREFERENCES.autoReconnectLost),
  logLevel: z.enum(LOG_LEVELS).default(DEFAULT_PREFERENCES.logLevel),
  logOscTraffic: z.boolean().default(DEFAULT_PREFERENCES.logOscTraffic),
})

/**
 * Unusable buttons are dropped first and the rest is cut to the maximum, so a dropped one takes no
 * place. The kinds are widened to strings because includes would otherwise not accept a kind that
 * isn't in the list.
 */
const mixerButtonsSchema = lenientArray(
  streamDeckKeySchema.refine(({ action }) => (MIXER_BUTTON_KINDS as readonly string[]).includes(action.kind)),
).transform((buttons) => buttons.slice(0, MIXER_BUTTON_MAX))

/**
 * At least one user is required, so code that has a parsed profile can count on one. Fields that
 * aren't named here are left out of the result, and saving that result loses them.
 */
export const profileSchema = z.object({
  schemaVersion: z.literal(PROFILE_SCHEMA_VERSION),
  id: z.string().min(1),
  name,
  createdAt: z.number(),
  updatedAt: z.number(),
  connections: z.array(savedConnectionSchema),
  layouts: z.array(storedLayoutDocumentSchema),
  preferences: preferencesSchema,
  mixerButtons: mixerButtonsSchema.default([]),
  themes: z.array(themeDefinitionSchema),
  activeThemeId: z.string(),
  users: z.array(userAccountSchema).min(1),
  activeUserId: z.string(),
})

export type SavedConnection = z.infer<typeof savedConnectionSchema>
export type UserAccount = z.infer<typeof userAccountSchema>
export type Preferences = z.infer<typeof preferencesSchema>
export type Profile = z.infer<typeof profileSchema>
export type ProfileSummary = Pick<Profile, 'id' | 'name' | 'updatedAt'>

/**
 * Wraps a profile in its parsed form, with the defaults filled in. This is a type only, so it
 * checks nothing when a file is read.
 */
export interface ProfileExport {
  format: 'corvane-profile'
  exportedAt: number
  appVersion: string
  profile: Profile
}
