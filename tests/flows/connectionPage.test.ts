/*
 * Checks the connection screen and the clock without any desk. The page's `computer` object takes
 * the place of the rest of the app: tests push states into the page with `emit`, decide replies
 * with `answer`, and read what the page asked for from `calls` and `log`. Callbacks given to
 * `evaluate` run in the browser, so whatever they need is defined inside them or passed as an
 * argument.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ConnectionState } from '../../src/shared/domain/connection'
import type { LinkedDeskState } from '../../src/shared/domain/linkedDesk'
import { button } from '../hands'
import { windows } from '../window/windows'

const report = (page: Page, state: ConnectionState) =>
  page.evaluate((next) => computer.emit('connection.onState', next), state)
const reportLinked = (page: Page, state: LinkedDeskState) =>
  page.evaluate((next) => computer.emit('linked.onState', next), state)

test('only an address that a console can have is connected to', async () => {
  const page = await windows.open('/connect')
  const address = page.getByLabel('Console IP address')
  // Ports 0 and 65536 lie just outside the range. The last row is valid because the page repairs
  // it: spaces are trimmed, the comma becomes a dot, and the "x" is dropped from the port.
  for (const [host, port, isValid] of [
    ['999.1.1.1', '2223', false],
    ['192.168.1.62', '0', false],
    ['192.168.1.62', '65536', false],
    [' 192,168.1.62 ', 'x2223', true],
  ] as const) {
    await address.fill(host)
    await page.getByLabel('Port').fill(port)
    // A bad port marks the address field as invalid too, as the second and third rows show.
    expect([await address.getAttribute('aria-invalid'), await button(page, 'Connect').isEnabled()]).toEqual([
      String(!isValid),
      isValid,
    ])
  }
  await address.press('Enter')
  expect(await page.evaluate(() => computer.calls('connection.connect'))).toEqual([
    [{ host: '192.168.1.62', port: 2223 }],
  ])
})

test('a found console takes the role it is given, and one on another network takes none', async () => {
  const page = await windows.open('/connect')
  // No answer has been set for `discover` yet, so this first search finds nothing.
  await button(page, 'Find consoles').click()
  await page.getByText('No console answered.').waitFor()
  await page.evaluate(() => {
    const found = (name: string, ip: string) => ({
      identity: { family: 'wing' as const, name, ip, model: 'ngc-full', serial: name, firmware: '3.1' },
      discoveredAt: 0,
    })
    const elsewhere = { ...found('Lost desk', '10.9.9.9'), networkHint: '10.9.9.9 is on a different network.' }
    const value = [found('Desk A', '10.0.0.1'), found('Desk B', '10.0.0.2'), elsewhere]
    computer.answer({ connection: { discover: async () => ({ ok: true, value }) } })
  })
  await button(page, 'Find consoles').click()
  const rows = page.getByRole('list', { name: 'Discovered consoles' }).getByRole('listitem')
  await rows.first().waitFor()
  expect(await rows.last().innerText()).toMatch(/Other network\s+10\.9\.9\.9 is on a different network\.$/)
  expect(await rows.last().getByRole('button').count()).toBe(0)

  await report(page, { status: 'connected', target: { host: '10.0.0.1', port: 2223 } })
  await page.getByText('FOH · connected').waitFor()
  // Desk A is the one in control, so it can't be linked to itself.
  expect(await button(page, 'Link Desk A as MONS').isEnabled()).toBe(false)
  // A desk that is being reconnected keeps its role.
  await report(page, { status: 'reconnecting', target: { host: '10.0.0.1', port: 2223 } })
  await page.getByText('FOH · reconnecting').waitFor()

  await reportLinked(page, {
    settings: { primaryLabel: 'FOH', label: 'MONS', autoConnect: true, target: { host: '10.0.0.2', port: 2223 } },
    connection: { status: 'connected' },
  })
  await page.getByText('MONS · linked').waitFor()
  // The computer refuses to unlink here. It lets go of the linked desk by itself once that is connected.
  await button(page, 'Connect Desk B as MONS').click()
  // The filter leaves only the two calls that matter, in their order. The connect has to follow
  // even though the unlink was refused.
  await expect
    .poll(() => page.evaluate(() => computer.log.filter((name) => /unlink|\.connect$/.test(name))))
    .toEqual(['linked.unlink', 'connection.connect'])
})

test('desks are renamed and linked in one go, and never get back a label that was replaced', async () => {
  const page = await windows.open('/connect')
  const field = (name: string) => page.getByRole('textbox', { name, exact: true })
  await field('This desk').fill('Fro')
  // Arrives while "Fro" is still half typed. The field must take the reported "Front" and not send
  // or restore the old text.
  await reportLinked(page, {
    settings: { primaryLabel: 'Front', label: 'Monitors', autoConnect: false },
    connection: { status: 'idle' },
  })
  await field('Monitors address').fill('192.168.0.7')
  expect([await field('This desk').inputValue(), await field('Linked desk').inputValue()]).toEqual([
    'Front',
    'Monitors',
  ])
  await page.evaluate(() => {
    computer.answer({
      linked: {
        setLabels: async (primaryLabel, label) => {
          const value = {
            settings: { primaryLabel, label, autoConnect: false },
            connection: { status: 'idle' as const },
          }
          // The new state is sent out before the call returns, so the page learns of the new
          // labels while it is still waiting for its reply.
          computer.emit('linked.onState', value)
          return { ok: true, value }
        },
      },
    })
  })

  await field('Linked desk').fill(' Stage ')
  // Leaving the field renames the desk, while the mouse is still down on the button.
  await button(page, 'Link').click({ delay: 100 })
  // The address field is named after the label, so its name changes in the middle of the click.
  await field('Stage address').waitFor()
  const asked = () => page.evaluate(() => [computer.calls('linked.setLabels'), computer.calls('linked.link')])
  // One rename with the trimmed label, then one link to the address typed before the rename. If
  // the page lost the click or the text as it redrew, the second list would be empty or wrong.
  await expect.poll(asked).toEqual([[['Front', 'Stage']], [[{ host: '192.168.0.7', port: 2223 }]]])
})

test('a clock that is opened later shows the same time as the one in the top bar', async () => {
  const page = await windows.open('/mixer')
  await report(page, { status: 'connected' })
  await page.evaluate(() =>
    computer.emit('params.onChanges', {
      origin: 'console',
      at: 0,
      changes: [{ key: 'sys/clock.time', value: '16:29:57' }],
    }),
  )
  const clock = page.getByRole('timer')
  // The time was reported once, as 16:29:57, so the page has counted two seconds by itself. A
  // clock opened now that began at the reported value would be behind.
  await clock.getByText('16:29:59').waitFor()
  await page.getByRole('navigation').getByRole('link', { name: 'Connect' }).click()
  const opened = page.locator('dt', { hasText: 'Console Clock' }).locator('+ dd')
  // The two texts are read one after the other and a second may pass in between, so a single
  // comparison could fail by chance.
  await expect.poll(async () => (await opened.innerText()) === (await clock.innerText())).toBe(true)
})
