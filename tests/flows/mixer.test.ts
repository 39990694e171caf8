/*
 * Works the mixer page of the running app by mouse, touch and keyboard against an emulated
 * console, and compares what the page shows with what the console holds. One console, one app and
 * one page serve the whole run, so the tests depend on their order: bank size, tags, the
 * engineer's buttons and the active user carry over to later ones. To prove that a gesture did
 * nothing, a test usually works another control afterwards and waits for that change at the
 * console, since a wrong one would have arrived before it.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { UNSEEN_MS } from '../../src/shared/domain/switches'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { EMULATOR_SHOW } from '../../tools/wing-emulator/ShowLibrary'
import { SMALL_CONSOLE, startOnFreePorts } from '../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { A_LOOK_MS, middleOf } from '../hands'
import { openLiveApp } from '../live/openLiveApp.mjs'

/**
 * Tells the type checker about an object that exists in the page, not here, so it can be used only
 * inside functions handed to page.evaluate.
 */
declare const corvane: CorvaneApi

/** Two banks of eight faders, and two also of twelve among the outputs. */
const CONSOLE = { ...SMALL_CONSOLE, strips: { ...SMALL_CONSOLE.strips, ch: 8, aux: 2, mtx: 12 } }
const LEVEL = '/ch/1/fdr'
const soon = { timeout: 10_000 }

let desk: WingEmulator
let live: Awaited<ReturnType<typeof openLiveApp>>
let page: Page
let fader: Locator

beforeAll(async () => {
  desk = await startOnFreePorts({ topology: CONSOLE })
  live = await openLiveApp(desk)
  page = live.page
  fader = page.getByRole('slider', { name: 'CH 1 fader' })
})
// Brings back the input strips and no more: levels, mutes, bank size and the active profile stay
// as the test before has left them.
beforeEach(() => page.getByRole('button', { name: 'Inputs' }).click())
afterAll(async () => {
  await live?.close()
  await desk?.stop()
})

const slider = (name: string) => page.getByRole('slider', { name, exact: true })
const key = (name: string) => page.getByRole('button', { name, exact: true })
const shownDb = async () => Number(await fader.getAttribute('aria-valuenow'))
/**
 * Rounded to a tenth of a dB, so that the console's number can be compared for equality with the
 * one in aria-valuenow.
 */
const onDesk = (address: string) => Number(Number(desk.getValue(address)).toFixed(1))

/** Somebody moves the fader at the desk for as long as it takes. */
const followsDesk = (db: number) =>
  expect
    .poll(() => {
      // Repeated at each try, so that a change sent before the app listens does not fail the test.
      desk.surfaceSet(LEVEL, db)
      return shownDb()
    }, soon)
    .toBe(db)

async function takeHold() {
  const { x, y } = await middleOf(fader)
  await page.mouse.move(x, y)
  await page.mouse.down()
  // The distance counts from where the button went down, not from the last pull: pull(31) after
  // pull(30) is a move of one pixel.
  return { pull: (upPx: number) => page.mouse.move(x, y - upPx, { steps: 5 }) }
}

test('a fader and the desk follow each other, and a hand that rests goes on from where the desk has moved it', async () => {
  await followsDesk(-20)

  const hand = await takeHold()
  await hand.pull(30)
  const pulled = await shownDb()
  expect(pulled).toBeGreaterThan(-20)
  await expect.poll(() => onDesk(LEVEL), soon).toBe(pulled)

  desk.surfaceSet(LEVEL, -50)
  await expect.poll(shownDb, soon).toBe(-50)
  // One pixel further than before. The level has to go on from the desk's -50 by a small step;
  // counted from the old start at -20, it would jump far above -45.
  await hand.pull(31)
  const goneOn = await shownDb()
  expect(goneOn).toBeGreaterThan(-50)
  expect(goneOn).toBeLessThan(-45)
  await expect.poll(() => onDesk(LEVEL), soon).toBe(goneOn)

  // Sent before the button goes up: letting go must not write the hand's last level over it.
  desk.surfaceSet(LEVEL, -35)
  await page.mouse.up()
  await expect.poll(shownDb, soon).toBe(-35)
})

test('a held fader goes on from where a scene has put it, also where the finger was a moment ago', async () => {
  await followsDesk(-20)
  // Saves CH 1 with its fader at -20. If saving fails the id is empty, and the recall below then
  // has to report ok for the test to go on.
  const id = await page.evaluate(async () => {
    const saved = await corvane.scenes.save({ name: 'Cue', scope: { sections: ['mix'], strips: ['ch.1'] } })
    return saved.ok ? saved.value.id : ''
  })
  const hand = await takeHold()
  await hand.pull(30)
  expect(await shownDb()).toBeGreaterThan(-18)
  await sleep(400) // a hand that still moves keeps its fader
  expect(await page.evaluate((id) => corvane.scenes.recall({ id, confirmed: true }), id)).toMatchObject({ ok: true })
  await expect.poll(shownDb, soon).toBe(-20)
  // The pull of 30 px led from -20 to above -18. One more pixel from the recalled -20 has to stay
  // below -18, which shows that the earlier travel no longer counts.
  await hand.pull(31)
  expect(await shownDb()).toBeLessThan(-18)
  await page.mouse.up()
})

