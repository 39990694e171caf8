/*
 * Drives the pages of the application in a browser and checks what they show and what they ask
 * for. Tests open a window at an address and feed it through `computer`, a global in the page:
 * `emit` delivers events, `answer` sets what API calls return, and `calls` and `log` tell what the
 * page has requested. The helpers at the top wrap the events for connection, parameters, the
 * linked desk and users. Where a request should lead to a new state, such as full screen or a
 * disconnected desk, the test reports that state itself. Answers have to be in place before the
 * step that asks for them.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ConnectionState } from '../../src/shared/domain/connection'
import type { ParamValues } from '../../src/shared/domain/params'
import type { UnfinishedScene } from '../../src/shared/domain/scenes'
import type { Role } from '../../src/shared/permissions/permissions'
import { button, middleOf } from '../hands'
import { windows } from '../window/windows'

const report = (page: Page, state: ConnectionState) =>
  page.evaluate((next) => computer.emit('connection.onState', next), state)
const change = (page: Page, values: ParamValues) =>
  page.evaluate((next) => {
    // The values go out as one event with one change per key: `{ 'ch.1/mute': true }` becomes `[{
    // key: 'ch.1/mute', value: true }]`.
    const changes = Object.entries(next).map(([key, value]) => ({ key: key as keyof ParamValues, value }))
    computer.emit('params.onChanges', { origin: 'console', at: 0, changes })
  }, values)

/** Which is told in a passing notice. */
const loseLinkedDesk = (page: Page, lastError: string) =>
  page.evaluate((error) => {
    const settings = { label: 'MONS', primaryLabel: 'FOH', autoConnect: true }
    computer.emit('linked.onState', { settings, connection: { status: 'reconnecting' } })
    computer.emit('linked.onState', { settings, connection: { status: 'disconnected', lastError: error } })
  }, lastError)

/** The profile has one user a role; the first one given is at the screen. */
const signIn = (page: Page, ...roles: Role[]) =>
  page.evaluate(async (all) => {
    const active = await computer.api.profiles.getActive()
    const admin = active.ok && active.value.users[0]
    if (!admin) throw new Error('no user')
    // The role doubles as the id, which the `switchUser` answer below relies on: it lets
    // `musician` in without a PIN and the others with 1234.
    const users = all.map((role) => ({
      ...admin,
      id: role,
      name: `The ${role}`,
      policy: { ...admin.policy, role },
      ...(role !== 'musician' && { pinHash: 'set' }),
    }))
    const profile = { ...active.value, users, activeUserId: users[0]?.id ?? '' }
    computer.emit('profiles.onChanged', profile)
    computer.answer({
      profiles: {
        switchUser: async (activeUserId, pin) =>
          activeUserId === 'musician' || pin === '1234'
            ? { ok: true, value: { ...profile, activeUserId } }
            : { ok: false, error: { code: 'PERMISSION_DENIED', message: 'Wrong PIN' } },
      },
    })
  }, roles)

test('addresses lead to their screens, and unknown ones to the mixer', async () => {
  const page = await windows.open('/')
  await page.waitForURL('**/#/connect')
  await report(page, { status: 'connected' })
  for (const [asked, shown] of [
    ['/', '/mixer'],
    ['/nonsense', '/mixer'],
    ['/panel', '/mixer'],
    ['/profiles', '/settings?tab=profiles'],
    ['/layouts/stage/page-1', '/layouts/stage/page-1'],
  ]) {
    // Changing the hash keeps the page loaded, so the list goes through the router of one running
    // window and not through five fresh starts.
    await page.evaluate((hash) => {
      location.hash = hash
    }, asked ?? '')
    await page.waitForURL(`**/#${shown}`)
  }
  expect(await page.locator('nav [aria-current]').allInnerTexts()).toEqual(['Settings'])

  const panel = await windows.open('/panel/eq?strip=ch.3')
  await panel.getByRole('banner').waitFor()
  expect(await panel.getByRole('navigation').count()).toBe(0)
})

