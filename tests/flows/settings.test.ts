/*
 * Tests the settings pages against a scripted computer, without any console. Inside the page,
 * computer.answer decides how calls are answered, computer.emit sends what would come from
 * elsewhere, and computer.calls returns the recorded arguments. A test usually sets the answers
 * first, then clicks, and finally compares both the page and the recorded calls. Some answers are
 * delayed on purpose, to see what happens to input made in between.
 */
import type { Page } from 'playwright-core'
import decodeQR from 'qr/decode.js'
import { expect, test } from 'vitest'
import type { Profile } from '../../src/shared/schemas/profile'
import { button, choose } from '../hands'
import { windows } from '../window/windows'

/**
 * The profiles handed to the save calls so far, oldest first, whether or not they have been
 * answered.
 */
const saves = (page: Page): Promise<Profile[]> =>
  page.evaluate(() => computer.calls('profiles.save').map(([profile]) => profile))

/**
 * Looks in the latest save alone and doesn't wait. It gives undefined when nothing has been saved
 * or nobody has that name.
 */
const savedUser = async (page: Page, name: string) =>
  (await saves(page)).at(-1)?.users.find((user) => user.name === name)

test('a musician is added with one mix, and the PIN goes its own way', async () => {
  const page = await windows.open('/settings?tab=users')
  await page.evaluate(() => {
    computer.answer({
      profiles: {
        // Works on the profile saved last and throws when there is none, so the test fails if the
        // PIN is sent before the user is saved. The pinHash is just a mark by which the page can
        // tell that a PIN is set.
        setUserPin: async (id) => {
          const [profile] = computer.calls('profiles.save').at(-1) ?? []
          if (!profile) throw new Error('The user is not known yet')
          const users = profile.users.map((user) => (user.id === id ? { ...user, pinHash: 'set' } : user))
          return { ok: true, value: { ...profile, users } }
        },
      },
    })
  })
  await button(page, 'Add user').click()
  const editor = page.getByRole('dialog')
  // Read before anything has been typed: an empty name is reported from the start.
  expect(await editor.getByRole('alert').last().innerText()).toBe('Name is required.')
  await editor.getByRole('textbox', { name: 'Name' }).fill(' Max ')
  // Typed key by key, so that the x meets the field's own filter. What remains is 123, too short
  // to save; the 4 below makes it 1234.
  await editor.getByLabel('PIN (optional)').pressSequentially('12x3')
  // The page behind the dialog has a button of the same name; the last one is the dialog's.
  expect(await button(page, 'Add user').last().isDisabled()).toBe(true)
  await editor.getByLabel('PIN (optional)').press('4')
  await choose(page, 'Role', 'Musician')
  await editor.getByText('Nothing selected: no access.').first().waitFor()
  const targets = editor.getByRole('combobox', { name: 'Send targets — selection' })
  await targets.fill('bus 2')
  await targets.press('Enter')
  // Has to close only the list of targets. The editor is needed for the next steps.
  await page.keyboard.press('Escape')
  await editor.getByLabel('Deny mix.solo').check()
  // A slip in the list of roles costs nothing.
  await choose(page, 'Role', 'Engineer')
  // Going to Engineer and back must keep the chosen bus and the denied right; both are expected in
  // the saved policy below.
  await choose(page, 'Role', 'Musician')
  await button(page, 'Add user').last().click()
  await editor.waitFor({ state: 'detached' })

  const max = await savedUser(page, 'Max')
  // Compares the whole user: the blanks around " Max " are gone, and a PIN among the fields would
  // make this fail.
  expect(max).toEqual({
    id: expect.stringMatching(/^user-/),
    name: 'Max',
    policy: {
      role: 'musician',
      grant: [],
      deny: ['mix.solo'],
      scope: { strips: [], sendTargets: ['bus.2'], visibleKinds: ['ch', 'aux', 'bus'] },
    },
  })
  // The PIN travels in a call of its own, under the id that the saved user was given.
  expect(await page.evaluate(() => computer.calls('profiles.setUserPin'))).toEqual([[max?.id, '1234']])
  await button(page, 'Remove PIN for Max').waitFor()
  await page.getByText('Strips: none · Sends: BUS 2').waitFor()
})

