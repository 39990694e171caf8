/*
 * Runs the app against emulated desks through connecting, losing the line, linking and switching
 * control. `surfaceSet` changes a value as a hand at the desk would, and `getValue` shows what the
 * app has written back. The desks share one host and differ by port, which is how `connect` tells
 * them apart. Where two desks are used, the one connected last is in control, and the other is
 * then offered for linking.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { startApp, startDesk } from '../atDesk'
import { button } from '../hands'

/**
 * Returns once the desk is listed among the saved connections, which says nothing yet about values
 * having arrived. The steps after it have to wait for what they need.
 */
async function connect(page: Page, { port }: WingEmulator) {
  await page.getByLabel('Console IP address').fill('127.0.0.1')
  await page.getByLabel('Port').fill(String(port))
  await button(page, 'Connect').click()
  await page.getByRole('list', { name: 'Saved connections' }).getByText(`127.0.0.1:${port}`).waitFor()
}

/** A solo set at the desk lights up in the window, and the window takes it off again at the desk. */
async function passASolo(page: Page, desk: WingEmulator) {
  desk.surfaceSet('/ch/2/$solo', 1)
  await button(page, 'Clear solo').click()
  // The write travels to the desk over the network, so the value is polled. Waiting for the button
  // to go leaves no solo behind for the next caller.
  await expect.poll(() => desk.getValue('/ch/2/$solo')).toBe(0)
  await button(page, 'Clear solo').waitFor({ state: 'detached' })
}

test('a console is connected, lost, and back as it then is', async () => {
  const desk = await startDesk({ name: 'FOH desk', serial: 'FOH' })
  // Set before the app starts, so the page must show values that were there already when it
  // connected.
  desk.surfaceSet('/$stat/A/stat', 'UPD')
  desk.surfaceSet('/$stat/A/errorsc', 35)
  const { page } = await startApp()
  await connect(page, desk)

  const health = page.getByRole('region', { name: 'Console health' })
  await health.getByText('35 corrected · 0 uncorrected').waitFor()
  expect(await health.getByRole('definition').allInnerTexts()).toContain(
    'Device present\ndevice not identified\n35 corrected · 0 uncorrected',
  )
  await passASolo(page, desk)

  desk.surfaceSet('/ch/1/$solo', 1)
  await button(page, 'Clear solo').waitFor()
  desk.setPaused(true)
  const status = page.getByRole('region', { name: 'Status' })
  // The `\S` after the dash demands that some reason is given.
  await status.getByText(/^Reconnecting every 2 s \(attempt \d\) — \S/).waitFor()
  // Pressed in vain: the desk can't hear it.
  await button(page, 'Clear solo').click()
  // While the app is cut off, the solo moves from channel 1 to channel 3. The button looks the
  // same for both, so only the value at the desk can tell whether the app has caught up.
  desk.surfaceSet('/ch/1/$solo', 0)
  desk.surfaceSet('/ch/3/$solo', 1)
  desk.setPaused(false)
  await status.getByText('connected', { exact: true }).waitFor()

  await button(page, 'Clear solo').click()
  // Reaches 0 only if the app read the desk afresh after reconnecting. With its old state it would
  // clear channel 1 and leave channel 3 at 1.
  await expect.poll(() => desk.getValue('/ch/3/$solo')).toBe(0)
  await button(page, 'Clear solo').waitFor({ state: 'detached' })
})

test('control moves to a linked desk and back', async () => {
  const [foh, monitors] = [
    await startDesk({ name: 'FOH desk', serial: 'FOH' }),
    await startDesk({ name: 'Monitor desk', serial: 'MONS' }),
  ]
  const { page } = await startApp()
  await connect(page, monitors)
  await connect(page, foh)

  await button(page, 'Link Monitor desk as MONS').click()
  await page.getByRole('status', { name: 'MONS: Linked' }).waitFor()
  const card = page.getByRole('region', { name: 'Linked desk' })
  // FOH was connected last and is in control, so starting with MONS makes both rounds a real
  // switch.
  for (const [label, desk] of [
    ['MONS', monitors],
    ['FOH', foh],
  ] as const) {
    await button(page, `Switch control to ${label}`).last().click()
    await page.getByText(`${label} · connected`).waitFor()
    expect(await card.getByLabel('This desk').inputValue()).toBe(label)
    await passASolo(page, desk)
  }
})

test('an oscillator and a talkback stay told after their desk was unlinked or left, until somebody closes the warning', async () => {
  const [foh, monitors] = [
    await startDesk({ name: 'FOH desk', serial: 'FOH' }),
    await startDesk({ name: 'Monitor desk', serial: 'MONS' }),
  ]
  const { page } = await startApp()
  const menu = page.getByRole('navigation', { name: 'Screens' })
  const open = (screen: string) => menu.getByRole('link', { name: screen }).click()
  // `exact` keeps "on" from matching inside longer names.
  const marks = ['on', 'talkback open'].map((name) => menu.getByRole('img', { name, exact: true }))
  const warnings = page.getByRole('status').filter({ hasText: /left (on|open) at/i })
  // Visits both screens and expects one warning on each, with the desk's name and the way to stop
  // it, while both marks stay in the menu. It ends on the Connect screen, where the next step of
  // the test begins.
  const told = async (desk: string, way: string) => {
    await open('Oscillator')
    await warnings.filter({ hasText: `An oscillator was left on at ${desk}. To stop it, ${way}.` }).waitFor()
    await open('Monitor')
    const talkA = page.getByRole('region', { name: 'Talkback A' })
    await talkA.getByText(`Left open at ${desk}. To close it, ${way}.`).waitFor()
    expect(await warnings.count()).toBe(1)
    for (const mark of marks) await mark.waitFor()
    await open('Connect')
  }
  await connect(page, monitors)
  await connect(page, foh)
  await button(page, 'Link Monitor desk as MONS').click()
  await page.getByRole('status', { name: 'MONS: Linked' }).waitFor()
  foh.surfaceSet('/io/out/LCL/1/grp', 'OSC')
  foh.surfaceSet('/cfg/talk/A/$on', 1)
  for (const mark of marks) await mark.waitFor()

  await button(page, 'Switch control to MONS').last().click()
  await page.getByRole('status', { name: 'FOH: Linked' }).waitFor()
  await told('FOH', 'switch control to FOH')
  await button(page, 'Unlink').click()
  // While linked, the desk went by its label FOH. Once unlinked it goes by its own name, and the
  // way back is to connect again instead of switching control.
  await told('FOH desk', 'connect to FOH desk again')

  await connect(page, foh)
  await open('Oscillator')
  await page.getByText('An oscillator plays straight on Local 1.').waitFor()
  // Connected again, the page shows the live state of the desk, so the warning has to give way to
  // it.
  expect(await warnings.count()).toBe(0)
  await open('Monitor')
  await page.getByRole('button', { name: 'Talkback A on', pressed: true }).waitFor()
  expect(await warnings.count()).toBe(0)
  await open('Connect')
  // Leaves the desk by connecting to another one instead of unlinking it. The same warning must
  // come.
  await connect(page, monitors)
  await told('FOH desk', 'connect to FOH desk again')
  // Each screen has a warning of its own to close, and the marks go once both are closed.
  for (const screen of ['Oscillator', 'Monitor']) {
    await open(screen)
    await warnings.getByRole('button', { name: 'Close' }).click()
  }
  for (const mark of marks) await mark.waitFor({ state: 'detached' })
})
