/*
 * Plays whole evenings with scenes, patch lists and the mixer through a browser page. Tests that
 * call startDesk run against an emulated console: surfaceSet is a hand at the desk, getValue tells
 * what has arrived there, and calls on corvane inside page.evaluate act as a second person beside
 * the clicks. Tests that call windowOpener have no console; there the page's global computer gives
 * scripted answers, sends events and records calls. Desk, app and page learn of a change one after
 * the other, so steps wait for a visible sign before the next one relies on it.
 */
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ConsoleLibraryState } from '../../src/shared/domain/consoleLibrary'
import { FULL_SCENE_SCOPE } from '../../src/shared/domain/scenes'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { ADMIN_POLICY, type PermissionPolicy } from '../../src/shared/permissions/permissions'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { openAtDesk, startDesk } from '../atDesk'
import { press } from '../hands'
import { windowOpener } from '../window/openWindow.mjs'

/**
 * Exists in the page, not in the test's own process, so it can be used only inside callbacks given
 * to page.evaluate.
 */
declare const corvane: CorvaneApi

/**
 * Goes to the tab by clicks, as a user would, and hands back just the page; the desk stays with
 * the caller, who goes on turning its knobs.
 */
async function openScenes(desk: WingEmulator, tab: string) {
  const { page } = await openAtDesk(desk)
  await page.getByRole('link', { name: 'Scenes' }).click()
  await page.getByRole('tab', { name: tab }).click()
  return page
}

/**
 * Questions can lie on top of each other, and the last dialog is the topmost. The exact name keeps
 * "Recall" from also matching a longer label such as "Recall Opener".
 */
const agree = (page: Page, name: string) =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click()

/**
 * Differs from the administrator's policy in its role alone. Each test narrows it by one deny or
 * one scope, so what is then missing on the page comes from that narrowing.
 */
const ENGINEER: PermissionPolicy = { ...ADMIN_POLICY, role: 'engineer' }

/**
 * Adds Kim to the active profile and makes her the current user. The policy travels as an argument
 * because the callback runs in the browser and cannot see variables of the test. The closing wait
 * expects the role "engineer", so a policy with another role would time out here.
 */
async function signInKim(page: Page, policy: PermissionPolicy) {
  await page.evaluate(async (policy) => {
    const active = await corvane.profiles.getActive()
    if (!active.ok) throw new Error(active.error.message)
    // The list of users is handed over whole, so those already there have to be carried along.
    await corvane.profiles.save({ ...active.value, users: [...active.value.users, { id: 'kim', name: 'Kim', policy }] })
    await corvane.profiles.switchUser('kim')
  }, policy)
  await page.getByText('Kim · engineer').waitFor()
}