test('quick clicks in the permissions all last, and nobody locks everybody out', async () => {
  const page = await windows.open('/settings?tab=users')
  await page.evaluate(async () => {
    const active = await computer.api.profiles.getActive()
    const [admin] = active.ok ? active.value.users : []
    if (!active.ok || !admin) throw new Error('no user')
    // Anna has the administrator's policy under another role, so the test starts with one
    // administrator and one engineer.
    const anna = { ...admin, id: 'anna', name: 'Anna', policy: { ...admin.policy, role: 'engineer' as const } }
    computer.emit('profiles.onChanged', { ...active.value, users: [admin, anna] })
    computer.answer({
      profiles: {
        // Takes 50 ms to answer, which gives the second click a chance to come before the first
        // save is done.
        save: async (profile) => {
          await new Promise((resolve) => setTimeout(resolve, 50))
          return { ok: true, value: profile }
        },
      },
    })
  })
  const cell = (label: string) => page.getByRole('button', { name: label })
  await cell('Anna: Edit FX — allowed').click()
  // A hand scrolls to a row below the edge: what the page does by itself would pass for a second click on the first one.
  await page.mouse.wheel(0, 100)
  await cell('Anna: Edit app settings — blocked').click()
  await cell('Anna: Edit app settings — allowed (override)').waitFor()
  // The latest save must contain both clicks: the blocked right and the granted one. Had the
  // second click started from the old state, the deny would be missing.
  expect((await savedUser(page, 'Anna'))?.policy).toMatchObject({ grant: ['settings.edit'], deny: ['fx.edit'] })

  await button(page, 'Edit Anna').click()
  const editor = page.getByRole('dialog', { name: 'Edit Anna' })
  await editor.getByLabel('Deny mix.solo').check()
  // Takes the last saved profile, empties Anna's denied rights and announces it as a change from
  // elsewhere, while the editor still holds her earlier state. Saving must then be refused, as it
  // would undo that change.
  await page.evaluate(() => {
    const [profile] = computer.calls('profiles.save').at(-1) ?? []
    if (!profile) throw new Error('nothing saved')
    const users = profile.users.map((user) =>
      user.id === 'anna' ? { ...user, policy: { ...user.policy, deny: [] } } : user,
    )
    computer.emit('profiles.onChanged', { ...profile, known: undefined, users })
  })
  await button(page, 'Save user').click()
  await page.getByText('“Anna” was changed elsewhere since you opened it.').waitFor()
  await button(page, 'Cancel').click()
  await button(page, 'Cancel').click()

  const own = cell('Administrator: Manage users & permissions — allowed')
  await own.click()
  await page.getByText('At least one administrator who can manage users must remain.').waitFor()
  // The two saves are those of the quick clicks. Neither the refused editor nor the attempt to
  // block the last administrator has added one.
  expect(await saves(page)).toHaveLength(2)

  await button(page, 'Edit Anna').click()
  // With a second administrator there is somebody left who can manage users, so the same click is
  // now allowed, though only after a question.
  await choose(page, 'Role', 'Administrator')
  await button(page, 'Save user').click()
  await own.click()
  await button(page, 'Cancel').click()
  await own.click()
  await button(page, 'Block').click()
  // Having blocked his own right, the user may no longer see this tab, so the page has to move to
  // another one by itself.
  await page.getByRole('tab', { name: 'Preferences', selected: true }).waitFor()
  expect(await page.getByRole('tab', { name: 'Users & permissions' }).count()).toBe(0)
})

