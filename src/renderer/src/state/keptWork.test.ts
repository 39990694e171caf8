import { expect, onTestFinished, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import { keptWork } from './keptWork'
import { useSessionStore } from './sessionStore'

test('what somebody was typing before a reload is offered to nobody else', () => {
  const texts = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const profile = createDefaultProfile('tour', 'Tour', 0)
  const users = ['anna', 'ben'].flatMap((id) => profile.users.map((user) => ({ ...user, id })))
  const signIn = (activeUserId: string) => useSessionStore.getState().setProfile({ ...profile, users, activeUserId })

  const list = keptWork<string>('list')
  signIn('anna')
  list.write('Kick, Snare')
  signIn('ben')
  expect(list.read()).toBeUndefined()
  signIn('anna')
  expect(list.read()).toBe('Kick, Snare')
})