test('a fader stays where the desk has it while the link is down', async () => {
  await followsDesk(-30)
  desk.setPaused(true)
  // The hand waits until the page itself knows that the link is down; sooner, its pull would be an
  // ordinary change.
  await page.getByText(/Changes are disabled until the connection is restored/).waitFor()
  const hand = await takeHold()
  await hand.pull(60)
  await page.mouse.up()
  await page.getByText('No console connected').first().waitFor()
  // The 60 px have not moved the fader even on the screen. After the link is back, the console is
  // asked too, in case the pull was kept and sent late.
  expect(await shownDb()).toBe(-30)

  desk.setPaused(false)
  await expect.poll(shownDb, soon).toBe(-30)
  expect(onDesk(LEVEL)).toBe(-30)
})

test('a fader that is held while another console comes shows that one’s level, whatever the hand does', async () => {
  // The other serial number lets the app tell this console from the first, though both have the
  // same strips.
  const other = await startOnFreePorts({ topology: CONSOLE, serial: 'EMU-0002' })
  const connectTo = ({ port, nativePort }: WingEmulator) => readConsole(page, { host: '127.0.0.1', port, nativePort })
  try {
    other.surfaceSet(LEVEL, -12)
    const hand = await takeHold()
    await hand.pull(20)
    await connectTo(other)
    await expect.poll(shownDb, soon).toBe(-12)
    // The button has been down since the first console was there. Neither the page nor the new
    // console may take a level from this pull, so both stay at -12.
    await hand.pull(60)
    await expect.poll(shownDb, soon).toBe(-12)
    await page.mouse.up()
    expect(Number(other.getValue(LEVEL))).toBe(-12)
  } finally {
    // The page goes back to the shared console before the other one stops, also when the test has
    // failed, because the tests that follow read and set values on desk.
    await connectTo(desk)
    await other.stop()
  }
})

test('sends on fader moves and mutes the sends to one mix, and gives the faders back', async () => {
  await followsDesk(-30)
  await key('Sends on Fader').click()
  await page.getByRole('menuitem', { name: /^BUS 2/ }).click()

  await slider('CH 1 send level').press('0')
  await expect.poll(() => onDesk('/ch/1/send/2/lvl'), soon).toBe(0)
  const mute = key('CH 1 send mute')
  // The console stores whether a send is on, the button whether it is muted, so the two are
  // opposites. The send starts off: the first press gives 1 and an unpressed button, the second
  // gives 0 and a pressed one.
  for (const sent of [1, 0]) {
    await mute.click()
    await expect.poll(() => onDesk('/ch/1/send/2/on'), soon).toBe(sent)
    expect(await mute.getAttribute('aria-pressed')).toBe(String(sent === 0))
  }
  // The strip's own fader and mute, and its send to the other bus, must be as they were.
  expect([onDesk(LEVEL), onDesk('/ch/1/mute'), onDesk('/ch/1/send/1/lvl')]).toEqual([-30, 0, -144])

  await key('Inputs').click()
  expect(await shownDb()).toBe(-30)
  await key('CH 1 mute').click()
  await expect.poll(() => onDesk('/ch/1/mute'), soon).toBe(1)
  // With the faders given back, the mute button belongs to the channel again and leaves the send
  // alone.
  expect(onDesk('/ch/1/send/2/on')).toBe(0)
})

test('a send says that its strip is muted or on its alt source, and down only where it is taken after the fader', async () => {
  await key('Sends on Fader').click()
  await page.getByRole('menuitem', { name: /^BUS 2/ }).click()
  const why = (state: string) => page.getByRole('img', { name: `CH 1 muted by CH 1, which is ${state}` })
  desk.surfaceSet('/ch/1/mute', 1)
  await why('muted').waitFor()
  // The mute has to go before the next cause is set, so that the note can name the fader instead.
  desk.surfaceSet('/ch/1/mute', 0)
  desk.surfaceSet('/ch/1/fdr', -144)
  // A POST send is taken after the fader, so a fader at -144 leaves it with nothing. PRE is taken
  // before the fader, and the same level no longer matters.
  desk.surfaceSet('/ch/1/send/2/mode', 'POST')
  await why('down').waitFor()
  desk.surfaceSet('/ch/1/send/2/mode', 'PRE')
  await why('down').waitFor({ state: 'detached' })
  desk.surfaceSet('/bus/2/fdr', 0)
  // The alt source is given no input before the strip is switched to it, so the note must say that
  // it is off. Choosing LCL then removes that part, and the exact name tells the two notes apart.
  desk.surfaceSet('/ch/1/in/conn/altgrp', 'OFF')
  desk.surfaceSet('/ch/1/in/set/altsrc', 1)
  await page.getByRole('img', { name: 'CH 1 plays its alt source, which is off', exact: true }).waitFor()
  desk.surfaceSet('/ch/1/in/conn/altgrp', 'LCL')
  await page.getByRole('img', { name: 'CH 1 plays its alt source', exact: true }).waitFor()
})