test('profiles are created from each other, and only what the computer did is shown', async () => {
  const page = await windows.open('/settings?tab=profiles')
  // Before it is there, it hears of no change.
  await button(page, 'New profile').waitFor()
  await page.evaluate(async () => {
    const active = await computer.api.profiles.getActive()
    if (!active.ok) throw new Error('no profile')
    const profiles = [
      { ...active.value, updatedAt: 1 },
      { ...active.value, id: 'b', name: 'acoustic' },
      { ...active.value, id: 'c', name: 'Brass' },
    ]
    // Shared by the answers below, so an unknown id and a failed copy are refused in the same
    // form.
    const refusal = { ok: false as const, error: { code: 'NOT_FOUND' as const, message: 'Source profile not found' } }
    const found = (id: string) => {
      const value = profiles.find((profile) => profile.id === id)
      return value ? { ok: true as const, value } : refusal
    }
    // list, create, get and activate all work on the one array above. A profile pushed by create
    // is therefore found by the later calls, as it would be in a real store.
    computer.answer({
      profiles: {
        list: async () => ({ ok: true, value: profiles }),
        create: async (name, copyFromId) => {
          const source = profiles.find(({ id }) => id === copyFromId)
          // Copying "Brass" fails although the page offers it, as if it had just been deleted
          // elsewhere.
          if (!source || copyFromId === 'c') return refusal
          profiles.push({ ...source, id: 'd', name })
          return { ok: true, value: { ...source, id: 'd', name } }
        },
        get: async (id) => found(id),
        activate: async (id) => found(id),
      },
    })
    // Makes the page read the list again. The event says "Tour 1" while the list says "Tour", and
    // the names expected below are those of the list.
    computer.emit('profiles.onChanged', { ...active.value, name: 'Tour 1', updatedAt: 1 })
  })
  const names = () => page.getByRole('list', { name: 'Profiles' }).locator('b').allInnerTexts()
  await button(page, 'Delete Tour').waitFor()
  expect(await names()).toEqual(['Tour', 'acoustic', 'Brass'])
  expect(await page.getByText('Updated').count()).toBe(1)
  // The active profile can't be deleted.
  expect(await button(page, 'Delete Tour').isDisabled()).toBe(true)

  await button(page, 'New profile').click()
  // Blanks alone don't count as a name.
  await page.getByLabel('Profile name').fill('  ')
  expect(await button(page, 'Create').isDisabled()).toBe(true)
  await page.getByLabel('Profile name').fill(' Club ')
  await choose(page, 'Start from', 'Copy of Brass')
  await button(page, 'Create').click()
  await page.getByText('Could not create profile: Source profile not found').waitFor()
  // The refusal has left the dialog open, so only the source needs to be chosen again; the name is
  // still there and Enter is enough.
  await choose(page, 'Start from', 'Copy of acoustic')
  await page.getByLabel('Profile name').press('Enter')
  await expect.poll(names).toEqual(['Tour', 'acoustic', 'Brass', 'Club'])

  await button(page, 'Activate Club').click()
  await button(page, 'Cancel').click()
  await button(page, 'Activate Club').click()
  await button(page, 'Activate').click()
  await page.getByText('Active profile: Club').waitFor()
  // Before, "Tour" was the active profile; now that "Club" is, it can be activated again.
  expect(await button(page, 'Activate Tour').isEnabled()).toBe(true)
})

