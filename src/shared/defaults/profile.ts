/*
 * Builds a new profile from the shared defaults, with one administrator who is also the active
 * user. The id and the time come from the caller, so the result depends on nothing else that
 * changes.
 */
import { ADMIN_POLICY } from '../permissions/permissions'
import type { Profile } from '../schemas/profile'
import { DEFAULT_PREFERENCES } from './preferences'
import { BUILT_IN_THEMES, DARK_THEME } from './themes'

export function createDefaultProfile(id: string, name: string, now: number): Profile {
  // The spreads give each profile its own preferences and its own theme list, while the theme
  // objects in that list stay shared.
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
