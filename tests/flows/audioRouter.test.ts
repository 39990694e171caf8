/*
 * Tests the audio router twice over. One test starts a copy of the built application as on a Mac,
 * with a small script as its helper process: the script records the commands it receives in one
 * file and passes on the events it finds in another. The other tests show the page in the gallery,
 * where the computer behind it is simulated, its calls are recorded and its events are sent by the
 * test.
 */
import { appendFileSync, chmodSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import type { AudioRouterSettings } from '../../src/shared/domain/audioRouter'
import { copyBuild } from '../../tools/commands/copyBuild.mjs'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'
import { gallery } from '../gallery/gallery'
import { button, choose } from '../hands'

/** Writes down what it hears, and says what it finds in a file. */
const HELPER = `#!${process.execPath}
const { appendFileSync, existsSync, readFileSync } = require('node:fs')
process.stdin.on('data', (text) => appendFileSync(__dirname + '/heard', text)).on('end', () => process.exit(0))
let said = 0
setInterval(() => {
  if (!existsSync(__dirname + '/say')) return
  const lines = readFileSync(__dirname + '/say', 'utf8').split('\\n').slice(0, -1)
  for (const line of lines.slice(said)) {
    said++
    if (line === '"die"') process.exit(1)
    process.stdout.write(line + '\\n')
  }
}, 10)
`

/** A copy of the application as on a Mac, with a helper in its place. */
function macWithHelper() {
  const appDir = copyBuild()
  onTestFinished(() => rmSync(appDir, { recursive: true, force: true, maxRetries: 5 }))
  const folder = join(appDir, 'native/audio-router/build')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'qova-audio-router'), HELPER)
  // The helper is started as a program of its own, through the first line of the script, and that
  // needs the executable bit.
  chmodSync(join(folder, 'qova-audio-router'), 0o755)
  writeFileSync(join(folder, 'package.json'), '{}') // no ES module, unlike the application
  // The file doesn't exist until the helper has received something, and a poll may well come
  // earlier.
  const heard = () => (existsSync(join(folder, 'heard')) ? readFileSync(join(folder, 'heard'), 'utf8') : '')
  return {
    appDir,
    // Always appended, since the helper counts the lines it has already said. The newline at the
    // end is needed as well: the helper skips whatever follows the last one, so that a
    // half-written line isn't passed on.
    say: (...events: unknown[]) =>
      appendFileSync(join(folder, 'say'), events.map((event) => `${JSON.stringify(event)}\n`).join('')),
    heard: () =>
      heard()
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line)),
  }
}

const device = (uid: string, name: string) => ({ uid, name, inputs: 8, outputs: 8, rate: 48_000 })

// A PC can't run the helper's stand-in.
test.skipIf(process.platform === 'win32')(
  'a helper routes audio, drops a route, falls silent and dies, and the page says so each time',
  async () => {
    const helper = macWithHelper()
    const app = await launchApp({ appDir: helper.appDir, platform: 'darwin' })
    onTestFinished(() => app.kill())
    const page = await app.window()
    await page.evaluate(() => {
      location.hash = '#/settings?tab=audio'
    })
    await page.getByText('Stopped').waitFor()
    // The lists offer names, while the command to the helper carries the uids: choosing "Scarlett"
    // comes back below as interface "a".
    helper.say({ event: 'devices', devices: [device('a', 'Scarlett'), device('b', 'MADIface')] })
    await choose(page, 'Interface (e.g. Scarlett)', 'Scarlett')
    await choose(page, 'MADI interface (clock)', 'MADIface')
    await button(page, 'Start').click()
    await expect
      .poll(() => helper.heard().at(-1), { timeout: 15_000 }) // a busy computer takes its time
      .toMatchObject({ cmd: 'start', interface: 'a', madi: 'b', buffer: 64 })

    // Dropped routes are counted from 0, so 9 is the tenth route, which is the last row of the
    // table.
    helper.say({ event: 'running', rate: 48_000, buffer: 64, latencyMs: 4, dropped: [9] })
    await page.getByText('48 kHz · 64 samples · about 4 ms through the Mac').waitFor()
    await page.getByRole('row').last().getByText('Not on this interface').waitFor()
    // Thirty reports in a row with all ten peaks at −120, the value a meter also shows when the
    // router is stopped.
    helper.say(...Array(30).fill({ event: 'levels', peaks: Array(10).fill(-120) }))
    await page.getByText('The interface’s inputs are completely silent.').waitFor()
    // This becomes the line "die" with its quotes, which the helper doesn't pass on: it exits with
    // code 1, as if it had crashed.
    helper.say('die')
    await page.getByText('The audio router stopped unexpectedly').waitFor()
    await page.getByText('Not running').waitFor()
  },
)

