/*
 * Runs the desktop app against an emulated console and checks that what is done on its pages
 * arrives at the desk, and the other way round. One emulator, one app and one page serve all
 * tests, which run in order and build on what earlier ones leave behind. `desk.surfaceSet` plays
 * somebody working at the console itself, while `hold` waits until the console has the expected
 * values. Much of it is about questions: what they warn of, and that an answer no longer counts
 * once the facts have changed.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ParamChange } from '../../src/shared/domain/params'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'
import { SMALL_CONSOLE, startOnFreePorts } from '../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { middleOf } from '../hands'

/**
 * Exists only inside the page. The declaration gives types to the functions handed to
 * `page.evaluate`, which run there.
 */
declare const corvane: CorvaneApi

let desk: WingEmulator
let app: Awaited<ReturnType<typeof launchApp>>
let page: Page
beforeAll(async () => {
  // The desk has to be up first, because `readConsole` connects the app to the port it got.
  desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  app = await launchApp()
  page = await app.window()
  page.setDefaultTimeout(20_000)
  await readConsole(page, { host: '127.0.0.1', port: desk.port })
})
afterAll(async () => {
  // The calls are optional because a failed start can leave either one unset; cleaning up would
  // otherwise throw as well. The app goes before the desk it is connected to.
  await app?.kill()
  await desk?.stop()
})

const open = (screen: string) => page.getByRole('link', { name: screen, exact: true }).click()
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
/**
 * Looks inside the dialog only, so that a button of the same name on the page behind it isn't
 * pressed.
 */
const agree = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
const choose = async (list: string, option: string) => {
  await page.getByRole('combobox', { name: list, exact: true }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}
/**
 * Reads all addresses anew on each try until the matcher agrees, as a change takes time to reach
 * the desk. The expected list follows the order of the addresses, and the result has to be
 * awaited.
 */
const hold = (...addresses: string[]) => expect.poll(() => addresses.map((address) => desk.getValue(address)))

test('a drag across the grid puts strips into a group, and its DCA spills them', async () => {
  await open('Groups')
  const cell = (strip: string) => page.getByRole('button', { name: `${strip} in DCA 1`, exact: true })
  const [from, to] = [await middleOf(cell('1')), await middleOf(cell('3'))]
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y) // a quick hand: no event lands on the second
  // The strip skipped by the mouse is filled in from the line between both points. It already
  // looks pressed, yet the desk gets nothing until the button is released.
  expect(await cell('2').getAttribute('aria-pressed')).toBe('true')
  expect(desk.getValue('/ch/2/tags')).toBe('')
  await page.mouse.up()
  await hold('/ch/1/tags', '/ch/2/tags', '/ch/3/tags', '/ch/4/tags').toEqual(['#D1', '#D1', '#D1', ''])
  // A plain click takes a strip out again, which leaves two of the three for the spill.
  await cell('2').click()
  await hold('/ch/2/tags').toEqual([''])

  await open('DCA')
  await press('Spill DCA 1: 2 assigned strips')
  await page.getByRole('slider', { name: 'CH 3 fader' }).waitFor()
  // `count` doesn't wait, so it is only asked once the slider of CH 3 shows that the spill is
  // there.
  expect(await page.getByRole('slider', { name: 'CH 2 fader' }).count()).toBe(0)
  await open('DCA')
  await press('DCA 1 mute')
  await hold('/dca/1/mute').toEqual([1])

  await press('Edit DCA 1 name and colour')
  await page.getByRole('textbox', { name: 'DCA 1 name' }).fill('Drums')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await hold('/dca/1/name').toEqual(['Drums'])

  await press('Edit DCA 1 name and colour')
  await page.getByRole('textbox', { name: 'DCA 1 name' }).fill('Perc')
  // The desk renames the DCA while “Perc” is typed but not yet confirmed. The newer name wins, and
  // the user is told that his own was dropped.
  desk.surfaceSet('/dca/1/name', 'Kit')
  await page.getByText('now Kit').waitFor()
  await agree('Done')
  await page.getByText('“Perc” was not taken').waitFor()
})