test('the screens follow whoever signs in, and a typed PIN is gone with its dialog', async () => {
  const page = await windows.open('/dca')
  // The musician comes first and so is the one at the screen; the DCA page is closed to that role
  // and missing from its menu.
  await signIn(page, 'musician', 'engineer', 'administrator')
  await page.getByText('Your role does not have access to this page.').waitFor()
  expect(await page.locator('nav a').allInnerTexts()).toEqual([
    'Connect',
    'Mixer',
    'Monitor',
    'Meters',
    'RTA',
    'AI',
    'Settings',
  ])
  await page.getByRole('link', { name: 'Settings' }).click()
  await page.getByRole('tab').first().waitFor()
  expect(await page.getByRole('tab').allInnerTexts()).toEqual([
    'Preferences',
    'Layouts',
    'Stream Deck',
    'Tablets',
    'Help',
    'About',
  ])
  await page.getByRole('link', { name: 'Connect' }).click()
  await page.getByText('Your role cannot connect or disconnect consoles.').waitFor()
  expect(await page.locator('main button').count()).toBe(0)
  await page.evaluate(() => {
    location.hash = '/dca'
  })

  const pin = page.getByLabel('PIN', { exact: true })
  await button(page, 'The musician · musician').click()
  await button(page, 'The engineer engineer · PIN').click()
  await pin.fill('1234')
  await button(page, 'The administrator administrator · PIN').click()
  // Choosing another user must empty the field, or a PIN typed for the engineer would be sent for
  // the administrator.
  expect(await pin.inputValue()).toBe('')
  await pin.fill('1234')
  await button(page, 'Close').click()
  await button(page, 'The musician · musician').click()
  expect(await pin.count()).toBe(0)

  // The second click of the pair lands when the PIN field may already be shown, and must not send
  // anything: `switchUser` has no calls yet.
  await button(page, 'The engineer engineer · PIN').dblclick()
  expect(await page.evaluate(() => computer.calls('profiles.switchUser'))).toEqual([])
  await pin.pressSequentially('123')
  await pin.press('Enter')
  await page.getByText('Wrong PIN').waitFor()
  // Typed without clearing the field first, so a refused PIN must have been removed: if 123 were
  // still there, 1231234 would be sent and refused.
  await pin.pressSequentially('1234')
  await button(page, 'Unlock').click()
  await page.getByRole('heading', { name: 'DCA' }).waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('a page that fails leaves the menu and the top bar in reach', async () => {
  const page = await windows.open('/mixer')
  // Set before the click, as the page's module is fetched when its link is followed; aborting that
  // request is what makes the page fail.
  await page.route('**/FxPage*', (route) => route.abort())
  await page.getByRole('link', { name: 'FX' }).click()
  await page.getByRole('heading', { name: 'This page hit a problem' }).waitFor()
  expect(await page.evaluate(() => computer.calls('logs.write').map(([entry]) => entry.message))).toEqual([
    'Page failed to render',
  ])
  // Playwright clicks only what is visible and not covered, so this click shows that the top bar
  // is still in reach beside the failed page.
  await button(page, 'Fine fader mode').click()
  await button(page, 'Go to mixer').click()
  await page.waitForURL('**/#/mixer')
  expect(await page.getByText('This page hit a problem').count()).toBe(0)
})

test('only Cancel opens the lock of a desk that is being read', async () => {
  const page = await windows.open('/mixer')
  // One of four steps done gives the 25% expected below.
  await report(page, { status: 'syncing', firstRead: true, sync: { done: 1, total: 4 } })
  const lock = page.getByRole('dialog', { name: 'Please wait' })
  await lock.getByText('Reading the desk: 25%.').waitFor()
  await page.keyboard.press('Escape')
  await page.mouse.click(5, 5)
  expect(await lock.isVisible()).toBe(true)
  await button(page, 'Cancel').click()
  expect(await page.evaluate(() => computer.log.filter((name) => name === 'connection.disconnect'))).toHaveLength(1)
  await report(page, { status: 'disconnected' })
  await lock.waitFor({ state: 'detached' })
})

test('one press takes all outboard units out, and a second one asks before it brings the same ones back', async () => {
  const page = await windows.open('/mixer')
  // FX3 is external and FX4 is not. Of the four inserts, `ch.1` pre and `ch.2` post sit on FX3 and
  // are on; `bus.1` is on FX3 but already off, and `ch.3` uses FX4. That leaves the two in `keys`.
  await change(page, {
    'fx.3/model': 'EXT',
    'fx.4/model': 'HALL',
    'ch.1/insert.pre.slot': 'FX3',
    'ch.1/insert.pre.on': true,
    'ch.2/insert.post.slot': 'FX3',
    'ch.2/insert.post.on': true,
    'bus.1/insert.pre.slot': 'FX3',
    'bus.1/insert.pre.on': false,
    'ch.3/insert.pre.slot': 'FX4',
    'ch.3/insert.pre.on': true,
  })
  const keys = ['ch.1/insert.pre.on', 'ch.2/insert.post.on']
  const written = () => page.evaluate(() => computer.calls('params.setConfirmed').map(([changes]) => changes))
  const writes = (value: boolean) => keys.map((key) => ({ key, value }))

  await button(page, 'Bypass external inserts').click()
  await page.getByText('2 external inserts switched off. Press EXT BYPASS again to switch them back on.').waitFor()
  expect(await written()).toEqual([writes(false)])

  // Tells the page which inserts were bypassed, in place before the restore button is pressed.
  // `bus.1` is not among them and so must stay off.
  await page.evaluate((value) => {
    computer.answer({
      params: { getBypassedInserts: async () => ({ ok: true, value: value as (keyof ParamValues)[] }) },
    })
  }, keys)
  const restore = button(page, 'Switch external inserts back on')
  await restore.click()
  await button(page, 'Cancel').click()
  await restore.click()
  await page.getByRole('heading', { name: 'Switch 2 external inserts back on?' }).waitFor()
  expect(await written()).toHaveLength(1)
  await button(page, 'Switch on').click()
  await button(page, 'Bypass external inserts').waitFor()
  expect(await written()).toEqual([writes(false), writes(true)])
})

test('Escape leaves full screen only when nothing else has a use for it', async () => {
  const page = await windows.open('/connect')
  // `calls` gives the arguments of each call, so `flat` turns `[[true], [false]]` into `[true,
  // false]`.
  const asked = () => page.evaluate(() => computer.calls('window.setFullScreen').flat())
  await button(page, 'Full screen').click()
  await page.evaluate(() => computer.emit('window.onFullScreen', true))
  await button(page, 'Exit full screen').waitFor()

  // Three Escapes that each have another use: in a text field, for an open dialog, and for a
  // shortcut that calls `preventDefault`. After them the one request is still the `true` from the
  // button.
  await page.getByLabel('Console IP address').press('Escape')
  await page.getByRole('button', { name: /^Administrator/ }).click()
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.evaluate(() => {
    const shortcut = (event: Event) => event.preventDefault()
    window.addEventListener('keydown', shortcut, { once: true })
  })
  await page.keyboard.press('Escape')
  expect(await asked()).toEqual([true])

  await page.keyboard.press('Escape')
  await expect.poll(asked).toEqual([true, false])
})

test('the newest notice shows first, then the one before it, and neither lies over the mixer nor lets a finger through', async () => {
  const page = await windows.open('/mixer')
  // Whoever lets go of a fader just then has not read them.
  await page.mouse.down()
  // Repeated to make a long notice, so the check of its place below covers more than a short line.
  const long = `Desk A is gone. ${'It was there. '.repeat(12)}`
  await loseLinkedDesk(page, long)
  await loseLinkedDesk(page, 'Desk B is gone.')
  const notice = page.getByRole('alert')
  await notice.waitFor()
  await page.mouse.up()
  expect(await notice.innerText()).toBe('Desk B is gone.')
  await notice.getByRole('button', { name: 'Close' }).click()
  await page.getByText('Desk A is gone.').waitFor()
  // The other hand is on to the next thing before anybody has read it.
  await page.locator('main').dispatchEvent('pointerdown')
  const [place, main] = [await notice.boundingBox(), await page.locator('main').boundingBox()]
  expect((place?.y ?? 0) + (place?.height ?? 0)).toBeLessThanOrEqual(main?.y ?? 0)
  const fine = button(page, 'Fine fader mode')
  const screen = await page.context().newCDPSession(page)
  // Start and end of the touch are sent apart, so the notice goes while the finger is still down;
  // the end then falls on the button underneath.
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [await middleOf(fine)] })
  // It came up under the pointer, and would go on covering what lies there.
  await notice.waitFor({ state: 'detached' })
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // Leaves time for a click that the touch might still cause; without the pause the next line
  // could pass too early.
  await page.waitForTimeout(100)
  expect(await fine.getAttribute('aria-pressed')).toBe('false')
})

