import { create } from 'zustand'
import { DARK_THEME } from '../../../shared/defaults/themes'
import type { ParamKey } from '../../../shared/domain/params'
import {
  type AccessRequest,
  ADMIN_POLICY,
  type Capability,
  canWriteParam,
  effectiveCapabilities,
  evaluateAccess,
  type PermissionPolicy,
} from '../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../shared/schemas/profile'
import type { ThemeDefinition } from '../../../shared/schemas/theme'
import { keepUnchanged } from './keepUnchanged'

/** Who works here and what they may do. The main process checks every call again. */
export interface SessionStore {
  readonly profile: Profile | undefined
  readonly user: UserAccount | undefined
  /** Full rights until a profile arrives. */
  readonly policy: PermissionPolicy
  readonly capabilities: ReadonlySet<Capability>
  readonly theme: ThemeDefinition

  setProfile(profile: Profile): void
  can(request: AccessRequest): boolean
  canWrite(key: ParamKey): boolean
}

/**
 * Whose something is. An id alone doesn't tell: every new profile has a user "admin", and a copied one has users with all
 * the ids of the first.
 */
export const signedInAs = ({ profile }: Pick<SessionStore, 'profile'>): string =>
  `${profile?.id} ${profile?.activeUserId}`

export const useSessionStore = create<SessionStore>()((set, get) => ({
  profile: undefined,
  user: undefined,
  policy: ADMIN_POLICY,
  capabilities: effectiveCapabilities(ADMIN_POLICY),
  theme: DARK_THEME,

  setProfile(next) {
    const profile = keepUnchanged(get().profile, next)
    const user = profile.users.find(({ id }) => id === profile.activeUserId) ?? profile.users[0]
    const policy = user?.policy ?? ADMIN_POLICY
    set({
      profile,
      user,
      policy,
      capabilities: effectiveCapabilities(policy),
      theme: profile.themes.find(({ id }) => id === profile.activeThemeId) ?? DARK_THEME,
    })
  },

  can(request) {
    const { policy, capabilities } = get()
    return evaluateAccess(policy, request, capabilities).allowed
  },

  canWrite(key) {
    const { policy, capabilities } = get()
    return canWriteParam(policy, key, capabilities)
  },
}))
