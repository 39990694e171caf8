import { type ConnectionTarget, type ConsoleIdentity, isSameDesk } from '../../../shared/domain/console'
import { newConnection, withAnswering } from '../../../shared/domain/savedConsoles'
import { type SentProfile, withKnown, withoutKnown } from '../../../shared/domain/sentProfile'
import type { Profile } from '../../../shared/schemas/profile'
import { useSessionStore } from '../state/sessionStore'
import { api } from './api'
import { notifyError, valueOrNotice } from './notices'

type Recipe = (profile: Profile) => Profile

let lastSave: Promise<unknown> = Promise.resolve()

export const profileService = {
  async load(): Promise<void> {
    const active = await api().profiles.getActive()
    if (active.ok) takeIn(active.value)
  },

  /** What others have made of it. A window that missed something reads all of it again. */
  hear(news: SentProfile): void {
    const profile = withKnown(news, useSessionStore.getState().profile)
    if (profile) takeIn(profile)
    else void profileService.load()
  },

  /**
   * Saves what the recipe makes of the active profile. Saves wait for each other, so that two quick edits
   * both last. Rejects when there is no profile; a recipe that returns the same profile saves nothing.
   */
  update(recipe: Recipe): Promise<boolean> {
    const save = lastSave.then(() => saveWith(recipe))
    lastSave = save.catch(() => undefined)
    return save
  },

  /** Stamps the saved console, or saves it. */
  rememberConnection: (target: ConnectionTarget, name?: string, identity?: ConsoleIdentity): Promise<boolean> =>
    profileService.update((profile) => ({
      ...profile,
      connections: withAnswering(profile.connections, { target, name, identity, at: Date.now() }),
    })),

  /** The console to connect to at the next start, if `from` was one, is now `to`. */
  moveAutoConnect: (from: ConnectionTarget, to: ConnectionTarget, name?: string): Promise<boolean> =>
    profileService.update((profile) => {
      const left = profile.connections.find((each) => isSameDesk(each, from))
      if (!left?.autoConnect) return profile
      const connections = profile.connections.some((each) => isSameDesk(each, to))
        ? profile.connections
        : [...profile.connections, newConnection(to, profile.connections, name)]
      return {
        ...profile,
        connections: connections.map((each) => {
          if (isSameDesk(each, to)) return { ...each, autoConnect: true }
          return each === left ? { ...each, autoConnect: false } : each
        }),
      }
    }),

  async switchUser(userId: string, pin?: string): Promise<boolean> {
    return takeInOrNotice(api().profiles.switchUser(userId, pin))
  },

  async activate(id: string, pin?: string): Promise<boolean> {
    return takeInOrNotice(api().profiles.activate(id, pin))
  },

  /** Without a PIN the user's PIN is cleared. */
  async setUserPin(userId: string, pin?: string): Promise<boolean> {
    return takeInOrNotice(api().profiles.setUserPin(userId, pin ?? null))
  },

  // The pages that call these show the failures themselves.
  list: () => api().profiles.list(),
  create: (name: string, copyFromId?: string) => api().profiles.create(name, copyFromId),
  remove: (id: string) => api().profiles.delete(id),
  importFromFile: () => api().profiles.importFromFile(),
  exportToFile: (id: string) => api().profiles.exportToFile(id),
}

/** Where others have saved since this window heard of it, the recipe is applied to what they have made of the profile. */
async function saveWith(recipe: Recipe, triesLeft = 3): Promise<boolean> {
  const { profile } = useSessionStore.getState()
  if (!profile) throw new Error('No active profile')
  const next = recipe(profile)
  if (next === profile) return true
  const saved = await api().profiles.save(withoutKnown(next, profile))
  // Meanwhile the computer may have switched to another profile, which is the one that counts now.
  const isStillActive = () => useSessionStore.getState().profile?.id === profile.id
  if (saved.ok) {
    const whole = withKnown(saved.value, next)
    if (whole && isStillActive()) takeIn(whole)
    return true
  }
  if (saved.error.code === 'CONFLICT' && triesLeft > 0) {
    await profileService.load()
    if (isStillActive()) return saveWith(recipe, triesLeft - 1)
  }
  notifyError(saved.error)
  return false
}

async function takeInOrNotice(answer: Parameters<typeof valueOrNotice<Profile>>[0]): Promise<boolean> {
  const answered = await valueOrNotice(answer)
  if (answered) takeIn(answered.value)
  return answered !== undefined
}

const takeIn = (profile: Profile) => useSessionStore.getState().setProfile(profile)
