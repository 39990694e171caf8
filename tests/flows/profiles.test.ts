/*
 * Runs the application against an emulated desk and takes one profile through its whole life in
 * the settings. The page first starts to record each connection status, then Default is copied to
 * Club, which is changed, exported, deleted and imported again. The recorded list then proves that
 * the desk stayed connected throughout. The last part gives Club two users with PINs and checks
 * who can come back from it to switch again.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { openAtDesk, startDesk } from '../atDesk'

declare const corvane: CorvaneApi
/**
 * Lives in the page, not in this process: the first evaluate puts it there, and only functions
 * that run in the page can read it.
 */
declare const states: string[]

test('in the middle of a show profiles are copied, switched, exported, deleted and imported, and nothing is lost', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-profiles-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  const desk = await startDesk()
  const { app, page } = await openAtDesk(desk)
  // Has to come before the first switch of a profile, or a short loss of the connection would go
  // unheard. Changing the hash doesn't reload the page, so the listener and its list survive.
  await page.evaluate(() => {
    const heard: string[] = []
    Object.assign(globalThis, { states: heard })
    corvane.connection.onState(({ status }) => heard.push(status))
    location.hash = '#/settings?tab=profiles'
  })
  // A dialog repeats names such as "Delete", and its button comes last in the document. Without
  // exact, "Activate" would also match "Activate Club".
  const click = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const active = () =>
    page.evaluate(async () => {
      const answer = await corvane.profiles.getActive()
      if (!answer.ok) throw new Error(answer.error.message)
      // A profile that is activated takes note of this console a moment later.
      const { updatedAt: _, connections: _noted, ...profile } = answer.value
      return profile
    })
  const activate = async (name: string) => {
    await click(`Activate ${name}`)
    await click('Activate')
    await page.getByText(`Active profile: ${name}`).waitFor()
  }

  // Taken before anything is touched, as the measure for Default later on.
  const original = await active()
  await click('New profile')
  await page.getByLabel('Profile name').fill('Club')
  await page.getByRole('combobox', { name: 'Start from' }).click()
  await page.getByRole('option', { name: 'Copy of Default' }).click()
  await click('Create')
  await activate('Club')
  await page.getByRole('tab', { name: 'Preferences' }).click()
  await page.getByRole('button', { name: 'off' }).click()
  await click('Save preferences')
  await page.getByText('All changes saved.').waitFor()
  await page.getByRole('tab', { name: 'Profiles' }).click()
  const club = await active()
  expect(club).toMatchObject({ preferences: { touchMode: 'off' }, users: original.users })

  const filePath = join(folder, 'club.json')
  // The answer to the save dialog must be ready before the click that opens it. The open dialog of
  // the import further down gets filePaths, a list, instead.
  await app.answer({ filePath })
  await click('Export Club')
  await page.getByText(`Exported to ${filePath}`).waitFor()
  await activate('Default')
  // The touch mode was changed while Club was active, so none of it may have reached Default.
  expect(await active()).toEqual(original)
  await click('Delete Club')
  await click('Delete')
  await page.getByText('Deleted profile “Club”').waitFor()
  await app.answer({ filePaths: [filePath] })
  await click('Import…')
  await activate('Club')
  expect(await active()).toEqual(club)

  // The filter leaves only other states than connected, so an empty list means that no switch,
  // deletion or import has interrupted the connection.
  expect(await page.evaluate(() => states.filter((status) => status !== 'connected'))).toEqual([])
  // The way to the desk still works after all this: ch.1/fader arrives there as /ch/1/fdr.
  await page.evaluate(() => corvane.params.set([{ key: 'ch.1/fader', value: -7 }]))
  expect(desk.getValue('/ch/1/fdr')).toBe(-7)

  // The engineer is a copy of the admin with another role and stands first in the list. The
  // profile is saved before the PINs are set, since a PIN needs a user that exists.
  await page.evaluate(async () => {
    const answer = await corvane.profiles.getActive()
    if (!answer.ok) throw new Error(answer.error.message)
    const [admin] = answer.value.users
    if (!admin) throw new Error('no user')
    const lena = { ...admin, id: 'lena', name: 'Lena', policy: { ...admin.policy, role: 'engineer' as const } }
    await corvane.profiles.save({ ...answer.value, users: [lena, admin] })
    await corvane.profiles.setUserPin('lena', '2468')
    await corvane.profiles.setUserPin('admin', '1234')
  })
  await click('Activate Default')
  await page.getByText('To come back you need a PIN of “Club”').waitFor()
  await click('Activate')
  await page.getByText('Active profile: Default').waitFor()
  await click('Activate Club')
  await page.getByText('To come back you need the PIN of a user of “Club” who can switch profiles.').waitFor()
  await click('Activate')
  // The engineer's PIN is accepted, but as this role can't switch profiles, a warning comes before
  // the switch.
  await page.getByLabel('PIN', { exact: true }).fill('2468')
  await click('Activate')
  await page
    .getByText('You start as “Lena”, who can’t switch profiles. To come back you need the PIN of another user.')
    .waitFor()
  await click('Cancel')
  // Cancel has only left the warning: Default is still active, and the PIN field below is still
  // open for the admin, who gets in without a warning.
  expect((await active()).name).toBe('Default')
  await page.getByLabel('PIN', { exact: true }).fill('1234')
  await click('Activate')
  await page.getByText('Active profile: Club').waitFor()
})