test('a scene brings the console back, whole or by section, and goes when it is deleted', async () => {
  const desk = await startDesk()
  const page = await openScenes(desk, 'Local scenes')
  // Fader and name belong to different sections, so the pair shows afterwards which part of a
  // scene has come back.
  const put = (fader: number, name: string) => {
    desk.surfaceSet('/ch/1/fdr', fader)
    desk.surfaceSet('/ch/1/name', name)
  }
  // Polls because a recall reaches the desk some time after the click. Both values are compared
  // together, so a recall that has brought back half of them doesn't pass.
  const isAt = (fader: number, name: string) =>
    expect.poll(() => [desk.getValue('/ch/1/fdr'), desk.getValue('/ch/1/name')]).toEqual([fader, name])

  put(-10, 'Kick')
  // The app must have heard of both values before the scene is saved; otherwise it could store
  // what the channel held before.
  await expect
    .poll(() => page.evaluate(() => corvane.params.getSnapshot()))
    .toMatchObject({
      value: { values: { 'ch.1/fader': -10, 'ch.1/name': 'Kick' } },
    })
  await press(page, 'Save new scene')
  await page.getByRole('textbox', { name: 'Scene name' }).fill('Opener')
  // A colleague who only saves as well is no reason to refuse it.
  await page.evaluate((scope) => corvane.scenes.save({ name: 'Copy', scope }), FULL_SCENE_SCOPE)
  await agree(page, 'Save scene')
  await page.getByText('Saved scene "Opener"').waitFor()

  // Moves both values away from the scene, -10 to -30 and "Kick" to "Snare", so that a recall has
  // something to bring back in either section.
  put(-30, 'Snare')
  await press(page, 'Choose')
  const fromInputs = page.getByText('Strips that take their names from their inputs get them back only with Routing.')
  await page.getByRole('checkbox', { name: /^Routing/ }).uncheck()
  // isVisible answers at once and doesn't wait. Routing is off already, but no strip takes its
  // name from its input yet, so there is nothing to warn of.
  expect(await fromInputs.isVisible()).toBe(false)
  // The second condition for the note: with this set and Routing left out, it has to appear
  // without the choice being touched again.
  desk.surfaceSet('/ch/2/clink', 1)
  await fromInputs.waitFor()
  await press(page, 'None')
  await page.getByRole('checkbox', { name: /^Mix/ }).check()
  // With Mix alone, no names are going to be recalled, so the note would be pointless although the
  // strip is still linked.
  expect(await fromInputs.isVisible()).toBe(false)
  // Between two bands, the next one's list is looked at before the recall.
  for (const name of ['Patch lists', 'Local scenes']) await page.getByRole('tab', { name }).click()
  await press(page, 'Recall Opener')
  await page.getByText('Only these sections will be recalled: Mix.').waitFor()
  await agree(page, 'Recall')
  // The fader is back at -10 from the scene, while the name keeps the later "Snare" because it
  // isn't part of Mix.
  await isAt(-10, 'Snare')

  // The fader is right already, so this time it is the name's return to "Kick" that proves the
  // whole scene was recalled.
  await press(page, 'Choose')
  await press(page, 'All')
  await press(page, 'Recall Opener')
  await agree(page, 'Recall')
  await isAt(-10, 'Kick')
  await page.getByRole('listitem').getByText('Last recalled').waitFor()

  // A guest loads his show from a tablet while the house is about to keep its own.
  await press(page, 'Overwrite Opener')
  // Runs while the question about Opener is open. Recalling Guest changes what the console is on,
  // so the yes that follows must lead to a second question instead of a save.
  await page.evaluate(async () => {
    const guest = await corvane.scenes.save({ name: 'Guest', scope: { sections: ['mix'], strips: 'all' } })
    if (!guest.ok) throw new Error(guest.error.message)
    await corvane.scenes.recall({ id: guest.value.id, confirmed: true })
  })
  await agree(page, 'Overwrite')
  await page.getByText('The console has moved on since you began and is on “Guest”. Save that as “Opener”?').waitFor()
  // The first Cancel closes the question on top, the second the one about overwriting beneath it.
  await agree(page, 'Cancel')
  await agree(page, 'Cancel')

  await press(page, 'Delete Opener')
  // Saves Opener over itself behind the open question. The yes was meant for the earlier state and
  // must be refused. Were Opener not found, nothing would be saved and the wait for the message
  // below would time out.
  await page.evaluate(async () => {
    const listed = await corvane.scenes.list()
    const opener = listed.ok && listed.value.find(({ name }) => name === 'Opener')
    if (opener) await corvane.scenes.save({ ...opener, overwrite: true })
  })
  await agree(page, 'Delete')
  await page.getByText('Somebody has changed “Opener” meanwhile').waitFor()

  // Opener is still there after the refused yes. Asked anew, the question refers to its present
  // state, so now the same answer deletes it.
  for (const scene of ['Copy', 'Guest', 'Opener']) {
    await press(page, `Delete ${scene}`)
    await agree(page, 'Delete')
    await page.getByRole('button', { name: `Delete ${scene}` }).waitFor({ state: 'detached' })
  }
  await page.getByText('No scenes saved yet.').waitFor()
  await page.getByRole('link', { name: 'Mixer' }).click()
  // The scene recalled last has been deleted, so the mixer must not go on naming it.
  await page.getByRole('button', { name: 'Recall scene (current: No scene)' }).waitFor()
})

