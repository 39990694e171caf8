/*
 * Takes a typed question through the AI assistant to its effect on the console. The running
 * application asks a local messages service that plays scripted answers, a proposal comes back as
 * a card, and the card's button writes to a simulated desk whose values are then read. Answers are
 * pushed before the question that uses them, and the service has to be up before the application
 * starts. Two tests near the end open the page alone with canned results, and one starts the
 * application twice on the same data folder.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { calls, says } from '../../src/main/ai/testing/FakeClaude'
import { userWith } from '../../src/main/remote/testing/tabletOffice'
import { AI_KEY_PAGE } from '../../src/shared/buildConstants'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { AiApplyResult, AiProposal } from '../../src/shared/ipc/records'
import { removeProfile } from '../../tools/desktop-shell/runtime/removeProfile.mjs'
import { openAtDesk, startApp, startDesk } from '../atDesk'
import { press } from '../hands'
import { GOOD_KEY, startMessagesService } from '../messagesService'
import { openTablet, openVenue, pair, signIn } from '../venue'
import { windowOpener } from '../window/openWindow.mjs'

declare const corvane: CorvaneApi

/**
 * Returns once Enter is pressed, not when the answer is there, so the caller has to wait for a
 * text or a card of its own.
 */
async function ask(page: Page, text: string) {
  const field = page.getByRole('textbox', { name: 'Ask Claude' })
  await field.fill(text)
  await field.press('Enter')
}

/** The assistant's real client talks to it, in every application that is started afterwards. */
async function startService() {
  const service = await startMessagesService()
  onTestFinished(() => service.stop())
  // Stubbed rather than assigned, so that unstubAllEnvs can put the former value back and later
  // tests in this process don't inherit the address of a stopped service.
  vi.stubEnv('ANTHROPIC_BASE_URL', service.address)
  onTestFinished(() => void vi.unstubAllEnvs())
  return service
}

/**
 * The order matters: the service sets the environment that the application is started with, and
 * without a key the AI page asks for one instead of offering the question field.
 */
async function openAssistant() {
  const service = await startService()
  const desk = await startDesk()
  const { app, page } = await openAtDesk(desk)
  // Set through the page's own interface rather than the form, which has a test further down.
  // Checking the result here makes a refused key fail at this line and not later as a missing text
  // field.
  expect(await page.evaluate((key) => corvane.ai.setKey(key), GOOD_KEY)).toMatchObject({ ok: true })
  await page.getByRole('link', { name: 'AI' }).click()
  return { app, page, desk, service, claude: service.claude }
}

/**
 * Builds ch.1/preamp.gain and ch.2/preamp.gain, both at '-2.5'. Values are strings here, also for
 * numbers and switches.
 */
const gainsDown: [tool: string, input: object] = [
  'propose_changes',
  { summary: 'Gains down', changes: [1, 2].map((n) => ({ key: `ch.${n}/preamp.gain`, value: '-2.5' })) },
]

