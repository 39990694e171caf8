/*
 * Puts a tablet to sleep and wakes it: a mix is chosen on desk FOH, pagehide stores the place, and
 * openLastPlace restores it while the desks of each row answer in turn. The mix stays only if the
 * first desk to answer is FOH.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import { useConnectionStore } from '../state/connectionStore'
import { useSessionStore } from '../state/sessionStore'
import { useUiStore } from '../state/uiStore'
import { openLastPlace, rememberPlace } from './lastPlace'

const MIX = { kind: 'bus', strip: 'bus.3' } as const

const answers = (serial?: string) => {
  const identity = serial && ({ family: 'wing', name: '', model: '', serial, firmware: '', ip: '' } as const)
  useConnectionStore.getState().setConnection({ status: 'connecting', ...(identity && { identity }) })
}

test.each([
  ['is still on the faders of the same desk', ['FOH'], MIX],
  ['is never taken for one of another desk', ['MONS'], undefined],
  ['waits for its desk after a power cut', [undefined, 'FOH'], MIX],
  ['goes when another desk takes over after a power cut', [undefined, 'MONS'], undefined],
])('the mix that a tablet had before it slept %s', (_, desks, expected) => {
  const page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('document', page)
  // With this hash and the same user, openLastPlace doesn't touch history, which isn't stubbed.
  vi.stubGlobal('location', { hash: '#/mixer' })
  onTestFinished(() => void vi.unstubAllGlobals())
  useSessionStore.getState().setProfile(createDefaultProfile('tour', 'Tour', 0))
  rememberPlace()

  answers('FOH')
  useUiStore.getState().setSofTarget(MIX)
  page.dispatchEvent(new Event('pagehide'))
  // Cleared, so that MIX can't simply be left over at the end.
  useUiStore.getState().setSofTarget(undefined)

  const [first, ...later] = desks
  answers(first)
  openLastPlace()
  // Browsers end it again while it waits.
  page.dispatchEvent(new Event('pagehide'))
  // Where no desk answers yet, that pagehide has to keep FOH from the earlier place, or FOH's
  // return would drop the mix.
  openLastPlace()
  for (const serial of later) answers(serial)
  expect(useUiStore.getState().sofTarget).toEqual(expected)
})