test('the question before a blank that an outage has cut short goes once the console is blank, whoever has finished it', async () => {
  const desk = await startDesk()
  const page = await openScenes(desk, 'Local scenes')
  // Starts from an open fader, so that -144 further down can only come from the blanking.
  desk.surfaceSet('/ch/1/fdr', 0)
  await press(page, 'Blank console…')
  await page.getByRole('checkbox', { name: /^I understand/ }).check()
  await agree(page, 'Blank console')
  // Looks every millisecond to catch the blanking while it is under way. With a slower look it
  // could be complete before the desk is paused, and there would be no outage to test.
  await vi.waitFor(() => expect(desk.getValue('/ch/1/fdr')).toBe(-144), { interval: 1, timeout: 10_000 })
  desk.setPaused(true)
  await page.getByText(/^The console stopped answering/).waitFor()
  expect(await page.getByRole('dialog').count()).toBe(1)
  desk.setPaused(false)
  // Finishes the blanking past the open dialog, as another client would, and then counts the
  // dialogs. It is called again and again because the first calls may come before the desk answers
  // again; their results are ignored, since only the vanished question matters.
  const finished = async () => {
    await page.evaluate(() => corvane.scenes.finish())
    return page.getByRole('dialog').count()
  }
  await expect.poll(finished, { timeout: 20_000 }).toBe(0)
})