test('a request becomes a card, then values on the console, then the old ones again', async () => {
  const { page, desk, claude } = await openAssistant()
  // A function, so that a poll reads the desk anew. The addresses are those of the inputs, because
  // a preamp's gain belongs to the input that a channel is patched to.
  const gains = () => [desk.getValue('/io/in/LCL/1/g'), desk.getValue('/io/in/LCL/2/g')]
  desk.surfaceSet('/io/in/LCL/2/g', 12)
  // CH 3 now plays LCL 2 as well, so a change made for CH 2 is heard there, and the card has to
  // say so.
  desk.surfaceSet('/ch/3/in/conn/grp', 'LCL')
  desk.surfaceSet('/ch/3/in/conn/in', 2)
  // One question uses up two answers: the first calls the tool, the second is what the assistant
  // says once it has the tool's result.
  claude.answers.push(calls(gainsDown), says('Check them and apply.'))
  await ask(page, 'gains on 1 and 2 to −2.5')
  const card = page.getByRole('region', { name: 'Proposed changes: Gains down' })
  // Row 0 is the table's header, so row 2 is the second change.
  expect(await card.getByRole('row').nth(2).innerText()).toMatch(/^CH 2 · preamp.gain\s+12\s+-2.5$/)
  await card.getByText(/^These inputs also feed CH 3.*Gain and 48V act there, too\.$/).waitFor()
  // Showing a card writes nothing: LCL 1 is still at 20, and LCL 2 at the 12 set above.
  expect(gains()).toEqual([20, 12])
  desk.surfaceSet('/io/in/LCL/2/g', 14) // somebody turns it while the card is read
  await card.getByRole('cell', { name: '14' }).waitFor()
  await press(page, 'Apply 2 changes')
  await expect.poll(gains).toEqual([-2.5, -2.5])
  await press(page, 'Undo')
  await card.getByText('Undone: the previous values are back').waitFor()
  // Undo goes back to the values at the moment of applying. LCL 2 returns to 14, not to the 12 it
  // had when the card was made.
  await expect.poll(gains).toEqual([20, 14])

  // A hall that was tuned for this room.
  const effect = () => [desk.getValue('/fx/1/mdl'), desk.getValue('/fx/1/dcy')]
  // The decay is no part of the proposal, but loading another model replaces it. Undo therefore
  // has to bring back 3.5 along with HALL; the model's name alone would leave a hall with other
  // settings.
  desk.surfaceSet('/fx/1/dcy', 3.5)
  claude.answers.push(
    calls(['propose_changes', { changes: [{ key: 'fx.1/model', value: 'PLATE' }] }]),
    says('A plate.'),
  )
  await ask(page, 'a plate instead')
  await press(page, 'Apply 1 change')
  await expect.poll(effect).toEqual(['PLATE', expect.not.closeTo(3.5)])
  await press(page, 'Undo')
  await expect.poll(effect).toEqual(['HALL', 3.5])

  // A newly loaded compressor starts at its own make-up gain.
  const compressor = () => [desk.getValue('/ch/1/dyn/mdl'), desk.getValue('/ch/1/dyn/gain')]
  // The make-up gain comes first on purpose. Written in this order, the 4 would be overwritten
  // when the model loads, so the application has to write the model before it.
  const changes = [
    { key: 'ch.1/dyn.makeup', value: '4' },
    { key: 'ch.1/dyn.model', value: '76LA' },
  ]
  claude.answers.push(calls(['propose_changes', { changes }]), says('Both at once.'))
  await ask(page, 'a 76 with 4 dB')
  await press(page, 'Apply 2 changes')
  await page.getByText('Applied 2').last().waitFor()
  await expect.poll(compressor).toEqual(['76LA', 4])

  // A spare input that no strip plays, and that would keep its 48 V.
  const spare = () => ['/ch/1/in/conn/grp', '/io/in/A/14/g', '/io/in/A/14/vph'].map((address) => desk.getValue(address))
  desk.surfaceSet('/io/in/A/14/g', 10)
  // All four keys name ch.1, yet gain and phantom power must land on A 14, the input it is being
  // patched to, and not on the one it leaves.
  const toSpare = { 'input.source.group': 'A', 'input.source.index': 14, 'preamp.gain': 35, 'preamp.phantom': true }
  claude.answers.push(
    calls([
      'propose_changes',
      {
        summary: 'Spare',
        changes: Object.entries(toSpare).map(([path, value]) => ({ key: `ch.1/${path}`, value: `${value}` })),
      },
    ]),
    says('The spare one.'),
  )
  await ask(page, 'the kick on the spare input')
  // The row is named after the new input, and its old value is that input's 10, not the gain CH 1
  // is playing with now.
  await page.getByRole('row', { name: /^A 14 .*preamp.gain 10 35$/ }).waitFor()
  // The card follows the console while it is open: raising the fader brings up the warning about
  // the thump, and the alt source below brings up another one.
  desk.surfaceSet('/ch/1/fdr', 0)
  await page.getByText('Open now: CH 1. Mute first: 48V thumps as it is switched.').waitFor()
  desk.surfaceSet('/ch/1/in/set/altsrc', 1)
  await page.getByText(/^On alt source: CH 1\. Gain and 48V act on the main input/).waitFor()
  desk.surfaceSet('/ch/1/in/set/altsrc', 0)
  await press(page, 'Apply 4 changes')
  await expect.poll(spare).toEqual(['A', 35, 1])
  // The compressor's card above was applied and never undone, so Undo is looked up within this
  // card.
  await page.getByRole('region', { name: 'Proposed changes: Spare' }).getByRole('button', { name: 'Undo' }).click()
  await expect.poll(spare).toEqual(['LCL', 10, 0])
})