test('that a microphone may still be open stays through clicks, until somebody closes it', async () => {
  const page = await windows.open('/mixer')
  await report(page, { status: 'connected' })
  await change(page, { 'ch.1/mute': true })
  // The mute is lifted after the connection was lost, so the page cannot know whether the desk
  // took it: hence "may still be open".
  await report(page, { status: 'reconnecting' })
  await change(page, { 'ch.1/mute': false })
  const warning = page.getByRole('alert').filter({ hasText: 'CH 1 may still be open' })
  await warning.waitFor()
  // What one needs just then lies free: also the bank of that microphone.
  const [place, main] = [await warning.boundingBox(), await page.locator('main').boundingBox()]
  expect((place?.y ?? 0) + (place?.height ?? 0)).toBeLessThanOrEqual(main?.y ?? 0)
  await page.locator('main').click()
  expect(await warning.isVisible()).toBe(true)
  // The next one that got lost doesn't hide it.
  await change(page, { 'ch.2/mute': true })
  await change(page, { 'ch.2/mute': false })
  await warning.filter({ hasText: 'CH 2 may still be open' }).waitFor()

  // Both channels are unmuted and carry the tag `#M1`, which ties them to `mgrp.1`: muting that
  // group silences them although their own mutes stay false.
  const open = { 'ch.1/mute': false, 'ch.1/tags': '#M1', 'ch.2/mute': false, 'ch.2/tags': '#M1' }
  // In place before `connected` is reported, as the page reads the snapshot on connecting.
  await page.evaluate((values) => {
    computer.answer({ params: { getSnapshot: async () => ({ ok: true, value: { values, fromCache: false } }) } })
  }, open)
  await report(page, { status: 'connected' })
  const isOpen = page.getByRole('alert').filter({ hasText: 'CH 1, CH 2 are still open' })
  await isOpen.waitFor()
  // Silent for a moment, they are open again after it.
  await change(page, { 'mgrp.1/mute': true })
  await isOpen.waitFor({ state: 'detached' })
  await change(page, { 'mgrp.1/mute': false })
  await isOpen.getByRole('button', { name: 'Close' }).click()
  await isOpen.waitFor({ state: 'detached' })
})

