import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { userWith } from '../../src/main/remote/testing/tabletOffice'
import { middleOf } from '../hands'
import { openTablet, openVenue, pair, signIn } from '../venue'

interface Movement {
  /** In px. */
  x?: number
  y?: number
  /** Before it moves. */
  restMs?: number
}

const UP = { y: -70 }
const ASIDE = { x: 70, y: -12 }
const UP_AFTER_A_REST = { y: -70, restMs: 200 }

// The page, the control, what a finger does on it, and whether its value follows.
const MOVEMENTS: [hash: string, control: string, movement: Movement, follows: boolean][] = [
  // Strips scroll sideways only: what goes up is meant for the fader, at once.
  ['mixer', 'CH 1 fader', ASIDE, false],
  ['mixer', 'CH 1 fader', UP, true],
  ['channel/ch.1?section=preamp', 'Gain', UP, false],
  // A thumb that scrolls on rests a moment first.
  ['channel/ch.1?section=preamp', 'Gain', UP_AFTER_A_REST, false],
  ['channel/ch.1?section=preamp', 'Gain', { y: -70, restMs: 300 }, true],
  ['channel/ch.1?section=sends', 'CH 1 send to BUS 1 level', UP, false],
  ['channel/ch.1?section=sends', 'CH 1 send to BUS 1 level', { x: 70, y: 12 }, true],
  ['channel/ch.1?section=sends', 'Pan', UP, false],
  ['channel/ch.1?section=sends', 'Pan', ASIDE, true],
  ['channel/ch.1?section=eq', 'Band 2:', UP, false],
  ['channel/ch.1?section=eq', 'Band 2:', UP_AFTER_A_REST, true],
  ['channel/ch.1?section=eq', 'Band 2:', ASIDE, true],
  ['channel/ch.1?section=dyn', 'Compressor ratio on the curve', UP, false],
  ['channel/ch.1?section=dyn', 'Compressor ratio on the curve', UP_AFTER_A_REST, true],
  // Its point lies on a line of 45°.
  ['channel/ch.1?section=dyn', 'Compressor threshold on the curve', { x: 50, y: -70 }, true],
  ['channel/ch.1?section=dyn', 'Compressor threshold on the curve', UP, false],
  ['fx', '1k Hz band handle', UP, false],
  ['fx', '1k Hz band handle', UP_AFTER_A_REST, true],
  ['fx', '1k Hz band', UP, false],
  // Who looks for the next strips puts none of these into a DCA that is down.
  ['groups', '1 in DCA 1', UP, false],
  ['groups', '1 in DCA 1', UP_AFTER_A_REST, true],
]

test('a finger that swipes over a control changes nothing, and one that pulls it does', async () => {
  const venue = await openVenue(userWith('anna', { role: 'engineer' }))
  venue.desk.surfaceSet('/fx/1/mdl', 'GEQ')
  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'ANNA')
  // Low, so that pages scroll.
  await tablet.setViewportSize({ width: 960, height: 520 })

  const found = []
  for (const [hash, name, movement] of MOVEMENTS) {
    await tablet.evaluate((to) => {
      location.hash = `/${to}`
    }, hash)
    const control = tablet.locator(`[aria-label^="${name}"]`).first()
    await control.scrollIntoViewIfNeeded()
    const value = () =>
      control.evaluate(({ tagName, ariaPressed, ariaValueText, ariaLabel }) =>
        tagName === 'BUTTON' ? ariaPressed : (ariaValueText ?? ariaLabel),
      )
    const before = await value()
    await move(tablet, await middleOf(control), movement)
    found.push([hash, name, movement, (await value()) !== before])
  }
  expect(found).toEqual(MOVEMENTS)

  // Who swipes to see whether there is more can't know that all of the page is in sight.
  await tablet.setViewportSize({ width: 820, height: 1106 })
  await tablet.evaluate(() => {
    location.hash = '/channel/ch.1?section=preamp'
  })
  const gain = tablet.getByRole('slider', { name: 'Gain', exact: true })
  const before = await gain.getAttribute('aria-valuetext')
  await move(tablet, await middleOf(gain), UP)
  expect(await gain.getAttribute('aria-valuetext')).toBe(before)

  await tablet.evaluate(() => {
    location.hash = '/monitor'
  })
  await move(tablet, await middleOf(tablet.getByRole('button', { name: 'Talkback B on' })), UP)
  await tablet.getByRole('button', { name: 'Talkback B on', pressed: false }).waitFor()

  // A tablet that is turned takes its controls out of the hand.
  const talk = tablet.getByRole('button', { name: 'Talkback A on' })
  const screen = await tablet.context().newCDPSession(tablet)
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [await middleOf(talk)] })
  await expect.poll(() => venue.desk.getValue('/cfg/talk/A/$on')).toBe(1)
  await tablet.setViewportSize({ width: 1106, height: 820 })
  await expect.poll(() => venue.desk.getValue('/cfg/talk/A/$on')).toBe(0)

  // Nor is it a tap, which would leave the microphone open, when the tablet takes the finger away.
  const auto = await middleOf(tablet.getByRole('button', { name: 'Talkback B on' }))
  await screen.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [auto] })
  await expect.poll(() => venue.desk.getValue('/cfg/talk/B/$on')).toBe(1)
  await screen.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })
  await expect.poll(() => venue.desk.getValue('/cfg/talk/B/$on')).toBe(0)
})

/** With times of its own, so that a busy computer makes no slow hand. */
async function move(page: Page, from: { x: number; y: number }, { x = 0, y = 0, restMs = 0 }: Movement) {
  const screen = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ms: number, part?: number) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: part === undefined ? [] : [{ x: from.x + x * part, y: from.y + y * part }],
      timestamp: start + ms / 1000,
    })
  await touch('touchStart', 0, 0)
  for (let step = 1; step <= 7; step++) await touch('touchMove', restMs + 16 * step, step / 7)
  // Long after the last move: a page that rolls on takes the next touch for itself.
  await touch('touchEnd', restMs + 400)
}
