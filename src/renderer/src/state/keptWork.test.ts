/*
 * Checks that work kept in the tab's storage comes back after a reload only for the user who wrote
 * it, and that a kept recall counts only while the scene for everybody is the same recall as
 * before. Stores are shared by the tests, while the storage is new for each.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import { EMPTY_CONSOLE_LIBRARY } from '../../../shared/domain/consoleLibrary'
import { keepRecalled } from './keepRecalled'
import { keptWork } from './keptWork'
import { useSceneStore } from './sceneStore'
import { useSessionStore } from './sessionStore'

// Vitest runs the returned function after each test, which takes the fake storage away again.
beforeEach(() => {
  const texts = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
  return () => vi.unstubAllGlobals()
})

test('what somebody was typing before a reload is offered to nobody else', () => {
  const profile = createDefaultProfile('tour', 'Tour', 0)
  const users = ['anna', 'ben'].flatMap((id) => profile.users.map((user) => ({ ...user, id })))
  const signIn = (activeUserId: string) => useSessionStore.getState().setProfile({ ...profile, users, activeUserId })

  const list = keptWork<string>('list')
  signIn('anna')
  list.write('Kick, Snare')
  signIn('ben')
  // Reading as somebody else hides the entry but doesn't delete it, so Anna finds hers again
  // below.
  expect(list.read()).toBeUndefined()
  signIn('anna')
  expect(list.read()).toBe('Kick, Snare')
})

test.each([
  ['is his last one', 1, 'as-it-was'],
  ['no longer counts when everybody’s scene was recalled again', 2, undefined],
])('after a reload a volunteer’s own recall %s', (_, recalledAt, expected) => {
  const startPage = () => {
    const page = new AbortController()
    onTestFinished(() => page.abort())
    keepRecalled(page.signal)
    return page
  }
  const { setLibrary, setLastRecalled } = useSceneStore.getState()
  const holds = (at: number) =>
    setLibrary({ ...EMPTY_CONSOLE_LIBRARY, localScene: { id: 'sermon', name: 'Sermon', at } })

  holds(1)
  const page = startPage()
  setLastRecalled('as-it-was')
  // The old page must stop listening before the store is reset: it would take the missing recall
  // for a reason to forget what it kept.
  page.abort()
  useSceneStore.setState(useSceneStore.getInitialState())
  // The library has to be there before the page starts, because the time of its scene is compared
  // just once, at the start. The recall was kept with time 1, so 1 restores it and 2 doesn't.
  holds(recalledAt)
  startPage()
  expect(useSceneStore.getState().lastRecalledId).toBe(expected)
})