test('what the console lacks of a scene stays to be read through clicks, until the scene is finished', async () => {
  const page = await windows.open('/mixer')
  await report(page, { status: 'connected' })
  const lack = (scene: UnfinishedScene | null) =>
    page.evaluate((next) => computer.emit('scenes.onUnfinished', next), scene)
  // The same scene is reported twice with a falling count; the click between them must not take
  // the notice away, and the second text must replace the first.
  await lack({ name: 'Song', missing: 2 })
  await page.getByText('2 settings stand otherwise').waitFor()
  await page.locator('main').click()
  await lack({ name: 'Song', missing: 1 })
  await page.getByText('one setting stands otherwise').waitFor()
  await loseLinkedDesk(page, 'Desk B is gone.')
  await page.getByText('Desk B is gone.').waitFor()
  // A trial run does the checks of a click without clicking, so it shows that the button is in
  // reach beside the other notice while the scene stays unfinished.
  await button(page, 'Finish scene').click({ trial: true })
  await lack(null)
  await page.getByRole('alert').waitFor({ state: 'detached' })
})

test('control moves to the linked desk once that is connected, and back by the other label', async () => {
  const page = await windows.open('/mixer')
  const foh = { status: 'connected', target: { host: '10.0.0.5', port: 2223 } } as const
  const link = (status: ConnectionState['status']) =>
    page.evaluate(
      ([settings, connection, value]) => {
        const state = { settings, connection }
        computer.answer({
          connection: { getState: async () => ({ ok: true, value }) },
          linked: {
            swap: () =>
              new Promise((resolve) => {
                const value = { ...state, settings: { ...settings, label: 'FOH', primaryLabel: 'MONS' } }
                addEventListener('swapped', () => resolve({ ok: true, value }))
              }),
          },
        })
        computer.emit('linked.onState', state)
      },
      [
        { label: 'MONS', primaryLabel: 'FOH', autoConnect: true, target: { host: '10.0.0.6', port: 2223 } },
        { status },
        foh,
      ] as const,
    )
  // Matches only while the button is disabled, and gives its parent: a disabled button may not get
  // pointer events, so the hover goes to the element around it.
  const whyOff = () => button(page, 'Switch control to MONS').and(page.locator(':disabled')).locator('..')
  await link('connected')
  await whyOff().hover()
  await page.getByRole('tooltip', { name: 'Connect to a desk first' }).waitFor()
  await report(page, foh)
  await link('reconnecting')
  await whyOff().hover()
  await page.getByRole('tooltip', { name: 'MONS isn’t connected' }).waitFor()

  await link('connected')
  await button(page, 'Switch control to MONS').click()
  await page.getByText('Switching control to MONS.').waitFor()
  expect(await page.getByLabel('MONS: Connecting…').count()).toBe(1)
  await page.evaluate(() => dispatchEvent(new Event('swapped')))
  await button(page, 'Switch control to FOH').waitFor()
  expect(await button(page, 'Switch control to FOH').isEnabled()).toBe(true)
})