test('a pasted input list names the inputs of both desks, however they are patched', async () => {
  const [foh, monitors] = [await startDesk({ serial: 'FOH' }), await startDesk({ serial: 'MONITORS' })]
  // On the monitor desk channel 1 takes input 3, at FOH it stays on input 1. A name written to the
  // same input number on both desks would therefore land wrong on one of them.
  monitors.surfaceSet('/ch/1/in/conn/grp', 'LCL')
  monitors.surfaceSet('/ch/1/in/conn/in', 3)
  const page = await openScenes(foh, 'Patch lists')
  await page.evaluate((port) => corvane.linked.link({ host: '127.0.0.1', port }), monitors.port)

  // Somebody saves one on a tablet.
  await page.evaluate(() => corvane.patchLists.save({ name: 'Tour', lines: [] }))
  // The page was already open when the list was saved elsewhere, so finding this button shows that
  // it appears without a reload.
  await press(page, 'Delete Tour')
  await agree(page, 'Delete')

  await press(page, 'New list')
  // Typed without choosing a field, which also tests the focus: it starts in the list's name, and
  // each Enter moves on, first to input 1 and then to input 2, where "Talk" ends up.
  await page.keyboard.type('Festival')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Talk')
  // Two ways out of the editor, the Escape key and the browser's back. Each has to ask first, and
  // Cancel must leave the typed text in its field.
  for (const leave of [() => page.keyboard.press('Escape'), () => page.evaluate(() => history.back())]) {
    await leave()
    await page.getByText('What you have entered hasn’t been saved.').waitFor()
    await agree(page, 'Cancel')
    expect(await page.getByRole('textbox', { name: 'Input 2 name' }).inputValue()).toBe('Talk')
  }
  await press(page, 'Paste a list…')
  // The number picks the line, and ", 48V" is read as phantom power, not as part of the name.
  // "Snare Top" takes the place of "Talk" at input 2.
  await page.getByRole('textbox', { name: 'Paste the input list' }).fill('1. Kick In\n2. Snare Top, 48V')
  await press(page, 'Use these lines')
  await agree(page, 'Save')

  await page.getByRole('button', { name: 'Copy names to MONS' }).waitFor()
  await press(page, 'Apply')
  await press(page, 'Both')
  await page.getByRole('table', { name: 'What changes on MONS' }).waitFor()
  // The list asks for 48V once, but the snare has an input of its own on each desk, which makes
  // two.
  await page.getByRole('checkbox', { name: /48V as listed: on at 2 inputs/ }).check()
  // Her fader is down, but a wedge takes her before it.
  foh.surfaceSet('/ch/2/send/1/on', 1)
  foh.surfaceSet('/ch/2/send/1/lvl', 0)
  foh.surfaceSet('/bus/1/fdr', 0)
  await page.getByText(/Open now: CH 2.*48V thumps/).waitFor()
  // A warning of its own for the linked desk: muting there takes away this one, whatever is still
  // open at FOH.
  const atMonitors = page.getByText(/Not muted at MONS: CH 2\. Mute there first/)
  await atMonitors.waitFor()
  monitors.surfaceSet('/ch/2/mute', 1)
  await atMonitors.waitFor({ state: 'detached' })
  // Somebody patches it anew: another microphone must get neither the name nor the 48V unseen.
  foh.surfaceSet('/ch/2/in/conn/in', 5)
  // Waits until the plan shows the new input, so that the following yes is given to the new plan
  // while the tick for 48V still dates from the old one.
  await page.getByRole('table', { name: 'What changes on FOH' }).getByText('LCL 5').waitFor()
  // Two names and one 48V for each desk: (2 + 1) × 2 = 6. This first yes is turned down because of
  // the repatched input.
  await agree(page, 'Apply 6 changes')
  await page.getByText('The console has changed since you ticked 48V.').waitFor()
  monitors.surfaceSet('/ch/2/in/conn/in', 4)
  // Asks the app, not the emulator, because the next refusal depends on the app having noticed
  // input 4 on the linked desk.
  const snare = () => page.evaluate(() => corvane.linked.getValues(['ch.2/input.source.index']))
  await vi.waitFor(async () => expect(await snare()).toMatchObject({ value: { 'ch.2/input.source.index': 4 } }))
  await agree(page, 'Apply 6 changes')
  await page.getByText('MONS has changed since it was read.').waitFor()
  // The refused yes must have written nothing, not even to the desk that hadn't changed since.
  expect(foh.getValue('/io/in/LCL/5/vph')).toBe(0)
  await agree(page, 'Apply 6 changes')
  await page.getByText('Applied “Festival” · FOH: 3 · MONS: 3').waitFor()
  // Names go to the inputs that the channels use now: 1 and 5 at FOH, 3 and 4 at the monitors. The
  // first plan would have named input 2 for the snare on both.
  expect([1, 5].map((input) => foh.getValue(`/io/in/LCL/${input}/name`))).toEqual(['Kick In', 'Snare Top'])
  expect([3, 4].map((input) => monitors.getValue(`/io/in/LCL/${input}/name`))).toEqual(['Kick In', 'Snare Top'])
  expect([foh.getValue('/io/in/LCL/5/vph'), monitors.getValue('/io/in/LCL/4/vph')]).toEqual([1, 1])

  // Planned for the input before, as in the moment in which somebody patches.
  const late = { key: 'ch.2/preamp.phantom', value: false, input: 'in.LCL.2' } as const
  const written = await page.evaluate((change) => corvane.linked.set([change]), late)
  expect(written).toMatchObject({ value: { applied: 0, missing: [late.key] } })
  expect(monitors.getValue('/io/in/LCL/4/vph')).toBe(1)

  // What was planned for one desk must not reach the other.
  await press(page, 'Apply')
  await page.getByRole('dialog').waitFor()
  // Exchanges the two desks while the plan is open; the dialog has to go by itself, as its yes
  // would now be for the wrong desk.
  await page.evaluate(() => corvane.linked.swap())
  await page.getByText('Apply “Festival”').waitFor({ state: 'detached' })
})

test('a guest’s input list counts what he may change, and is not called applied while the rest is missing', async () => {
  const page = await openScenes(await startDesk(), 'Patch lists')
  // Saved before Kim signs in, so her restricted rights play no part in it.
  await page.evaluate(async () => {
    await corvane.patchLists.save({ name: 'Owls', lines: [{ name: 'Kick', phantom: true }] })
  })
  await signInKim(page, { ...ENGINEER, deny: ['preamp.edit'] })
  await press(page, 'Apply')
  // One line makes two changes, a name and 48V. Once 48V is ticked, one is counted as left out and
  // one remains to apply, and the final message has to mention both.
  await page.getByRole('checkbox', { name: /48V as listed/ }).check()
  await page.getByText('1 change left out').waitFor()
  await agree(page, 'Apply 1 change')
  await page.getByText('“Owls” isn’t applied in full · FOH: 1 (1 not permitted)').waitFor()
})

