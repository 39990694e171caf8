/*
 * Runs the app against an emulated console and follows one effect slot through loading, inserting,
 * moving, bypassing and replacing. openFx starts the desk and records each write it receives, and
 * sentBy narrows that record to a single action. Changes go both ways: the test presses buttons in
 * the app, and also turns values on the desk to see the app follow. The steps build on each other,
 * since each finds the slot and strip as the one before left them.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { SMALL_CONSOLE } from '../../tools/wing-emulator/startOnFreePorts'
import { openAtDesk, startDesk } from '../atDesk'
import { press } from '../hands'

/**
 * Only a type for the compiler: the object itself lives in the page, so it can be used inside
 * evaluate and nowhere else.
 */
declare const corvane: CorvaneApi

async function openFx() {
  /** What the console was sent, in order. */
  const written: string[] = []
  const desk = await startDesk({
    topology: { ...SMALL_CONSOLE, fxSlots: 9 },
    onWrite: (address, value) => written.push(`${address} ${value}`),
  })
  const { page } = await openAtDesk(desk)
  await page.getByRole('link', { name: 'FX' }).click()
  /** What goes out while something is done. */
  const sentBy = async (act: () => Promise<void>, count: number) => {
    // Emptied in place, because onWrite goes on pushing to this very array. What sentBy returns is
    // the same array too, so it has to be looked at before the next call.
    written.length = 0
    await act()
    // At least, not exactly: a write too many that has arrived by now shows up in the comparison.
    await expect.poll(() => written.length).toBeGreaterThanOrEqual(count)
    return written
  }
  return { desk, page, sentBy }
}

async function choose(page: Page, strip: string) {
  await page.getByRole('combobox', { name: 'Insert on' }).click()
  // Without exact a name matches as a part, and CH 2 would also find CH 20.
  await page.getByRole('option', { name: strip, exact: true }).click()
}

test('an effect is loaded, put on a strip, moved, bypassed and replaced', async () => {
  const { desk, page, sentBy } = await openFx()
  await press(page, 'FX 4: Empty')
  await press(page, 'Load effect…')
  await page.getByRole('searchbox', { name: 'Search effects' }).fill(' hall')
  await press(page, 'Load Hall Reverb')
  await expect.poll(() => desk.getValue('/fx/4/mdl')).toBe('HALL')

  await choose(page, 'CH 2')
  await press(page, 'Insert')
  await page.getByText('Inserted on CH 2 (post)').waitFor()
  await press(page, 'Pre')
  await choose(page, 'CH 3')
  // The order counts: the old strip lets go of the effect before the new one gets it, and each
  // insert is switched after its slot is set.
  expect(await sentBy(() => press(page, 'Move here'), 4)).toEqual([
    '/ch/2/postins/ins NONE',
    '/ch/2/postins/on 0',
    '/ch/3/preins/ins FX4',
    '/ch/3/preins/on 1',
  ])

  await page.getByText('Inserted on CH 3 (pre)').waitFor()
  await press(page, 'Bypass FX 4')
  await page.getByRole('img', { name: 'Bypassed' }).waitFor()
  expect(desk.getValue('/ch/3/preins/on')).toBe(0)
  await choose(page, 'CH 4')
  // The bypass moves along with the effect: it was off on CH 3, so the last write leaves it off on
  // CH 4.
  expect((await sentBy(() => press(page, 'Move here'), 4)).at(-1)).toBe('/ch/4/preins/on 0')
  await page.getByText('Inserted on CH 4 (pre)').waitFor()

  // An aux has no insert after its processing: moved there, the effect would be off its channel and nowhere.
  await choose(page, 'AUX 1')
  await press(page, 'Post')
  expect(await page.getByRole('button', { name: 'Move here' }).isDisabled()).toBe(true)

  const decay = page.getByRole('slider', { name: 'Decay handle' })
  const before = Number(desk.getValue('/fx/4/dcy'))
  await decay.press('ArrowLeft')
  await expect.poll(() => Number(desk.getValue('/fx/4/dcy'))).toBeLessThan(before)
  // The other direction: turned on the desk itself, the decay has to appear in the app's drawing.
  desk.surfaceSet('/fx/4/dcy', 1.5)
  await page.getByText('decay 1.50 s').waitFor()

  await press(page, 'Change effect…')
  await press(page, 'Load Stereo Delay')
  await page.getByRole('dialog').getByText('Replace Hall Reverb?').waitFor()
  await page.getByRole('dialog').getByText('It is inserted on CH 4.').waitFor()
  // The effect changes on the desk while the question about the hall is still open.
  desk.surfaceSet('/fx/4/mdl', 'PLATE')
  // The dialog hides the page behind it, so the group is only looked for as attached. Waiting for
  // it makes sure that the app knows of the plate before the answer is given.
  await page.getByRole('group', { name: 'Plate Reverb controls', includeHidden: true }).waitFor({ state: 'attached' })
  await press(page, 'Load effect')
  await page.getByText(/^The console has changed since you were asked/).waitFor()
  // The yes was meant for replacing the hall, so it must not overwrite the plate.
  expect(desk.getValue('/fx/4/mdl')).toBe('PLATE')

  await press(page, 'Change effect…')
  await press(page, 'Load Stereo Delay')
  await press(page, 'Load effect')
  const panel = page.getByRole('group', { name: 'Stereo Delay controls' })
  await panel.waitFor()
  // Until the console has listed the delay's own parameters, the hall's must not stand there.
  expect(await panel.getByRole('heading', { name: 'More' }).count()).toBe(0)
  await panel.getByRole('slider', { name: 'Feedback' }).waitFor()
  expect(await page.getByText('Loading parameters…').count()).toBe(0)

  // The standard slots run no delays.
  await press(page, 'FX 9: Graphic EQ')
  await press(page, 'Change effect…')
  await page.getByRole('searchbox', { name: 'Search effects' }).fill('delay')
  await page.getByText(/reverbs and delays need a premium slot/).waitFor()
  expect(await page.getByRole('button', { name: /^Load / }).count()).toBe(0)

  // Moved to somebody else's strip, a guest's effect would be off his own and nowhere.
  await press(page, 'Cancel')
  await page.evaluate(async () => {
    const profile = await corvane.profiles.getActive()
    if (!profile.ok) throw new Error(profile.error.message)
    const scope = { strips: ['ch.4' as const], sendTargets: 'all' as const, visibleKinds: 'all' as const }
    const kim = { id: 'kim', name: 'Kim', policy: { role: 'engineer' as const, grant: [], deny: [], scope } }
    // Saved first, since kim has to be among the users before anyone can switch to him.
    await corvane.profiles.save({ ...profile.value, users: [...profile.value.users, kim] })
    await corvane.profiles.switchUser('kim')
  })
  await press(page, 'FX 4: Stereo Delay')
  await page.getByRole('combobox', { name: 'Insert on' }).click()
  // His scope is ch.4 alone, where the effect already sits, so no other strip is offered.
  expect(await page.getByRole('option').allInnerTexts()).toEqual(['CH 4'])
})