test('a bus that already gets the mix says on its send there that both can howl', async () => {
  await key('Sends on Fader').click()
  await page.getByRole('menuitem', { name: /^BUS 2/ }).click()
  await page.keyboard.press(']')
  // BUS 2 now feeds BUS 1, while the page shows the sends into BUS 2. Raising BUS 1 there would
  // close the circle, which is what the note is about.
  desk.surfaceSet('/bus/2/send/1/on', 1)
  desk.surfaceSet('/bus/2/send/1/lvl', 0)
  await page.getByRole('img', { name: 'BUS 1 gets BUS 2: if each plays in the other, both can howl' }).waitFor()
  // Opened again, so that later tests do not start with BUS 2 playing in BUS 1.
  desk.surfaceSet('/bus/2/send/1/on', 0)
})

test('banks are turned by key, and each set of strips comes back to its own', async () => {
  const resize = async (size: number) => {
    await page.getByRole('combobox', { name: 'Bank size' }).click()
    await page.getByRole('option', { name: `${size} faders` }).click()
  }
  await resize(8)
  // Eight channels and two aux strips make ten, so banks of eight hold 8 and 2.
  await page.getByText('8 of 10 strips').waitFor()
  await page.keyboard.press(']')
  await page.getByText('2 of 10 strips').waitFor()
  expect(await page.getByRole('button', { name: /^Open / }).allTextContents()).toEqual(['AUX 1', 'AUX 2'])
  expect(await key('Next bank').isDisabled()).toBe(true)

  await key('Buses').click()
  // Back from a bus's own page the pull goes to that bus, not to the input in its place.
  await key('Open BUS 2').click()
  await page.getByRole('link', { name: 'Back to mixer' }).click()
  await slider('BUS 2 fader').waitFor()
  await page.waitForTimeout(A_LOOK_MS)
  // The inputs were left on their second bank, and must open there again although the buses were
  // shown in between.
  await key('Inputs').click()
  await slider('AUX 1 fader').waitFor()
  await page.keyboard.press('[')
  await fader.waitFor()

  // With banks of another size the others too keep what was first in them.
  await key('Main / Matrix').click()
  await page.keyboard.press(']')
  await slider('MTX 8 fader').waitFor()
  await key('Inputs').click()
  // The size is changed while the inputs are shown, so the main and matrix strips are not on the
  // screen when their banks are divided anew.
  await resize(12)
  await key('Main / Matrix').click()
  await slider('MTX 8 fader').waitFor()
  // Later tests count on banks of eight, where AUX 1 takes the place of CH 1 when the bank is
  // turned.
  await resize(8)
})

test('a bank’s button marks a strip that is down, but that the main gets by a bus', async () => {
  const mark = page.getByRole('group', { name: 'Fader bank' }).getByRole('img', { name: 'CH 8 plays in MAIN 1' })
  // The channel's fader is down, but its send to BUS 1 is taken before the fader, and that bus is
  // up. The signal still reaches MAIN 1 by this way round, until the bus is cut off from the main
  // below.
  desk.surfaceSet('/ch/8/fdr', -144)
  desk.surfaceSet('/ch/8/send/1/mode', 'PRE')
  desk.surfaceSet('/ch/8/send/1/lvl', 0)
  desk.surfaceSet('/ch/8/send/1/on', 1)
  desk.surfaceSet('/bus/1/fdr', 0)
  await mark.waitFor()
  desk.surfaceSet('/bus/1/main/1/on', 0)
  await mark.waitFor({ state: 'detached' })
})

test('banks of another size, chosen at another screen, leave the strip that somebody has scrolled to in its place', async () => {
  // Saves the size in the profile instead of using the page's own list, so the change reaches this
  // page from outside, as from another screen.
  const resize = (mixerBankSize: 0 | 8) =>
    page.evaluate(async (size) => {
      const active = await corvane.profiles.getActive()
      if (!active.ok) throw new Error(active.error.message)
      const preferences = { ...active.value.preferences, mixerBankSize: size }
      await corvane.profiles.save({ ...active.value, preferences })
    }, mixerBankSize)
  const leftPx = async () => Math.round((await key('Open MTX 8').boundingBox())?.x ?? -1)
  const usual = page.viewportSize() ?? { width: 1440, height: 900 }
  await key('Main / Matrix').click()
  // Narrow enough that the strips do not fit side by side and MTX 8 can be scrolled to.
  await page.setViewportSize({ width: 390, height: 800 })
  await resize(0)
  await slider('MTX 1 fader').waitFor()
  await key('Open MTX 8').evaluate((name) => name.scrollIntoView({ inline: 'start' }))
  const before = await leftPx()
  // MTX 1 tells when the new banks are there: it leaves with banks of eight, since MTX 8 is in
  // another one, and returns with size 0. Until then the place of MTX 8 would be measured on the
  // old layout.
  for (const size of [8, 0] as const) {
    await resize(size)
    await slider('MTX 1 fader').waitFor({ state: size ? 'detached' : 'attached' })
    expect(Math.abs((await leftPx()) - before)).toBeLessThan(10)
  }
  // Size and window go back to what the following tests expect.
  await resize(8)
  await page.setViewportSize(usual)
})