test('the page stays under the finger while another desk is reached, and says so when the desk stays away', async () => {
  const page = await windows.open('/mixer')
  await report(page, { status: 'connected' })
  await change(page, { 'ch.1/fader': 0 })
  // Measured inside the page, one animation frame after the loss, as a round trip to the test
  // could miss a shift that short.
  const moved = await page.evaluate(async () => {
    const top = () => document.querySelector('main')?.getBoundingClientRect().top
    const before = top()
    computer.emit('connection.onState', { status: 'disconnected' })
    await new Promise(requestAnimationFrame)
    return top() !== before
  })
  expect(moved).toBe(false)
  await page.getByText('Console offline').waitFor()
})

test('a double click opens or closes what a click does, and nothing else', async () => {
  const page = await windows.open('/settings?tab=profiles')
  const dialog = page.getByRole('dialog')
  // Were the second click to count as one beside the dialog, it would close what the first has
  // opened.
  await button(page, 'New profile').dblclick()
  await dialog.waitFor()
  // The cursor stays in the field, and Enter is no click beside the dialog.
  await page.keyboard.type('Guest')
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => computer.calls('profiles.create').length === 1)
  expect(await dialog.getByRole('textbox').first().inputValue()).toBe('Guest')
  const cancel = await button(dialog, 'Cancel').boundingBox()
  if (!cancel) throw new Error('no button')
  // What lies behind the dialog's button.
  await page.evaluate(({ x, y, width, height }) => {
    const mute = document.body.appendChild(document.createElement('button'))
    mute.style.cssText = `position: fixed; left: ${x}px; top: ${y}px; width: ${width}px; height: ${height}px; z-index: 1`
    mute.textContent = 'Presses: 0'
    mute.onclick = () => (mute.textContent = 'Presses: 1')
  }, cancel)
  // Too slow for a double click.
  await button(dialog, 'Cancel').click()
  await dialog.waitFor({ state: 'detached' })
  // Still at the spot of Cancel, and soon after it: this press reaches the button behind and must
  // be ignored.
  await page.mouse.down()
  await page.mouse.up()
  await button(page, 'Presses: 0').waitFor()

  // Nor does a hand that slips between the two close what it has just opened.
  const opener = await middleOf(button(page, 'New profile'))
  await button(page, 'New profile').click()
  // Nine pixels aside is still treated as the same double click, so the dialog has to be there for
  // the next step.
  await page.mouse.move(opener.x + 9, opener.y)
  await page.mouse.down()
  await page.mouse.up()
  await button(dialog, 'Cancel').dblclick()
  await dialog.waitFor({ state: 'detached' })
  await button(page, 'Presses: 0').waitFor()
  // Whoever goes on pressing means what lies there now.
  for (const clickCount of [3, 4]) {
    await page.mouse.down({ clickCount })
    await page.mouse.up({ clickCount })
  }
  await button(page, 'Presses: 1').waitFor()
  await page.getByRole('tab', { name: 'Help' }).click()
  await button(page, /^FOH and monitors/).dblclick()
  await page.getByRole('table', { name: 'Clock settings' }).waitFor()

  // Two quick taps on two buttons of a touch screen.
  const { x, y } = await middleOf(button(page, /^Working on a channel/))
  await page.mouse.move(x, y)
  // A click count of two looks like a double click, but it lands on another button than the first
  // and so has to work.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await page.getByRole('table', { name: 'EQ settings' }).waitFor()
})
