import { ADMIN_POLICY } from '../permissions/permissions'
import type { Profile } from '../schemas/profile'
import type { StreamDeckAction } from '../schemas/streamDeck'
import { BUILT_IN_THEMES, DARK_THEME } from './themes'

/** The profile's schema takes its defaults from here; pages use them until a profile is loaded. */
export const DEFAULT_PREFERENCES = {
  mainLrStrip: 'main.1',
  monoStrip: 'main.2',
  meterFps: 30,
  stripWidth: 88,
  mixerBankSize: 16,
  confirmSceneRecall: true,
  faderFineRatio: 0.25,
  showLatency: true,
  touchMode: 'auto',
  autoConnectLast: true,
  autoReconnectLost: false,
  logLevel: 'info',
  logOscTraffic: false,
} as const

export const MIXER_BUTTON_MAX = 8

/** What a button on the mixer's bank bar may do: everything that a Stream Deck key can but being blank or turning its own pages. */
export const MIXER_BUTTON_KINDS = [
  'mute',
  'solo',
  'muteGroup',
  'toggle',
  'momentary',
  'set',
  'tap',
  'scene',
] as const satisfies readonly StreamDeckAction['kind'][]

export function createDefaultProfile(id: string, name: string, now: number): Profile {
  return {
    schemaVersion: 1,
    id,
    name,
    createdAt: now,
    updatedAt: now,
    connections: [],
    layouts: [],
    preferences: { ...DEFAULT_PREFERENCES },
    mixerButtons: [],
    themes: [...BUILT_IN_THEMES],
    activeThemeId: DARK_THEME.id,
    users: [{ id: 'admin', name: 'Administrator', policy: ADMIN_POLICY }],
    activeUserId: 'admin',
  }
}