test('a card warns of what is heard at once, and can’t be pressed while it would be refused', async () => {
  const { page, desk, claude } = await openAssistant()
  // With CH 3 soloed beforehand, a change to solo in place would silence the other strips the
  // moment it is applied.
  desk.surfaceSet('/ch/3/$solo', 1)
  const changes = [
    { key: 'sys/solo.mode', value: 'SIP' },
    { key: 'out.LCL.1/source.group', value: 'OFF' },
    { key: 'ch.1/fader', value: '-10' },
  ]
  // Local 1 plays MAIN 1, so that the proposed OFF takes something away that the card can name.
  desk.surfaceSet('/io/out/LCL/1/grp', 'MAIN')
  desk.surfaceSet('/io/out/LCL/1/in', 1)
  desk.surfaceSet('/ch/1/fdr', 0)
  claude.answers.push(calls(['propose_changes', { changes }]), says('Look.'))
  await ask(page, 'solo in place')
  await page.getByText('The mains will play only the strip that is soloed, at once.').waitFor()
  await page.getByText(/^Takes MAIN 1.* off Local 1\.$/).waitFor()
  const apply = page.getByRole('button', { name: 'Apply 3 changes' })
  expect(await apply.isEnabled()).toBe(true)
  // The proposed −10 was a step down from 0 and would now be a step up from −40. The card turns
  // its button off and asks for a new question.
  desk.surfaceSet('/ch/1/fdr', -40)
  await page.getByText('Somebody has changed these settings since: ask again').waitFor()
  expect(await apply.isEnabled()).toBe(false)

  // Newer cards push the first one out. They say "Apply 2 changes", so the locator for 3 changes
  // still means the first card, whose button is now gone rather than greyed out. Waiting for the
  // numbered reply keeps the rounds from overlapping.
  for (let n = 0; n < 10; n++) {
    claude.answers.push(calls(gainsDown), says(`No. ${n}`))
    await ask(page, 'gains down')
    await page.getByText(`No. ${n}`).waitFor()
  }
  await page.getByText('Expired: ask again').waitFor()
  expect(await apply.count()).toBe(0)
})

test('changes that never arrived aren’t applied, and none reaches another scene', async () => {
  const { page, desk, claude } = await openAssistant()
  claude.answers.push(calls(gainsDown), says('Check them and apply.'))
  await ask(page, 'gains on 1 and 2 to −2.5')
  const apply = page.getByRole('button', { name: 'Apply 2 changes' })
  await apply.waitFor()
  // The desk stops taking writes while the card is open, so the click must end in a message and
  // not in "Applied 2".
  desk.setPaused(true)
  await apply.click()
  await page.getByText('The console hasn’t taken the changes').waitFor()
  expect(await page.getByText('Applied 2').count()).toBe(0)

  desk.setPaused(false)
  // Resuming the desk is not enough: the link has to be connected again and its sync finished
  // before the second click. The callback throws until then, and waitFor repeats it for up to 20
  // s.
  await vi.waitFor(
    () =>
      page.evaluate(async () => {
        const link = await corvane.connection.getState()
        if (!link.ok || link.value.status !== 'connected' || link.value.sync) throw new Error('Still away')
      }),
    20_000,
  )
  // A write to this gain gets lost, so −2.5 arrives only if the application notices and sends it
  // again. The value is read below without polling: once the card says "Applied 2", it has to be
  // there.
  desk.dropNextWrites('LCL.2.g')
  await apply.click()
  await page.getByText('Applied 2').waitFor()
  expect(desk.getValue('/io/in/LCL/2/g')).toBe(-2.5)

  // The values kept for Undo were read before this scene. Putting them back now would mix them
  // into settings they don't belong to, so the gain has to stay at −2.5.
  expect(await page.evaluate(() => corvane.library.recall(2, true))).toMatchObject({ ok: true })
  await press(page, 'Undo')
  await page.getByText('A scene was loaded since, so nothing was undone').waitFor()
  expect(desk.getValue('/io/in/LCL/2/g')).toBe(-2.5)

  claude.answers.push(calls(gainsDown), says('Once more.'))
  await ask(page, 'gains down')
  // The first card has been applied and no longer offers this button, so the same locator now
  // finds the new card's.
  await apply.waitFor()
  expect(await apply.isEnabled()).toBe(true)
  expect(await page.evaluate(() => corvane.library.recall(1, true))).toMatchObject({ ok: true })
  await page.getByText('A scene was loaded since this was proposed: ask again').waitFor()
  expect(await apply.isEnabled()).toBe(false)
})