describe('with the next bank under the hand', () => {
  // The strip that stands in CH 1's place once the bank is turned. Whatever a gesture begun on CH
  // 1 does wrongly after that shows in one of these three values.
  const next = ['/aux/1/fdr', '/aux/1/pan', '/aux/1/mute']
  let before: unknown[]
  beforeEach(async () => {
    await fader.waitFor()
    before = next.map((address) => desk.getValue(address))
  })
  // Expects the test to end on the second bank, where AUX 2 is to be found. AUX 1 is compared with
  // its values from before the test, and the first bank is then brought back.
  afterEach(async () => {
    // What was done on this strip arrives after all that was done before.
    await slider('AUX 2 fader').press('0')
    await expect.poll(() => onDesk('/aux/2/fdr'), soon).toBe(0)
    // Down again, so that the 0 in the next run is a real change to wait for and not one left
    // over.
    await slider('AUX 2 fader').press('End')
    expect(next.map((address) => desk.getValue(address))).toEqual(before)
    await page.keyboard.press('[')
  })

  test('the wheel, a key held down and a press end with the strip that they began on', async () => {
    const pan = await middleOf(page.getByRole('slider', { name: 'Pan' }).first())
    await page.mouse.move(pan.x, pan.y)
    await page.mouse.wheel(0, -20)
    await page.keyboard.press(']')
    // The pointer has not moved, but AUX 1's pan is now under it. The wheel's turn began on CH 1
    // and may not go on here.
    await page.mouse.wheel(0, -20)
    await page.keyboard.press('[')

    await fader.focus()
    await page.keyboard.down('ArrowUp')
    // The bank is turned without the keyboard, on which ArrowUp goes on.
    await key('Next bank').dispatchEvent('click')
    // A second down without an up is what Playwright sends as a repeat, as from a key that is
    // held. It must not move the fader of the strip that has come in.
    await page.keyboard.down('ArrowUp')
    await page.keyboard.up('ArrowUp')
    await page.keyboard.press('[')

    // Nor do keys that are pressed once the next strips are there.
    for (const [control, press] of [
      [fader, 'ArrowUp'],
      [key('CH 1 mute'), 'Space'],
    ] as const) {
      await control.focus()
      await page.keyboard.press(']')
      await page.keyboard.press(press)
      await page.keyboard.press('[')
    }

    const name = await middleOf(key('Open CH 1'))
    await page.mouse.move(name.x, name.y)
    await page.mouse.down()
    // The button goes down on CH 1's name and comes up over AUX 1's. That must not open AUX 1's
    // page, where the clean-up would look in vain for the AUX 2 fader.
    await page.keyboard.press(']')
    await page.mouse.up()
  })

  test('one hand holds a fader while the other mutes and turns the bank', async () => {
    const screen = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      screen.send('Input.dispatchTouchEvent', { type, touchPoints })
    const held = { ...(await middleOf(fader)), id: 0 }
    const tap = async (control: Locator) => {
      const finger = { ...(await middleOf(control)), id: 1 }
      // A start lists the finger that already lies there as well as the new one, while the end
      // names just the finger that is lifted. So the held fader stays held through both taps.
      await touch('touchStart', held, finger)
      await touch('touchEnd', finger)
    }
    const isMuted = desk.getValue('/ch/2/mute')

    await touch('touchStart', held)
    await tap(key('CH 2 mute'))
    // Compared with the opposite of what was there, since earlier tests may have left CH 2 muted
    // or not.
    await expect.poll(() => desk.getValue('/ch/2/mute'), soon).toBe(1 - Number(isMuted))
    await tap(key('Next bank'))
    await slider('AUX 1 fader').waitFor()
    // The held fader's strip has gone and AUX 1 stands in its place. These 60 px must not move AUX
    // 1, which the clean-up checks.
    await touch('touchMove', { ...held, y: held.y - 60 })
    await touch('touchEnd')
  })
})