test('in the smallest window no key below a fader is out of reach', async () => {
  await page.setViewportSize({ width: 1024, height: 640 })
  for (const [screen, key] of [
    ['DCA', 'DCA 1 solo'],
    ['Master', 'Main LR solo'],
  ] as const) {
    await open(screen)
    const box = await page.getByRole('button', { name: key }).boundingBox()
    // A key that isn't visible has no box; null then fails the comparison too. The second argument
    // names the key in the failure.
    expect(box && box.y + box.height, key).toBeLessThan(640)
  }
  // The page is shared, so later tests need the large window back.
  await page.setViewportSize({ width: 1512, height: 920 })
})

test('a run of inputs is patched in one go, and all channels switch to their alt sources after a question', async () => {
  desk.surfaceSet('/ch/4/in/conn/grp', 'A')
  // CH 4 now plays input 6 of the group, which the run of two from 5 will also use: hence the
  // warning about a shared source.
  desk.surfaceSet('/ch/4/in/conn/in', 6)
  await open('Routing')
  await press('Block patch…')
  await choose('Source group', 'AES50 A')
  await choose('Starting at', 'AES50 A 5')
  const howMany = page.getByRole('textbox', { name: 'How many' })
  await howMany.fill('')
  // Typed key by key after being emptied, so the dialog has to cope with a field that is blank for
  // a moment.
  await howMany.pressSequentially('2')
  await page.getByText('CH 1 ← AES50 A 5  …  CH 2 ← AES50 A 6  (2 points)').waitFor()
  await page.getByText('These sources also feed CH 4.').waitFor()
  const altGroup = desk.getValue('/ch/4/in/conn/altgrp') ?? ''
  // Gives CH 4 an oscillator as its alt source and opens its fader, which the question about
  // switching to alt must point out. The old group is kept to be put back.
  desk.surfaceSet('/ch/4/in/conn/altgrp', 'OSC')
  desk.surfaceSet('/ch/4/fdr', 0)
  await howMany.fill('16')
  // Sixteen are asked for but five fit: CH 1 to CH 4 and then AUX 1, on inputs 5 to 9. CH 4 is the
  // fourth and so gets 8.
  await page.getByText('CH 1 ← AES50 A 5  …  AUX 1 ← AES50 A 9  (5 points)').waitFor()
  await agree('Patch 5')
  await hold('/ch/4/in/conn/grp', '/ch/4/in/conn/in').toEqual(['A', 8])

  const alt = page.getByRole('switch', { name: 'All channels on alt source' })
  await alt.click()
  await page.getByText('Open now, with an oscillator there: CH 4. It is heard at once.').waitFor()
  await agree('Cancel')
  // Cancelling must leave the switch where it was.
  expect(await alt.isChecked()).toBe(false)
  desk.surfaceSet('/ch/4/in/conn/altgrp', altGroup)
  await alt.click()
  await agree('Switch to alt')
  // Stays on alt from here on. The mark on CH 2 at the end of this test and the “Back to main”
  // question in a later one both need it.
  await hold('/io/altsw').toEqual([1])
  await press('Show alt sources')
  await press('Block patch alt…')
  // With alt live, patching alt sources is no longer silent preparation: CH 4 is open and would
  // play the new source at once.
  await page.getByText('Open now: CH 4. The new source is heard at once.').waitFor()
  await agree('Cancel')
  // CH 3 is now on alt by itself, so switching all channels back wouldn't bring it along.
  desk.surfaceSet('/ch/3/in/set/altsrc', 1)
  await alt.click()
  await page.getByText('Staying on alt by their own switch: CH 3.').waitFor()
  await agree('Cancel')

  await page.getByRole('tab', { name: 'Outputs' }).click()
  await press('Block patch…')
  await choose('Source group', 'Bus')
  await page.getByText('Takes MAIN 1 off Local 1, 2').waitFor()
  await agree('Cancel')
  await open('Mixer')
  await press('Inputs')
  await page.getByRole('img', { name: 'CH 2 plays its alt source' }).waitFor()
})

