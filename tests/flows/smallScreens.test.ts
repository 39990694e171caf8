/*
 * Measures on a paired tablet whether the first strip's controls are big enough and uncovered, on
 * several screens and at six viewport sizes. One engineer signs in once; each screen is opened by
 * its hash and then resized in place, so the session lasts through the whole run. Misfits are
 * gathered as sentences and compared with an empty list at the end, so one run names them all. The
 * same session then checks that buttons keep their horizontal place when the strip set changes,
 * and that a snippet can be saved on a page of little height.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { userWith } from '../../src/main/remote/testing/tabletOffice'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { openTablet, openVenue, pair, signIn, tap } from '../venue'

declare const corvane: CorvaneApi

const SIZES = [
  [1180, 746],
  [820, 1106],
  [960, 520],
  [600, 880],
  [390, 664],
  [844, 340],
] as const

/** Of the first strip. */
const CONTROLS = {
  mixer: ['Open CH 1', 'CH 1 fader', 'CH 1 mute', 'CH 1 solo'],
  'mixer, sends on fader': ['Open CH 1', 'CH 1 send level', 'CH 1 send mute', 'CH 1 solo'],
  dca: ['Edit DCA 1 name and colour', 'DCA 1 fader', 'DCA 1 mute', 'DCA 1 solo'],
  master: ['Edit Main LR name and colour', 'Main LR fader', 'Main LR mute', 'Main LR solo'],
  'channel/ch.1': ['Back to mixer', 'CH 1 fader', 'CH 1 mute', 'CH 1 solo'],
}

const open = (page: Page, screen: string) =>
  page.evaluate((hash) => {
    location.hash = hash
  }, `#/${screen}`)

/** Why a control can't be used where it stands. */
const faults = (page: Page, names: readonly string[]) =>
  page.evaluate(
    (names) =>
      names.flatMap((name) => {
        const control = document.querySelector(`main [aria-label="${name}"]`)
        const box = control?.getBoundingClientRect()
        if (!control || !box) return `${name} isn't there`
        const { x, y, width, height } = box
        const isFader = control.getAttribute('role') === 'slider'
        // A fader needs 100 px of height to be pulled, a key 40 px to be hit; both need 40 px of
        // width.
        if (height < (isFader ? 100 : 40) || width < 40) return `${name} is ${width} × ${height}`
        // Two points are probed, 3 px inside the top and bottom edges at half the width. Outside
        // the viewport elementFromPoint gives null: a fader at y 600 and 100 high is probed at 603
        // and 697, and fails on a page 664 high. Children of the control count as the control.
        const spots = [y + 3, y + height - 3].map((at) => document.elementFromPoint(x + width / 2, at))
        return spots.every((spot) => spot && control.contains(spot)) ? [] : `${name} is covered or out of sight`
      }),
    names,
  )

test('a strip has its name, fader and keys in sight on every screen, and nothing moves away from under a finger', async () => {
  const venue = await openVenue(userWith('anna', { role: 'engineer' }))
  await venue.page.evaluate(async () => {
    const active = await corvane.profiles.getActive()
    if (!active.ok) return
    const button = { label: 'Own', action: { kind: 'mute', strip: 'ch.1' } } as const
    // Saved before the tablet opens, since the position check further down looks for a button
    // labelled "Own: mute".
    await corvane.profiles.save({ ...active.value, mixerButtons: Array(8).fill(button) })
  })
  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'ANNA')

  const found: string[] = []
  for (const [screen, names] of Object.entries(CONTROLS)) {
    // Only "mixer, sends on fader" splits in two; for the other keys the second part is undefined
    // and the mode stays untouched.
    const [route, isSof] = screen.split(', ')
    await open(tablet, `${route}`)
    if (isSof) {
      await tap(tablet, 'Sends on Fader')
      await tablet.getByRole('menuitem', { name: /^BUS 1/ }).tap()
    }
    for (const [width, height] of SIZES) {
      await tablet.setViewportSize({ width, height })
      await tablet.locator(`main [aria-label="${names[1]}"]`).waitFor()
      const look = () => faults(tablet, names)
      await expect
        .poll(look, { timeout: 3000 })
        .toEqual([])
        .catch(async () => {
          // After three seconds without a clean look, the screen is measured once more and its
          // faults are noted instead of thrown, so the remaining sizes still get their turn.
          found.push(...(await look()).map((fault) => `${screen} at ${width} × ${height}: ${fault}`))
        })
    }
  }
  expect(found).toEqual([])

  // Other strips, and other mixes: whatever is pressed blind stays where it was.
  await tablet.setViewportSize({ width: 1180, height: 746 })
  await open(tablet, 'mixer')
  const places = () =>
    tablet.evaluate(() =>
      ['Next bank', 'Own: mute', 'Mute group 8', 'Quick save'].map(
        (name) => document.querySelector(`main [aria-label^="${name}"]`)?.getBoundingClientRect().x,
      ),
    )
  const onSends = await places()
  // A missing button gives undefined, and two lists of undefined would pass as equal below.
  expect(onSends).not.toContain(undefined)
  for (const set of ['Inputs', 'DCA']) {
    await tap(tablet, set)
    expect(await places()).toEqual(onSends)
  }

  // An old tablet's keyboard takes half of the page.
  await tap(tablet, 'Quick save')
  const name = tablet.getByRole('textbox', { name: 'Snippet name' })
  await name.waitFor()
  await tablet.setViewportSize({ width: 1180, height: 400 })
  await name.fill('Encore')
  // Playwright taps only what it can bring into view and what isn't covered, so this fails if the
  // dialog doesn't fit into 400 px.
  await tablet.getByRole('button', { name: 'Save', exact: true }).tap()
  await tablet.getByText(/^Saved/).waitFor()
})