test('a finger that slips or trembles on MUTE mutes once, and one that swipes over it doesn’t', {
  retry: 3,
}, async () => {
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  const { x, y } = await middleOf(key('CH 2 mute'))
  const before = onDesk('/ch/2/mute')
  const turned = []
  // Distances in px from where the finger came down, one row for each touch: a swipe that leaves
  // 70 px away, two slips that end at 11 and 20, and a trembling to both sides that ends 1 px from
  // its start.
  const ways = [
    [20, 40, 70],
    [3, 7, 11],
    [6, 12, 20],
    [17, -16, 1],
  ]
  for (const [turn, way] of ways.entries()) {
    await touch('touchStart', { x, y })
    for (const px of way) {
      await touch('touchMove', { x: x + px, y: y + 4 })
      // No finger is faster than the screen; a busy page would see only where this one was last.
      await page.evaluate(() => new Promise(requestAnimationFrame))
      await page.waitForTimeout(50)
    }
    await touch('touchEnd')
    // It arrives after all that the finger did.
    await slider('CH 3 fader').press(turn % 2 ? 'End' : '0')
    // The marker fader goes to 0 on even turns and to the bottom on odd ones, so each turn has a
    // change of its own to wait for.
    await expect.poll(() => onDesk('/ch/3/fdr') === 0, soon).toBe(turn % 2 === 0)
    turned.push(onDesk('/ch/2/mute') !== before)
    // Sooner, the console's word of this press could pass for another hand's.
    await page.waitForTimeout(2 * UNSEEN_MS)
  }
  // Compared with the state before the first touch, not with the last turn. The swipe changes
  // nothing, which gives false; the other three press once each and flip the mute to true, false
  // and true. A double press would repeat the value before it.
  expect(turned).toEqual([false, true, false, true])

  // Two fingers that spread want to see the page larger.
  const other = await middleOf(key('CH 3 mute'))
  // From -10 to 10 each finger travels 20 px outwards, one from CH 2's mute and one from CH 3's.
  // Alone, a slip of that length would count as a press.
  const spread = (px: number) => [
    { x: x - px, y, id: 0 },
    { ...other, x: other.x + px, id: 1 },
  ]
  const muted = onDesk('/ch/2/mute')
  await touch('touchStart', ...spread(-10))
  await touch('touchMove', ...spread(10))
  await touch('touchEnd')
  await slider('CH 3 fader').press('0')
  await expect.poll(() => onDesk('/ch/3/fdr'), soon).toBe(0)
  expect(onDesk('/ch/2/mute')).toBe(muted)
})

test('the space bar doesn’t undo what the mouse has just muted', async () => {
  const mute = () => desk.getValue('/ch/1/mute')
  await key('CH 1 mute').click()
  await expect.poll(mute).toBe(1)
  // Both keys come right after the mouse click and must leave CH 1 muted. The click on CH 2 is the
  // later change, so once it has arrived, theirs would have too.
  for (const press of ['Space', 'Enter']) await page.keyboard.press(press)
  await key('CH 2 mute').click()
  await expect.poll(() => desk.getValue('/ch/2/mute')).toBe(1)
  expect(mute()).toBe(1)
  await key('CH 1 mute').focus()
  // Away with Tab and back again: reached by keyboard, the same button obeys the space bar.
  for (const press of ['Tab', 'Shift+Tab', 'Space']) await page.keyboard.press(press)
  await expect.poll(mute).toBe(0)
  desk.surfaceSet('/ch/2/mute', 0)
})

test('who points at the words above a MUTE to read them doesn’t press it', async () => {
  // The tag puts CH 2 into mute group 1. Muting the group brings up the words but leaves the
  // strip's own mute alone, and that is the value compared at the end.
  desk.surfaceSet('/ch/2/tags', '#M1')
  desk.surfaceSet('/mgrp/1/mute', 1)
  const words = await middleOf(page.getByRole('img', { name: 'CH 2 muted by mute group' }))
  const before = onDesk('/ch/2/mute')
  const screen = await page.context().newCDPSession(page)
  // A broad finger, centred 4 px below the middle of the words and 14 px in radius, so it reaches
  // from 10 px above that middle to 18 px below, towards the MUTE.
  const finger = { x: words.x, y: words.y + 4, radiusX: 14, radiusY: 14 }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger] })
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // It arrives after the click.
  await slider('CH 3 fader').press('End')
  await expect.poll(() => onDesk('/ch/3/fdr'), soon).toBe(-144)
  desk.surfaceSet('/mgrp/1/mute', 0)
  desk.surfaceSet('/ch/2/tags', '')
  expect(onDesk('/ch/2/mute')).toBe(before)
})

test('a finger that lay on the screen before there was a page presses nothing', async () => {
  const screen = await page.context().newCDPSession(page)
  // Measured while the page is there; after the removal there would be nothing to measure.
  const mute = await middleOf(key('CH 2 mute'))
  const before = onDesk('/ch/2/mute')
  const root = await page.evaluateHandle(() => document.querySelector('#root') as Element)
  await root.evaluate((element) => element.remove())
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [mute] })
  await root.evaluate((element) => {
    document.body.append(element)
    // Waits for a frame, so that the buttons are laid out again under the finger before it is
    // lifted.
    return new Promise(requestAnimationFrame)
  })
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // It arrives after the click.
  await slider('CH 3 fader').press('0')
  await expect.poll(() => onDesk('/ch/3/fdr') === 0, soon).toBe(true)
  expect(onDesk('/ch/2/mute')).toBe(before)
})