test('whatever the service does, the engineer reads a sentence and can ask on', async () => {
  const { app, page, service, claude } = await openAssistant()
  // Nobody waits 90 s here.
  await app.main(() => {
    // Keeping the real function first prevents the replacement from calling itself. Timers of
    // exactly 90,000 ms are cut to 300 ms and others keep their time, and this has to be in place
    // before the first question is asked.
    const wait = globalThis.setTimeout
    globalThis.setTimeout = ((run: () => void, ms?: number) => wait(run, ms === 90_000 ? 300 : ms)) as typeof wait
  })
  // Arrange the failure first, then call this. It waits for the sentence, clears the failure and
  // asks again, to show that the conversation goes on. The second answer quotes the sentence,
  // which tells it apart from the answers of earlier rounds that are still on the page.
  const endsIn = async (sentence: string) => {
    await ask(page, 'gains down')
    await page.getByText(sentence, { exact: true }).waitFor()
    service.failure = undefined
    service.isSilent = false
    claude.answers.push(says(`After “${sentence}”`))
    await ask(page, 'and now?')
    await page.getByText(`After “${sentence}”`).waitFor()
  }
  claude.answers.push(says('', 'refusal'))
  await endsIn('Claude declined that request.')
  // The tool call itself is whole, but the stop reason says that the answer was cut off, and that
  // decides what the engineer reads.
  claude.answers.push({ ...calls(gainsDown), stop_reason: 'max_tokens' })
  await endsIn('Claude’s answer was cut off: try a smaller request')
  service.failure = 401
  await endsIn('The Claude API key was refused: check it in Settings → AI')
  service.failure = 429
  await endsIn('Claude is busy (rate limit): try again in a moment')
  service.isSilent = true
  await endsIn('Couldn’t reach Claude: it didn’t answer in time')
  // This comes last and without endsIn, since a stopped service can't answer a second question.
  // The clean-up in startService stops it once more, so stop has to bear being called twice.
  service.stop()
  await ask(page, 'gains down')
  await page.getByText('Couldn’t reach Claude: is this computer connected to the internet?').waitFor()
})

test('a musician on a tablet is refused what he may not change himself', async () => {
  const { claude } = await startService()
  const venue = await openVenue(userWith('max', { role: 'musician' }))
  // The key is entered on the venue's computer; the tablet never gets one and can ask all the
  // same.
  await venue.page.evaluate((key) => corvane.ai.setKey(key), GOOD_KEY)
  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'MAX')
  await tablet.getByRole('link', { name: 'AI' }).tap()
  // Both tools are called in one answer, so two results go back, in this order. The first shows
  // whose rights apply, the second that the refusal is told to the assistant as a tool result.
  claude.answers.push(calls(['app_status', {}], gainsDown), says('You may not change the gains.'))
  await ask(tablet, 'gains down')
  await tablet.getByText('You may not change the gains.').waitFor()
  expect(claude.toolResults.map(({ content }) => content)).toEqual([
    expect.stringContaining('Signed in: MAX (musician)'),
    expect.stringContaining('ch.1/preamp.gain: the signed-in user may not change this'),
  ])
  // Cards are regions, so none on the page means that no card was made of the refused proposal.
  expect(await tablet.getByRole('region').count()).toBe(0)
})