test('who sees no AUX strips reads which of them a scene that he saves will open', async () => {
  const desk = await startDesk()
  const page = await openScenes(desk, 'Local scenes')
  // A named strip with an open fader: this is what the note has to call open later.
  desk.surfaceSet('/aux/1/name', 'Guest')
  desk.surfaceSet('/aux/1/fdr', 0)
  const note = page.getByText('Strips that aren’t yours are saved')
  await press(page, 'Save new scene')
  // Makes sure that the dialog is there. count doesn't wait, so without this step it would give 0
  // merely because nothing had opened yet.
  await page.getByRole('textbox', { name: 'Scene name' }).waitFor()
  expect(await note.count()).toBe(0)
  await agree(page, 'Cancel')

  // AUX is missing from the visible kinds, so AUX 1 disappears for Kim although a scene still
  // stores it.
  await signInKim(page, { ...ENGINEER, scope: { ...ENGINEER.scope, visibleKinds: ['ch', 'main'] } })
  await press(page, 'Save new scene')
  // Both texts must be found in the same element, which ties the open strip to this very note.
  await note.and(page.getByText('as they are now, too; open: AUX 1 · Guest.')).waitFor()
  desk.surfaceSet('/aux/1/mute', 1)
  // Ends with a full stop where the earlier text went on after a semicolon, so it matches only
  // once the muted strip is no longer listed.
  await note.and(page.getByText('as they are now, too.')).waitFor()
})

test('a yes to the next console scene loads nothing once the desk has moved on', async () => {
  const windows = await windowOpener()
  // Registered before anything is opened, so the windows are closed even when a later step fails.
  onTestFinished(() => windows.close())
  const page = await windows.open('/scenes?tab=console')
  const names = ['Intro', 'Verse', 'Outro']
  // Scene numbers start at 1, positions in the array at 0: "Verse" at position 1 becomes scene 2.
  const scenes = names.map((name, at) => ({ index: at + 1, name }))
  const playing = (activeIndex: number): ConsoleLibraryState => {
    return { supported: true, showOpen: true, show: 'Tour', scenes, activeIndex, updatedAt: activeIndex }
  }
  await page.evaluate((library) => {
    computer.emit('connection.onState', { status: 'connected' })
    computer.emit('library.onState', library)
  }, playing(1))
  await press(page, 'GO next')
  await page.getByText('Load "Verse" (scene 2) on the console now?').waitFor()
  // It shows only when the console is asked.
  await page.evaluate((library) => {
    computer.answer({ library: { refresh: async () => ({ ok: true, value: library }) } })
  }, playing(2))
  await agree(page, 'GO next')
  await page.getByText('The console has moved on since you were asked').waitFor()
  expect(await page.evaluate(() => computer.calls('library.step'))).toEqual([])

  // The page now knows that "Verse" is playing. The same yes goes through, and the record holds
  // this one step and no trace of the earlier attempt.
  await press(page, 'GO next')
  await agree(page, 'GO next')
  expect(await page.evaluate(() => computer.calls('library.step'))).toEqual([['next', true]])
})