test('buttons of the engineer’s own do what they were set up for', async () => {
  await key('Add buttons').click()
  for (const _ of [1, 2]) await key('Add button').click()
  // The bars above the faders make room, and keep what is being set up.
  const size = await page.evaluate(() => ({ width: innerWidth, height: innerHeight }))
  for (const each of [{ width: 800, height: 900 }, size]) await page.setViewportSize(each)
  await page.getByRole('combobox', { name: 'Action' }).click()
  await page.getByRole('option', { name: 'Mute group' }).click()
  await page.getByRole('textbox', { name: 'Label (optional)' }).fill('Band off')
  // Puts the mute group's button, the second of the two, in front of the one for CH 1.
  await key('Move button left').click()
  await key('Save').click()

  const buttons = page.getByRole('group', { name: 'Mixer buttons' }).getByRole('button')
  // Kept for comparison: the word MUTED on the first button must not push its neighbour aside
  // while somebody aims at it.
  const besideIt = await buttons.nth(1).boundingBox()
  await page.waitForTimeout(A_LOOK_MS)
  await buttons.first().click()
  await expect.poll(() => onDesk('/mgrp/1/mute'), soon).toBe(1)
  expect(await buttons.evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')))).toEqual([
    'Band off: MUTED',
    expect.stringMatching(/^CH 1/),
    'Edit mixer buttons',
  ])
  expect(await buttons.nth(1).boundingBox()).toEqual(besideIt)
  await buttons.first().click()
  await expect.poll(() => onDesk('/mgrp/1/mute'), soon).toBe(0)

  await key('Edit mixer buttons').click()
  await key('Add button').click()
  const reverse = () =>
    page.evaluate(async () => {
      const active = await corvane.profiles.getActive()
      if (!active.ok) throw new Error(active.error.message)
      await corvane.profiles.save({ ...active.value, mixerButtons: active.value.mixerButtons.toReversed() })
    })
  await reverse()
  await page.locator('[aria-label="Mixer buttons"] button:first-of-type', { hasText: 'CH 1' }).waitFor()
  await key('Save').click()
  await page.getByText('The list of buttons was changed elsewhere').waitFor()
  // Two layers are open, the message and the form behind it. The edit is dropped, so the third
  // button is never saved and two remain.
  for (const _ of [1, 2]) await key('Cancel').last().click()

  // Who holds CH 1 meanwhile doesn't silence the band by letting go.
  await buttons.first().hover()
  await page.mouse.down()
  // The order was CH 1, Band off, and the pointer holds down the first. Now Band off slides under
  // it, and letting go must not press that one.
  await reverse()
  await page.locator('[aria-label="Mixer buttons"] button:first-of-type', { hasText: 'Band off' }).waitFor()
  await page.mouse.up()
  // Nor does the next press, which was on its way already.
  await buttons.first().click()
  await page.getByText('This page has just been changed').waitFor()
  await page.waitForTimeout(1000)
  // After a pause presses count again. CH 1 is second in the list by now, so its mute goes on
  // while the mute group stays at 0.
  await buttons.nth(1).click()
  await expect.poll(() => onDesk('/ch/1/mute'), soon).toBe(1)
  expect(onDesk('/mgrp/1/mute')).toBe(0)
  await buttons.nth(1).click()
})