test('an oscillator goes to a bus through a spare aux, which gets back what it was', async () => {
  // A level that differs from the 0 used for the tone, so that its return after Stop can be told
  // apart.
  desk.surfaceSet('/aux/1/fdr', -12)
  await open('Oscillator')
  await page.getByRole('checkbox', { name: /^BUS 2/ }).click()
  await press('Send OSC 1 to selected')
  await agree('Send')
  // The send has worked, but the bus fader is down; the page says why nothing is heard.
  await page.getByText('OSC 1 is on AUX 1 → BUS 2, but muted by BUS 2, which is down.').waitFor()
  desk.surfaceSet('/bus/2/fdr', 0)
  await page.getByText('OSC 1 is live on AUX 1 → BUS 2. Also heard in MAIN 1, through BUS 2.').waitFor()
  // The aux is opened and sent to BUS 2, while its direct way to MAIN 1 is cut. The tone reaches
  // the main only through the bus.
  await hold('/aux/1/fdr', '/aux/1/in/conn/altgrp', '/aux/1/send/2/on', '/aux/1/main/1/on').toEqual([0, 'OSC', 1, 0])
  await press('Stop')
  await hold('/aux/1/fdr', '/aux/1/in/set/altsrc', '/aux/1/main/1/on').toEqual([-12, 0, 1])
  // One that somebody else has sent to a loudspeaker, past every strip.
  const mark = page.getByRole('navigation').getByRole('img', { name: 'on', exact: true })
  // The mark of the stopped tone has to go first, or the wait for the next one would be met by the
  // old.
  await mark.waitFor({ state: 'detached' })
  const feed = desk.getValue('/io/out/LCL/1/grp') ?? ''
  desk.surfaceSet('/io/out/LCL/1/grp', 'OSC')
  await page.getByText('An oscillator plays straight on Local 1.').waitFor()
  await mark.waitFor()
  // Taken for the output's own feed, the tone would be what Stop puts back.
  await press('Add')
  await press('Send OSC 1 to outputs')
  await page.getByText('Local 1 already plays a tone that was started elsewhere').waitFor()
  desk.surfaceSet('/io/out/LCL/1/grp', feed)
  await mark.waitFor({ state: 'detached' })
})

/**
 * Each entry opens a question with `ask`, then lets `meanwhile` change what the question was based
 * on. `yes` is the button that agrees to it, and `untouched` the address that the late answer must
 * not alter. The keys complete the test names, and the entries run in the order written.
 */
const LATE: Record<string, { ask: () => Promise<void>; meanwhile: ParamChange; yes: string; untouched: string }> = {
  'a tone straight to an amp that has become loud': {
    async ask() {
      await open('Oscillator')
      await press('Add')
      await press('Send OSC 1 to outputs')
    },
    meanwhile: { key: 'in.OSC.1/osc.level', value: 0 },
    yes: 'Send',
    untouched: '/io/out/LCL/1/grp',
  },
  // Not first: just after the Stop above, the page still takes that one's MUTE for the latest.
  'a tone through a spare aux that has become a lectern': {
    async ask() {
      // Muted beforehand, so the unmute that comes while the question is open really changes
      // something.
      desk.surfaceSet('/aux/1/mute', 1)
      await open('Oscillator')
      await page.getByRole('checkbox', { name: /^BUS 2/ }).check()
      await press('Send OSC 1 to selected')
    },
    meanwhile: { key: 'aux.1/mute', value: false },
    yes: 'Send',
    untouched: '/aux/1/in/set/altsrc',
  },
  'the live inputs, of which another is open': {
    async ask() {
      await open('Routing')
      await page.getByRole('switch', { name: 'All channels on alt source' }).click()
    },
    meanwhile: { key: 'ch.2/fader', value: 0 },
    yes: 'Back to main',
    untouched: '/io/altsw',
  },
  'a solo in place that would leave somebody else alone': {
    async ask() {
      // One solo at the time of asking; the second, on CH 2, arrives only afterwards.
      desk.surfaceSet('/ch/1/$solo', 1)
      await open('Monitor')
      await page.getByText('1 strip soloed').waitFor()
      await choose('Mode', 'Solo in place')
    },
    meanwhile: { key: 'ch.2/solo', value: true },
    yes: 'Solo in place',
    untouched: '/cfg/solo/mode',
  },
}