test('a saved console is put right, and only one connects at startup', async () => {
  const page = await windows.open('/settings?tab=consoles')
  await page.getByText('No saved consoles yet.').waitFor()
  await page.evaluate(async () => {
    const active = await computer.api.profiles.getActive()
    if (!active.ok) throw new Error('no profile')
    // Two consoles of which FOH alone connects at startup, so that the choice can be moved to the
    // other one.
    const connections = ['FOH', 'MONS'].map((name, at) => ({
      id: name,
      name,
      host: `10.0.0.${at}`,
      port: 2223,
      autoConnect: name === 'FOH',
      lastKnownSerial: name,
    }))
    computer.emit('profiles.onChanged', { ...active.value, connections })
  })
  await button(page, 'Edit MONS').click()
  const [name, host, port] = ['Name', 'Host / IP', 'Port'].map((label) => page.getByRole('textbox', { name: label }))
  // The order matters: each field is left with a valid text before the next one is tried, so the
  // state of Save depends on the field in hand alone. The last valid texts are also what gets
  // saved. 65536 and 0 lie just outside the ports 1 to 65535, and of "port 2224" the digits
  // remain.
  for (const [field, text, valid] of [
    [name, ' ', false],
    [name, ' Monitors ', true],
    [host, ' wing_2 ', false],
    [host, ' wing-2.local ', true],
    [port, '65536', false],
    [port, '0', false],
    [port, 'port 2224', true],
  ] as const) {
    await field?.fill(text)
    // The text is compared along with the result, so a failure tells which entry it was.
    expect([text, await button(page, 'Save').isEnabled()]).toEqual([text, valid])
  }
  await page.getByLabel('Connect automatically at startup').check()
  await button(page, 'Save').click()
  await page.getByText('wing-2.local:2224').waitFor()
  // Ticking MONS has to take the mark from FOH in the same save. The serials stay as they were,
  // although name, host and port of MONS have changed.
  expect((await saves(page)).at(-1)?.connections).toEqual([
    { id: 'FOH', name: 'FOH', host: '10.0.0.0', port: 2223, autoConnect: false, lastKnownSerial: 'FOH' },
    { id: 'MONS', name: 'Monitors', host: 'wing-2.local', port: 2224, autoConnect: true, lastKnownSerial: 'MONS' },
  ])
  await button(page, 'Remove FOH').click()
  await button(page, 'Remove').click()
  await button(page, 'Remove FOH').waitFor({ state: 'detached' })
  expect(await page.getByRole('list', { name: 'Saved consoles' }).locator('b').allInnerTexts()).toEqual(['Monitors'])
})

/** What a tablet's camera makes of the code. */
async function scan(page: Page): Promise<string> {
  // Draws the page's SVG onto a canvas and returns its pixels. This part needs the browser; the
  // decoding happens afterwards in the test's process.
  const picture = await page.getByRole('img', { name: /^QR code for/ }).evaluate(async (code) => {
    const image = new Image()
    image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(code))}`
    // Without waiting for the image to be decoded, the canvas could stay white.
    await image.decode()
    const size = 200
    const pen = new OffscreenCanvas(size, size).getContext('2d')
    if (!pen) throw new Error('no canvas')
    pen.fillStyle = '#fff'
    // A white ground with a margin of 20 pixels on each side, so the code itself is 200 - 40 = 160
    // wide. Readers need a light border to find a QR code.
    pen.fillRect(0, 0, size, size)
    pen.drawImage(image, 20, 20, size - 40, size - 40)
    // Spread into a plain array, which survives the way out of the page; the bytes are put
    // together again before decoding.
    return { width: size, height: size, data: [...pen.getImageData(0, 0, size, size).data] }
  })
  return decodeQR({ ...picture, data: Uint8Array.from(picture.data) })
}

test('tablets are let in on a port that is typed, and find the computer by the code of the chosen address', async () => {
  const page = await windows.open('/settings')
  await page.evaluate(() => {
    const status = { enabled: false, port: 8223, running: false, urls: [], devices: [] }
    computer.answer({
      remote: {
        get: async () => ({ ok: true, value: status }),
        // Answers with the settings it was given and with two addresses on the chosen port, so the
        // QR code can be checked against what was typed.
        setConfig: async (config) => ({
          ok: true,
          value: {
            ...status,
            ...config,
            running: true,
            urls: [20, 21].map((at) => `http://10.0.0.${at}:${config.port}`),
          },
        }),
      },
    })
  })
  await page.getByRole('tab', { name: 'Tablets' }).click()
  const port = page.getByLabel('Port')
  await port.fill('80a')
  await page.getByText('1024–65535').waitFor()
  await port.fill('9000')
  await button(page, 'Use port 9000').waitFor()
  // The button for the new port is left alone: switching on has to take the typed port along, in
  // one single call.
  await page.getByLabel('Allow tablets to connect').check()
  expect(await page.evaluate(() => computer.calls('remote.setConfig'))).toEqual([[{ enabled: true, port: 9000 }]])
  // Until an address is chosen, the code stands for the first one.
  expect(await scan(page)).toBe('http://10.0.0.20:9000')
  await button(page, '10.0.0.21:9000').click()
  expect(await scan(page)).toBe('http://10.0.0.21:9000')

  await page.evaluate(() => {
    const devices = [{ id: 'a', name: 'iPad', pairedAt: 1, connected: true, userName: 'Max', address: '10.0.0.9' }]
    // Enabled but not running, with an error: the page has to show the fault and still list the
    // device.
    computer.emit('remote.onStatus', {
      enabled: true,
      port: 9000,
      running: false,
      error: 'Port taken',
      urls: [],
      devices,
    })
  })
  await page.getByText('Connected as Max · 10.0.0.9').waitFor()
  await page.getByText('Port taken').waitFor()
  // With the field empty there is no typed port to send, so switching off must use 9000, the last
  // one in force.
  await port.fill('')
  // A plain click, because uncheck insists that the box changes at once, and here a question comes
  // first.
  await page.getByLabel('Allow tablets to connect').click()
  await button(page, 'Disconnect').click()
  expect(await page.evaluate(() => computer.calls('remote.setConfig').at(-1))).toEqual([{ enabled: false, port: 9000 }])
})