test('a snippet is saved in two presses, and the next scene loaded after a question', async () => {
  await key('Quick save').click()
  await key('Save').click()
  await page.getByRole('form', { name: 'Quick save' }).waitFor({ state: 'detached' })
  // As on a tablet, while this page stays open.
  await page.evaluate(() => corvane.scenes.save({ name: 'Snippet 1', scope: { sections: ['mix'], strips: 'all' } }))
  // Measured before the list opens, since the clicks below go to a point on the screen and not to
  // a button.
  const mute = await middleOf(key('CH 1 mute'))
  await page.getByRole('button', { name: /^Recall scene/ }).click()
  // Two snippets now have the same name, so the entries have to differ in the rest: one gives the
  // time of its change with seconds, the other what it holds.
  await page.getByRole('menuitem', { name: /^Snippet 1 Changed .*:\d\d:\d\d/ }).waitFor()
  await page.getByRole('menuitem', { name: /^Snippet 1 Quick save: Mix · all strips · Changed/ }).waitFor()
  // A microphone whistles: the first press on its MUTE closes the list, and the next one mutes.
  await page.mouse.click(mute.x, mute.y)
  await page.waitForTimeout(350)
  await page.mouse.click(mute.x, mute.y)
  await expect.poll(() => onDesk('/ch/1/mute'), soon).toBe(1)
  await key('CH 1 mute').click()

  // The next song's whole mix must not be saved as another strip alone.
  const strips = page.getByRole('group', { name: 'Strips to save' })
  await key('Quick save').click()
  // Saves one strip alone. The next quick save offers the same again and says so, until another
  // strip's page has been opened.
  await strips.getByRole('button', { name: 'Only' }).click()
  await key('Save').click()
  await strips.waitFor({ state: 'detached' })
  await key('Quick save').click()
  await page.getByText(/^Only .+, as last time/).waitFor()
  await key('Cancel').click()
  // A visit to CH 2 is enough to end the offer: the form falls back to all strips, and tells that
  // it did.
  await key('Open CH 2').click()
  await page.getByRole('link', { name: 'Back to mixer' }).click()
  await key('Quick save').click()
  await strips.getByRole('button', { name: 'All strips', pressed: true }).waitFor()
  await page.getByText('All strips this time').waitFor()
  await key('Cancel').click()

  await key('GO next scene').click()
  await page.getByRole('dialog').getByText('Load "Soundcheck" (scene 1) on the console now?').waitFor()
  await key('GO next').click()
  await key('Recall scene (current: 1. Soundcheck)').waitFor()

  await page.evaluate(async () => {
    const active = await corvane.profiles.getActive()
    if (!active.ok) throw new Error(active.error.message)
    // From here on GO loads without asking, so the steps below can watch how quickly repeated
    // presses are counted.
    const preferences = { ...active.value.preferences, confirmSceneRecall: false }
    await corvane.profiles.save({ ...active.value, preferences })
  })
  // Right after a cue another GO is taken for the same one.
  await page.waitForTimeout(700)
  // Each press is held for 300 ms. Though there are two of them, the console must go from scene 1
  // to 2 and not on to 3.
  await key('GO next scene').dblclick({ delay: 300 })
  await page.getByRole('button', { name: /^Recall scene \(current: 2\./ }).waitFor()
  expect(desk.getValue('/$ctl/lib/$actidx')).toBe(2)
  // Off while the scene loads, it still has the keyboard for the next cue.
  await page.waitForTimeout(700)
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: /^Recall scene \(current: 3\./ }).waitFor()
  await page.waitForTimeout(700)
  await key('GO next scene').click()
  await page.getByRole('button', { name: /^Recall scene \(current: 4\./ }).waitFor()
  // Meant for the break's music.
  await page.waitForTimeout(700)
  await page.keyboard.press('Space')
  await page.getByText('the space bar presses only what the Tab key has reached').waitFor()
  // Enter moved on from 2 to 3 after a mouse press, but the space bar does not: the scene is still
  // 4, and the page says why.
  expect(desk.getValue('/$ctl/lib/$actidx')).toBe(4)

  // Its next scene is the first one again.
  desk.setShow(EMULATOR_SHOW)
  await key('Recall scene (current: No scene)').waitFor()
  // The question comes although it was switched off above, now that GO would begin the show at its
  // first scene.
  await key('GO next scene').click()
  await page.getByRole('dialog').getByText('Load "Soundcheck" (scene 1) on the console now?').waitFor()
  await key('Cancel').click()
})

test('a spilled DCA puts its members on the faders', async () => {
  desk.surfaceSet('/ch/3/tags', '#D1')
  // The tag counts in small letters too, and after another one in the list.
  desk.surfaceSet('/bus/2/tags', 'x,#d1')
  await key('DCA').click()
  await page.getByRole('button', { name: /^Spill / }).click()
  await page.getByRole('status').getByText('2 assigned strips').waitFor()
  const shown = () => page.getByRole('button', { name: /^Open / }).allTextContents()
  expect(await shown()).toEqual(['CH 3', 'BUS 2'])

  // A cue brings another member in the middle of a fade, and the next press is on its way already.
  desk.surfaceSet('/bus/2/fdr', 0)
  await page.locator('[aria-label="BUS 2 fader"][aria-valuenow="0"]').waitFor()
  const { x, y } = await middleOf(slider('BUS 2 fader'))
  // Where BUS 2's mute is before the new member comes. The click further down goes to this point,
  // whatever strip is there by then.
  const mute = await middleOf(key('BUS 2 mute'))
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + 20, { steps: 3 })
  desk.surfaceSet('/ch/4/tags', '#D1')
  await page.getByRole('status').getByText('3 assigned strips').waitFor()
  // The count already says three, but the strips keep their places while a fader is held. The pull
  // therefore ends at the bottom of BUS 2 and not on another strip.
  await page.mouse.move(x, y + 400, { steps: 10 })
  await expect.poll(() => onDesk('/bus/2/fdr')).toBe(-144)
  await page.mouse.up()
  await expect.poll(shown).toEqual(['CH 3', 'CH 4', 'BUS 2'])
  // CH 4 has come in before BUS 2, so this press would hit another strip than the one aimed at. It
  // is refused, and all three mutes but the one set by keyboard stay at 0.
  await page.mouse.click(mute.x, mute.y)
  await page.getByText('The strips have just changed places: press again.').waitFor()
  await key('CH 3 mute').focus()
  for (const press of ['Tab', 'Shift+Tab', 'Space']) await page.keyboard.press(press)
  const mutes = () => ['/ch/3/mute', '/ch/4/mute', '/bus/2/mute'].map((address) => desk.getValue(address))
  await expect.poll(mutes).toEqual([1, 0, 0])
  await key('CH 3 mute').click()
  desk.surfaceSet('/ch/4/tags', '')

  await key('Exit spill').click()
  await page.getByRole('button', { name: /^Spill / }).waitFor()
})