test('the key is checked, kept for the next start, never shown again, and removed', async () => {
  await startService()
  const dataDir = mkdtempSync(join(tmpdir(), 'corvane-flow-'))
  onTestFinished(() => removeProfile(dataDir))
  // Both starts share one data folder. That is what makes the second one a restart, which finds
  // the key that the first one stored.
  const start = async () => {
    const started = await startApp({ dataDir })
    await started.page.getByRole('link', { name: 'AI' }).click()
    return started
  }
  const first = await start()
  await first.page.getByRole('link', { name: 'Add a Claude API key' }).click()
  const save = async (key: string) => {
    await first.page.getByLabel('Claude API key').fill(key)
    await press(first.page, 'Save key')
  }
  await first.page.getByRole('link', { name: 'console.anthropic.com' }).click()
  // Polled, because the main process hears of the link only after the click has returned.
  await expect.poll(() => first.app.main((_, { opened }) => opened)).toEqual([AI_KEY_PAGE])
  // GOOD_KEY has to contain "good"; without it, replace would change nothing and the right key
  // would be sent.
  await save(GOOD_KEY.replace('good', 'wrong'))
  await first.page.getByText('Anthropic refused that key').waitFor()
  // The same key is tried without and then with a keyring, so that the storage alone explains the
  // difference. A key that can't be kept securely is refused, not stored some other way.
  await first.app.main((_, controls) => controls.secureStorage('no keyring'))
  await save(GOOD_KEY)
  await first.page.getByText('This computer can’t store the key securely').waitFor()
  await first.app.main((_, controls) => controls.secureStorage('available'))
  await save(GOOD_KEY)
  await first.page.getByText('Key saved').waitFor()
  // The label has changed, which shows that a key is there, but the field is empty: the stored key
  // is not put back into the page.
  expect(await first.page.getByLabel('Replace the key').inputValue()).toBe('')
  await first.app.quit()

  const { page } = await start()
  await page.getByRole('textbox', { name: 'Ask Claude' }).waitFor()
  await page.getByRole('link', { name: 'Settings' }).click()
  await page.getByRole('tab', { name: 'AI' }).click()
  // The first press only asks; the second one is the yes.
  await press(page, 'Remove key')
  await press(page, 'Remove')
  await page.getByText('No key').waitFor()
  await page.getByRole('link', { name: 'AI' }).click()
  await page.getByText(/It needs a Claude API key, added in Settings → AI on the (Mac|PC)\./).waitFor()
})

/** The page alone, with a computer that proposes this and answers its button with `apply`. */
async function openPage(proposal: Partial<AiProposal>) {
  const windows = await windowOpener()
  onTestFinished(() => windows.close())
  const page = await windows.open('/ai')
  await page.evaluate((given) => {
    // The given fields are spread last, so that a test names just what matters to it. The proposal
    // comes in as an argument because a function run in the page can't see variables of the test.
    const value = { text: 'Look.', proposal: { id: 'p', summary: 'It', rows: [], total: 2, ...given } }
    computer.answer({
      ai: { ask: async () => ({ ok: true, value }), reset: async () => ({ ok: true, value: undefined }) },
    })
  }, proposal)
  await ask(page, 'please')
  await page.getByText('Look.').waitFor()
  return page
}

