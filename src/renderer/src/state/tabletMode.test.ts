/*
 * Checks how the computer is named from the page, the welcome or the user agent, and that a notice
 * is handed out once.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { hostNoun, isTablet, saveNotice, setRemoteInfo, takeNotice } from './tabletMode'

// The welcome lives in the module, so unstubbing the globals alone would leave the next test a
// tablet.
afterEach(() => {
  setRemoteInfo()
  vi.unstubAllGlobals()
})

const served = (content?: string) =>
  vi.stubGlobal('document', { querySelector: () => (content ? { getAttribute: () => content } : null) })

test('the computer is called what it is, also before a tablet has connected', () => {
  served('PC')
  expect([isTablet(), hostNoun()]).toEqual([false, 'PC'])
  served()
  expect(hostNoun()).toBe('Mac')
  const welcome = { deviceId: 'd', deviceName: 'iPad', macName: 'Desk' }
  // The page names no computer now, so "PC" can only come from the welcome.
  setRemoteInfo({ ...welcome, host: 'PC' })
  expect([isTablet(), hostNoun()]).toEqual([true, 'PC'])

  setRemoteInfo()
  // The stubbed document is still needed: without one, `hostNoun` answers "Mac" before it reads
  // the user agent.
  vi.stubGlobal('corvane', {})
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Windows NT 10.0; Win64)' })
  expect(hostNoun()).toBe('PC')
})

test('the reason for a reload is told once, and a browser that keeps nothing is no failure', () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
    removeItem: (key: string) => kept.delete(key),
  })
  saveNotice('Tablets were turned off on the Mac')
  saveNotice('')
  expect([takeNotice(), takeNotice()]).toEqual(['Tablets were turned off on the Mac', undefined])

  vi.stubGlobal('sessionStorage', undefined)
  saveNotice('Lost')
  expect(takeNotice()).toBeUndefined()
})