test('the mixer names the song that was loaded last, and says where its arrow and a recall really lead', async () => {
  const desk = await startDesk()
  const { page } = await openAtDesk(desk)
  await page.getByRole('link', { name: 'Mixer' }).click() // which page is open depends on how soon the console was there
  const current = (name: string) => page.getByRole('button', { name: `Recall scene (current: ${name})` })
  await page.evaluate(async () => {
    const scope = { sections: ['mix' as const, 'preamp' as const, 'routing' as const], strips: 'all' as const }
    await corvane.scenes.save({ name: '2 Ballad', scope })
    // Comes after the save, so the mixer begins with the console's scene as the current one and
    // not with the new local scene.
    await corvane.library.recall(1, true)
    const active = await corvane.profiles.getActive()
    if (!active.ok) throw new Error(active.error.message)
    // Without the question, the click in the menu below loads the scene straight away.
    const preferences = { ...active.value.preferences, confirmSceneRecall: false }
    await corvane.profiles.save({ ...active.value, preferences })
  })
  await current('1. Soundcheck').click()
  await page.getByRole('menuitem', { name: '2 Ballad' }).click()
  await current('2 Ballad').waitFor()
  await page.reload() // as on a tablet that comes later
  await current('2 Ballad').waitFor()
  await page.evaluate(async () => {
    const listed = await corvane.scenes.list()
    // Renames the one scene there is. The mixer has to follow, as it is still the scene loaded
    // last, whatever it is called.
    if (listed.ok) await corvane.scenes.rename(`${listed.value[0]?.id}`, '2 Waltz') // by somebody else
  })
  await current('2 Waltz').waitFor()

  // The arrow steps through the console's own list. That still stands at scene 1, so "Verse" comes
  // next although the mixer names a local scene.
  await press(page, 'GO next scene')
  await page
    .getByRole('dialog')
    .getByText(/Load "Verse".* not the local scene after “2 Waltz”/)
    .waitFor()
  await agree(page, 'Cancel')
  // Whoever loads another one at the desk.
  await page.evaluate(() => corvane.library.recall(3, true))
  await current('3. Chorus').waitFor()

  // Gives the channel another source and mutes it through its group, so recalling the scene would
  // open something and change a source. The question must name both beforehand.
  desk.surfaceSet('/ch/1/in/conn/in', 2)
  desk.surfaceSet('/ch/1/tags', '#M1')
  desk.surfaceSet('/mgrp/1/mute', 1)
  // Shows that the page knows of the muted group; the recall question could otherwise be built on
  // the older state.
  await page.getByRole('button', { name: /^Mute group 1/, pressed: true }).waitFor()
  await page.getByRole('link', { name: 'Scenes' }).click()
  await press(page, 'Recall 2 Waltz')
  // \s also matches line breaks and non-breaking spaces, so the layout of the question doesn't
  // matter, but its order does.
  const brings = /Opens\s*Mute\sgroup\s1.*Source\s*CH\s1\s·\sChorus\sKick/
  await page.getByRole('dialog').getByText(brings).waitFor()
  await agree(page, 'Cancel')
  // Corrected in the break, the song would begin in silence.
  desk.surfaceSet('/main/1/mute', 1)
  await press(page, 'Overwrite 2 Waltz')
  // Overwriting now would store the two mutes. This yes therefore leads to a further dialog that
  // names them, and its text must end with the mute group.
  await agree(page, 'Overwrite')
  await page
    .getByRole('dialog')
    .getByText(/Muted again: MAIN 1.*, Mute group 1$/)
    .waitFor()
})