test.each(Object.entries(LATE))('a yes comes too late for %s', async (_, { ask, meanwhile, yes, untouched }) => {
  const before = desk.getValue(untouched)
  await ask()
  await page.getByRole('dialog').waitFor()
  // Enters the change in the app as one the console has confirmed, while the dialog is still open.
  await page.evaluate((change) => corvane.params.setConfirmed([change]), meanwhile)
  await agree(yes)
  const refusal = page.getByRole('alert').filter({ hasText: 'The console has changed since you were asked' })
  // Closes the notice, so the next entry can't mistake it for its own.
  await refusal.getByRole('button').click()
  expect(desk.getValue(untouched)).toBe(before)
})

test('solo is cleared, talkback opened and the analyser moved from the pages for them', async () => {
  desk.surfaceSet('/ch/2/$solo', 1)
  await open('Monitor')
  // Takes any single digit, since the solo of CH 1 from the test before may still be on.
  await page.getByText(/^\d strips? soloed/).waitFor()
  await page.getByRole('region', { name: 'Solo' }).getByRole('button', { name: 'Clear solo' }).click()
  await page.getByText('Nothing soloed').waitFor()
  const talkA = page.getByRole('region', { name: 'Talkback A' })
  await talkA.getByText('nobody hears it yet').waitFor()
  await press('Talkback A to BUS 2')
  await talkA.getByText('Talk to:', { exact: true }).waitFor()
  // Its fader opens the way to the audience, too.
  desk.surfaceSet('/bus/2/fdr', 0)
  await talkA.getByText('also heard in MAIN 1, through BUS 2').waitFor()
  await talkA.getByText('Push to talk').waitFor()
  // Pressed and held instead of clicked, because push to talk is open only as long as the button
  // is down. The values are checked in between.
  await talkA.getByRole('button', { name: 'Talkback A on' }).hover()
  await page.mouse.down()
  await hold('/ch/2/$solo', '/cfg/talk/A/B2', '/cfg/talk/A/$on').toEqual([0, 1, 1])
  await page.mouse.up()
  await hold('/cfg/talk/A/$on').toEqual([0])
  // On "Auto" a tap opens it until the next one, which the menu tells on every page; a hand that holds it closes it.
  const talkB = page.getByRole('button', { name: 'Talkback B on' })
  await talkB.hover()
  await page.mouse.down()
  await hold('/cfg/talk/B/$on').toEqual([1])
  await page.mouse.up()
  await page.getByRole('img', { name: 'talkback open' }).waitFor()
  await talkB.click()
  await hold('/cfg/talk/B/$on').toEqual([0])
  // Meant for the break's music.
  await page.keyboard.press('Space')
  expect(await talkB.getAttribute('aria-pressed')).toBe('false')
  // Held for 1.1 seconds, the press counts as talking and not as a tap, so letting go closes it.
  await talkB.click({ delay: 1100 })
  await hold('/cfg/talk/B/$on').toEqual([0])

  await open('RTA')
  await choose('RTA source', 'MAIN 1')
  await page.getByText('Analysing MAIN 1 · 1/12 octave').waitFor()

  // Also to who has no page for it: what he says at the desk is heard.
  desk.surfaceSet('/cfg/talk/B/$on', 1)
  await page.evaluate(async () => {
    const profile = await corvane.profiles.getActive()
    if (!profile.ok) throw new Error(profile.error.message)
    const scope = { strips: 'all' as const, sendTargets: 'all' as const, visibleKinds: 'all' as const }
    // Without the right to solo there is no Monitor page for this user, and the mark has to appear
    // on the Mixer link instead.
    const policy = { role: 'engineer' as const, grant: [], deny: ['mix.solo' as const], scope }
    await corvane.profiles.save({
      ...profile.value,
      users: [...profile.value.users, { id: 'kim', name: 'Kim', policy }],
    })
    // Comes after the save, because the user must be part of the profile before it can be switched
    // to.
    await corvane.profiles.switchUser('kim')
  })
  await page.getByRole('link', { name: 'Monitor' }).waitFor({ state: 'detached' })
  await page.getByRole('link', { name: 'Mixer' }).getByRole('img', { name: 'talkback open' }).waitFor()
})