test('a card never stays at work, and its button comes back only while the computer has not taken it', async () => {
  const page = await openPage({ action: { button: 'Switch desks', destructive: false } })
  const button = page.getByRole('button', { name: 'Switch desks' })
  // The call itself rejects here instead of resolving with a failure. The card has to recover from
  // that too, since its button is pressed again below.
  await page.evaluate(() => computer.answer({ ai: { apply: () => Promise.reject(new Error('The link dropped')) } }))
  await button.click()
  await page.getByRole('alert').getByText('The link dropped').waitFor()

  // The computer accepts, but with no other desk here the switch never happens. The card must drop
  // the hopeful message and say so, and the button stays away because the request was taken.
  const value = { applied: 1, message: 'Switching control to MONS.', client: 'swapDesks' } as const
  await page.evaluate((given) => computer.answer({ ai: { apply: async () => ({ ok: true, value: given }) } }), value)
  await button.click()
  await page.getByText('Not switched: the other desk did not take over.').waitFor()
  expect(await button.count()).toBe(0)
  expect(await page.getByText(value.message).count()).toBe(0)
})

test('a long list is cut, and what was left out or can’t come back is told', async () => {
  // 60 of the 75 rows are shown, which makes 61 with the header and leaves 15 to be counted in
  // words.
  const rows = Array.from({ length: 75 }, (_, at) => ({ key: `${at}`, label: `CH ${at}`, from: '—', to: '1' }))
  const page = await openPage({ rows, total: 75 })
  expect(await page.getByRole('table', { name: 'Changes' }).getByRole('row').count()).toBe(61)
  await page.getByText('… and 15 more').waitFor()
  // The numbers belong together: 74 applied and 1 skipped make 75, and with 2 that can't be
  // restored, Undo puts back 72. As 72 is less than 74, the card says "Undone in part".
  const value = { applied: 74, skipped: 1, notRestorable: 2 }
  await page.evaluate((given) => {
    const done = async (value: AiApplyResult) => ({ ok: true as const, value })
    computer.answer({ ai: { apply: () => done(given), undo: () => done({ applied: 72 }) } })
  }, value)
  await press(page, 'Apply 75 changes')
  await page.getByText('Applied 74').waitFor()
  await page
    .getByText(
      '1 left out: the signed-in user may not change it. Undo can’t put back 2 settings whose previous value hadn’t been read from the console yet.',
    )
    .waitFor()
  await press(page, 'Undo')
  await page.getByText('Undone in part').waitFor()
  await press(page, 'New conversation')
  await press(page, 'Make the direct outs of channels 1–8 post-fader')
  // The one call counted is the question from openPage: neither picking a suggestion nor
  // Shift+Enter sends anything.
  await page.getByRole('textbox', { name: 'Ask Claude' }).press('Shift+Enter')
  expect(await page.evaluate(() => computer.calls('ai.ask').length)).toBe(1)
})

test('a card that opens a microphone says what else keeps it silent, also once it is applied', async () => {
  const { page, desk, claude } = await openAssistant()
  // Both faders are up, so that mutes alone decide. The tag puts CH 1 into mute group 2, and with
  // that group muted, opening the channel's own mute is not enough to hear it.
  desk.surfaceSet('/ch/1/fdr', 0)
  desk.surfaceSet('/main/1/fdr', 0)
  desk.surfaceSet('/ch/1/mute', 1)
  desk.surfaceSet('/ch/1/tags', '#M2')
  desk.surfaceSet('/mgrp/2/mute', 1)
  claude.answers.push(calls(['propose_changes', { changes: [{ key: 'ch.1/mute', value: 'false' }] }]), says('Open.'))
  await ask(page, 'open the pastor')
  const byGroup = page.getByText(/^CH 1.*: still silent, muted by mute group 2\.$/)
  await byGroup.waitFor()
  await press(page, 'Apply 1 change')
  await page.getByText('Applied 1').waitFor()
  await byGroup.waitFor()
  // The main is muted before the group is opened, so that there is a reason for silence throughout
  // and the line changes from one to the other. It goes away once both are open.
  desk.surfaceSet('/main/1/mute', 1)
  desk.surfaceSet('/mgrp/2/mute', 0)
  await page.getByText(/^CH 1.*: still silent, muted by MAIN 1, which is muted\.$/).waitFor()
  desk.surfaceSet('/main/1/mute', 0)
  await page.getByText(/still silent/).waitFor({ state: 'detached' })
})