test('whoever saves right after a cue may close the box and mute what whistles; the scene is saved all the same', async () => {
  const windows = await windowOpener()
  onTestFinished(() => windows.close())
  const page = await windows.open('/scenes')
  await page.evaluate(() => {
    const saved = { id: 'a', source: 'local' as const, createdAt: 1, updatedAt: 1 }
    // Holds back the answer to a save until the page gets a "read" event, which makes the time
    // between click and answer as long as the test needs. One event releases the saves that are
    // waiting at that moment.
    const isRead = () => new Promise((resolve) => addEventListener('read', resolve, { once: true }))
    computer.answer({
      scenes: { save: ({ name, scope }) => isRead().then(() => ({ ok: true, value: { ...saved, name, scope } })) },
    })
    computer.emit('connection.onState', { status: 'connected' })
  })
  const read = () => page.evaluate(() => dispatchEvent(new Event('read')))
  await press(page, 'Save new scene')
  await page.getByRole('textbox', { name: 'Notes' }).fill('Capo 2')
  await page.getByRole('textbox', { name: 'Scene name' }).fill('Ballad')
  await page.keyboard.press('Enter')
  // This button tells that the save is under way, so the Escape that follows closes the box and
  // doesn't throw away an entry.
  await page.getByRole('button', { name: 'Close', exact: true }).waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // The answer arrives only after the box has gone; the message must still appear.
  await read()
  await page.getByText('Saved scene "Ballad"').waitFor()

  await page.getByRole('link', { name: 'Mixer' }).click()
  // A locator searches anew at each use, so this one also finds the field of the second box
  // further down.
  const name = page.getByRole('textbox', { name: 'Snippet name' })
  await press(page, 'Quick save')
  await name.press('Enter')
  await page.getByRole('button', { name: 'Saving…' }).waitFor()
  await page.keyboard.press('Escape')
  await name.waitFor({ state: 'detached' })
  await press(page, 'Quick save')
  // The first snippet is still unanswered, yet its name already counts as taken; otherwise
  // "Snippet 1" would be offered twice.
  expect(await name.inputValue()).toBe('Snippet 2')
  await name.fill('Next')
  await read()
  await page.getByText('Saved a part as "Snippet 1"').waitFor()
  // The late answer belongs to the first box and must neither close the second one nor replace
  // what was typed there.
  expect(await name.inputValue()).toBe('Next')
})

test('the mixer’s list tells that scenes are still being read, finds one by its typed name, and keeps its rows in place', async () => {
  const windows = await windowOpener()
  onTestFinished(() => windows.close())
  const page = await windows.open('/mixer')
  await page.evaluate(() => {
    // A promise that doesn't settle keeps the list loading for as long as the test looks at it.
    computer.answer({ scenes: { list: () => new Promise(() => {}) } })
    computer.emit('connection.onState', { status: 'connected' })
  })
  const openList = () => press(page, 'Recall scene (current: No scene)')
  await openList()
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['Loading scenes…'])
  await page.keyboard.press('Escape')

  // Changes what the computer will answer and then announces a change, which makes the page fetch
  // the list again. Without the event the new answer would go unnoticed.
  const holds = (...names: string[]) =>
    page.evaluate((names) => {
      const value = names.map((name) => ({
        id: name,
        name,
        source: 'local' as const,
        createdAt: 1,
        updatedAt: 1,
        scope: { sections: ['mix' as const], strips: 'all' as const },
      }))
      computer.answer({ scenes: { list: async () => ({ ok: true, value }) } })
      computer.emit('scenes.onChanged', undefined)
    }, names)
  await holds('Cue 1', 'Cue 12')
  await openList()
  await page.getByRole('menuitem', { name: 'Cue 12' }).waitFor()
  await page.keyboard.type('cue')
  // Quick fingers press the next key before they have left the last one.
  await page.keyboard.down(' ')
  await page.keyboard.down('1')
  await page.keyboard.up(' ')
  await page.keyboard.up('1')
  await page.keyboard.type('2')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').getByText('Recall scene "Cue 12"?').waitFor()
  await agree(page, 'Cancel')

  // What a colleague saves meanwhile must not push the song away from under the finger.
  await openList()
  // "Ballad" comes first in the answer but has to appear last in the open menu, so the rows
  // already shown keep their places.
  await holds('Ballad', 'Cue 1', 'Cue 12')
  await page.getByRole('menuitem', { name: 'Ballad' }).waitFor()
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['Cue 1', 'Cue 12', 'Ballad'])

  // Control moves to the other desk, where the next tap would load the song.
  await page.evaluate(() => {
    // Two identities in turn: whatever the page knew before, the second serial is a change from
    // the first and has to close the menu.
    for (const serial of ['FOH', 'MONS']) {
      const identity = { family: 'wing' as const, name: serial, ip: '', model: 'ngc-full', serial, firmware: '3.1' }
      computer.emit('connection.onState', { status: 'connected', identity })
    }
  })
  await page.getByRole('menu').waitFor({ state: 'detached' })
})
