import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Profile } from '../../src/shared/schemas/profile'
import { windowOpener } from '../window/openWindow.mjs'

let windows: Awaited<ReturnType<typeof windowOpener>>
beforeAll(async () => {
  windows = await windowOpener()
})
afterAll(() => windows?.close())

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function choose(page: Page, field: string, option: string) {
  await page.getByRole('combobox', { name: field }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}

const saves = (page: Page): Promise<Profile[]> =>
  page.evaluate(() => computer.calls('profiles.save').map(([profile]) => profile))

const savedUser = async (page: Page, name: string) =>
  (await saves(page)).at(-1)?.users.find((user) => user.name === name)

test('a musician is added with one mix, and the PIN goes its own way', async () => {
  const page = await windows.open('/settings?tab=users')
  await page.evaluate(() => {
    computer.answer({
      profiles: {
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
  expect(await editor.getByRole('alert').last().innerText()).toBe('Name is required.')
  await editor.getByRole('textbox', { name: 'Name' }).fill(' Max ')
  await editor.getByLabel('PIN (optional)').pressSequentially('12x3')
  expect(await button(page, 'Add user').last().isDisabled()).toBe(true)
  await editor.getByLabel('PIN (optional)').press('4')
  await choose(page, 'Role', 'Musician')
  await editor.getByText('Nothing selected: no access.').first().waitFor()
  await choose(page, 'Send targets — selection', 'BUS 2')
  await page.keyboard.press('Escape')
  await editor.getByLabel('Deny mix.solo').check()
  await button(page, 'Add user').last().click()
  await editor.waitFor({ state: 'detached' })

  const max = await savedUser(page, 'Max')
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
  expect(await page.evaluate(() => computer.calls('profiles.setUserPin'))).toEqual([[max?.id, '1234']])
  await button(page, 'Remove PIN for Max').waitFor()
  await page.getByText('Strips: none · Sends: bus.2').waitFor()
})

test('quick clicks in the permissions all last, and nobody locks everybody out', async () => {
  const page = await windows.open('/settings?tab=users')
  await page.evaluate(async () => {
    const active = await computer.api.profiles.getActive()
    const [admin] = active.ok ? active.value.users : []
    if (!active.ok || !admin) throw new Error('no user')
    const anna = { ...admin, id: 'anna', name: 'Anna', policy: { ...admin.policy, role: 'engineer' as const } }
    computer.emit('profiles.onChanged', { ...active.value, users: [admin, anna] })
    computer.answer({
      profiles: {
        save: async (profile) => {
          await new Promise((resolve) => setTimeout(resolve, 50))
          return { ok: true, value: profile }
        },
      },
    })
  })
  const cell = (label: string) => page.getByRole('button', { name: label })
  await cell('Anna: Edit FX — allowed').click()
  await cell('Anna: Edit app settings — blocked').click()
  await cell('Anna: Edit app settings — allowed (override)').waitFor()
  expect((await savedUser(page, 'Anna'))?.policy).toMatchObject({ grant: ['settings.edit'], deny: ['fx.edit'] })

  const own = cell('Administrator: Manage users & permissions — allowed')
  await own.click()
  await page.getByText('At least one administrator who can manage users must remain.').waitFor()
  expect(await saves(page)).toHaveLength(2)

  await button(page, 'Edit Anna').click()
  await choose(page, 'Role', 'Administrator')
  await button(page, 'Save user').click()
  await own.click()
  await button(page, 'Cancel').click()
  await own.click()
  await button(page, 'Block').click()
  await page.getByRole('tab', { name: 'Preferences', selected: true }).waitFor()
  expect(await page.getByRole('tab', { name: 'Users & permissions' }).count()).toBe(0)
})