test('a DCA says that mute groups silence all of its strips', async () => {
  // Each of the two members is in another mute group, so one group alone silences only half of the
  // DCA.
  desk.surfaceSet('/ch/3/tags', '#D1,#M1')
  desk.surfaceSet('/bus/2/tags', '#D1,#M2')
  await key('DCA').click()
  const note = page.getByRole('img', { name: 'DCA 1 muted by mute group' })
  desk.surfaceSet('/mgrp/1/mute', 1)
  // Waits until the page knows of the first group's mute; without this, the missing note would
  // prove nothing.
  await page.getByRole('button', { name: 'Mute group 1', pressed: true }).waitFor()
  expect(await note.count()).toBe(0)
  desk.surfaceSet('/mgrp/2/mute', 1)
  await note.waitFor()
  // Group 2 stays muted at the end; the next test lifts it in its last step.
  desk.surfaceSet('/mgrp/1/mute', 0)
  await note.waitFor({ state: 'detached' })
})

test('a DCA that is down or muted says which of its strips are heard all the same', async () => {
  const set = (values: Record<string, number | string>) =>
    Object.entries(values).forEach(([address, value]) => void desk.surfaceSet(address, value))
  const heard = (names: string) => page.getByRole('img', { name: `DCA 1 doesn’t silence ${names}`, exact: true })
  set({ '/dca/1/fdr': -144, '/ch/3/tags': '#D1', '/ch/4/tags': '#D1' })
  set({ '/ch/3/send/1/mode': 'PRE', '/ch/3/send/1/lvl': 0, '/ch/3/send/1/on': 1 })
  // CH 3 is taken before its fader into BUS 1, and BUS 1 plays in the main. A DCA that is down
  // acts on the fader, so CH 3 is still heard by this way.
  set({ '/bus/1/fdr': 0, '/bus/1/main/1/on': 1 })
  await key('DCA').click()
  await heard('CH 3').getByText('CH 3 HEARD').waitFor()

  // The microphone of channel 4 also plays on channel 5.
  for (const channel of [4, 5]) set({ [`/ch/${channel}/in/conn/grp`]: 'A', [`/ch/${channel}/in/conn/in`]: 4 })
  // Channel 5 is up and not in the DCA, so the input it shares with channel 4 is heard there even
  // while channel 4 is down.
  set({ '/ch/5/fdr': 0 })
  await heard('CH 3, CH 4').getByText('2 HEARD').waitFor()
  // A mute also stops the sends taken before the fader, so CH 3 leaves the note. CH 4 remains,
  // because its microphone still plays on channel 5.
  set({ '/dca/1/mute': 1 })
  await heard('CH 4').waitFor()

  // From there it goes to a wedge alone.
  set({ '/ch/5/send/2/on': 1, '/ch/5/send/2/lvl': 0, '/ch/5/main/1/on': 0, '/bus/2/main/1/on': 0, '/mgrp/2/mute': 0 })
  // Channel 5 now feeds BUS 2 alone, and that bus does not play in the main, so the microphone no
  // longer counts as heard.
  await heard('CH 4').waitFor({ state: 'detached' })
  set({ '/dca/1/mute': 0 })
})

test('a musician moves the sends to his own mix, and nothing else', async () => {
  await page.evaluate(async () => {
    const active = await corvane.profiles.getActive()
    if (!active.ok) throw new Error(active.error.message)
    // No strip is his to move, and BUS 1 is the one mix whose sends he may set. Seeing channels
    // and buses does not include changing them.
    const scope = { strips: [], sendTargets: ['bus.1' as const], visibleKinds: ['ch' as const, 'bus' as const] }
    const policy = { role: 'musician' as const, grant: [], deny: [], scope }
    const users = [...active.value.users, { id: 'kim', name: 'Kim', policy }]
    await corvane.profiles.save({ ...active.value, users })
    // The user is saved before the switch, which needs him in the profile. Nothing switches back,
    // so a test added after this one would run with his rights.
    await corvane.profiles.switchUser('kim')
  })
  await slider('CH 2 send level').waitFor()
  await key('Sends on Fader').click()
  await page.getByRole('menuitem', { name: 'Exit Sends on Fader' }).click()
  await page.locator('[aria-label="CH 2 fader"][aria-disabled=true]').waitFor()
  expect(await key('CH 2 mute').isDisabled()).toBe(true)
  // The button was made in the test of the engineer's own buttons; without that test there is
  // nothing to find here.
  expect(await key('Band off: mute').isDisabled()).toBe(true)
  expect(await page.getByRole('button', { name: /^(Open AUX|Recall scene)/ }).count()).toBe(0)

  await key('Sends on Fader').click()
  // The list of mixes is cut to the one he may set, so BUS 2 and the way out are not in it.
  expect(await page.getByRole('menuitem').allTextContents()).toEqual([expect.stringMatching(/^BUS 1/)])
  await page.getByRole('menuitem').click()
  await slider('CH 2 send level').press('0')
  await expect.poll(() => onDesk('/ch/2/send/1/lvl'), soon).toBe(0)
})