const open = (story: string) => gallery.show({ family: 'AudioRouter', story })

/**
 * Both clicks happen within one call in the page. Two clicks sent from the test would leave time
 * between them for the first to be stored.
 */
const twice = (target: Locator) =>
  target.evaluate((element: HTMLElement) => {
    element.click()
    element.click()
  })

/**
 * Takes the settings from the latest save. There are none before the first one, whatever the cast
 * says, so call it after a change.
 */
const saved = (page: Page) =>
  page.evaluate(() => window.gallery.computer.calls('audioRouter.save').at(-1)?.[0] as AudioRouterSettings)

test('the interfaces are chosen, the routes set, and the levels seen', async () => {
  const page = await open('Fresh')
  expect(await button(page, 'Start').isDisabled()).toBe(true)
  await choose(page, 'Interface (e.g. Scarlett)', 'Scarlett 18i20 USB')
  await choose(page, 'MADI interface (clock)', 'MADIface USB')
  expect(await saved(page)).toMatchObject({
    interfaceUid: 'usb-1',
    interfaceName: 'Scarlett 18i20 USB',
    madiUid: 'usb-2',
    madiName: 'MADIface USB',
  })
  await button(page, 'Start').click()
  await page.getByText('44.1 kHz · 64 samples · about 4 ms through the Mac').waitFor()

  // Route 10 is the last one, and new routes carry on from it: from input 20 to output 2, the next
  // are 21 to 3 and 22 to 4.
  await choose(page, 'Route 10 from', 'Scarlett 18i20 USB')
  await choose(page, 'Route 10 input', '20')
  // The second click comes before the first one is stored.
  await twice(button(page, 'Add route'))
  await twice(button(page, 'Remove route 1'))
  // Ten routes plus two make 12, and the double click on the first row takes away just one, which
  // leaves 11. Had the second click hit the row that moved up, there would be 10.
  await expect.poll(async () => (await saved(page)).routes.length).toBe(11)
  expect((await saved(page)).routes.slice(-3)).toEqual([
    { from: 'interface', in: 20, to: 'madi', out: 2 },
    { from: 'interface', in: 21, to: 'madi', out: 3 },
    { from: 'interface', in: 22, to: 'madi', out: 4 },
  ])
  await page.evaluate(() => window.gallery.computer.emit('audioRouter.onLevels', [-20]))
  await expect.poll(() => page.getByRole('meter').first().getAttribute('aria-valuenow')).toBe('-20')
  await button(page, 'Stop').click()
  await page.getByText('Stopped').waitFor()
  // The last level received was −20. Stopping has to reset the meter, or it would go on showing a
  // signal that no longer flows.
  expect(await page.getByRole('meter').first().getAttribute('aria-valuenow')).toBe('-120')
})

test('an interface that is gone is named, and who may not route only looks', async () => {
  const page = await open('Unplugged')
  expect(await page.getByText('Apollo x8 isn’t connected').count()).toBe(2)
  expect(await button(page, 'Start').isDisabled()).toBe(true)
  await page.evaluate(() => window.gallery.useSessionStore.setState({ can: () => false }))
  await expect.poll(() => button(page, 'Add route').isDisabled()).toBe(true)
  // Collects whatever can still be used instead of checking known controls one by one, so that a
  // new control that forgets the permission fails here. Lists may be disabled by their aria
  // attribute alone, hence the extra condition.
  const enabled = page.locator('button:enabled, input:enabled, [role=combobox]:enabled:not([aria-disabled=true])')
  expect(await enabled.evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')))).toEqual([
    'Look for interfaces again',
  ])
})