test('preferences are saved as a whole, keep what is edited meanwhile, and give way to newer ones once reverted', async () => {
  const page = await windows.open('/settings?tab=preferences')
  await page.evaluate(() => {
    computer.answer({
      profiles: {
        // Leaves the save open until the page gets a "stored" event, so that something can be
        // edited while it is under way.
        save: (profile) =>
          new Promise((resolve) =>
            addEventListener('stored', () => resolve({ ok: true, value: profile }), { once: true }),
          ),
      },
    })
  })
  const latency = page.getByLabel('Show latency')
  const traffic = page.getByLabel('Log OSC traffic')
  await latency.uncheck()
  await button(page, 'Save preferences').click()
  // Edited after the click on save: it must be missing from this save, but stay ticked on the
  // page.
  await traffic.check()
  await expect.poll(() => saves(page)).toHaveLength(1)
  await page.evaluate(() => dispatchEvent(new Event('stored')))
  // The first save is done, and the button is available again because the later edit still waits
  // to be saved.
  await expect.poll(() => button(page, 'Save preferences').isEnabled()).toBe(true)
  expect([await latency.isChecked(), await traffic.isChecked()]).toEqual([false, true])
  expect((await saves(page))[0]?.preferences).toMatchObject({ showLatency: false, logOscTraffic: false })

  // Plays a newer version from elsewhere. It is built on the first saved profile and differs in
  // showLatency alone.
  const change = (showLatency: boolean) =>
    page.evaluate((value) => {
      const [profile] = computer.calls('profiles.save')[0] ?? []
      if (!profile) throw new Error('nothing saved')
      const preferences = { ...profile.preferences, showLatency: value }
      computer.emit('profiles.onChanged', { ...profile, preferences })
    }, showLatency)
  await change(true)
  // The untouched field follows the newer version, while the edited one keeps the user's tick.
  expect([await latency.isChecked(), await traffic.isChecked()]).toEqual([true, true])
  await page.getByRole('tab', { name: 'Themes' }).click()
  await page.getByText('What you have entered hasn’t been saved.').waitFor()
  await button(page, 'Cancel').click()
  await button(page, 'Revert').click()
  // Revert goes back to the newest known version, not to the one the page opened with: latency is
  // on as announced, and the unsaved tick for traffic is gone.
  expect([await latency.isChecked(), await traffic.isChecked()]).toEqual([true, false])
  await change(false)
  // Nothing is edited any more, so a newer version is taken over without a question.
  await expect.poll(() => latency.isChecked()).toBe(false)
  await page.getByText('All changes saved.').waitFor()

  await page.evaluate(() => computer.emit('connection.onState', { status: 'connected', latencyMs: 7 }))
  // Proves that the connection event has arrived; only then does the missing "7.0 ms" show that
  // the preference hides it.
  await page.getByRole('button', { name: 'Connection: Connected' }).waitFor()
  expect(await page.getByText('7.0 ms').count()).toBe(0)
  // No new connection event follows, so the value received earlier must have been kept and appear
  // as soon as the preference allows it.
  await change(true)
  await page.getByText('7.0 ms').waitFor()
})
