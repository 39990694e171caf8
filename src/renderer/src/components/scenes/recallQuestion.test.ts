/*
 * Follows the question before a recall from its wording, through what changes while it stands
 * open, to what the recall is finally sent. The stores are filled by hand and scenes.compare is
 * faked, so each test decides what the desk would change. Some tests read recallQuestion or
 * elsewhereNote directly; others start recallSceneWithConfirm, wait for the question to reach the
 * confirm store, answer it and look at the calls of scenes.recall. That wait is needed because the
 * question is put only after the first comparison has come back.
 */
import { expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../../../shared/defaults/profile'
import type { ConnectionState } from '../../../../shared/domain/connection'
import { DEFAULT_LINKED_DESK } from '../../../../shared/domain/linkedDesk'
import {
  FULL_SCENE_SCOPE,
  type RecallEffects,
  type RecallForecast,
  type SceneSummary,
} from '../../../../shared/domain/scenes'
import { NO_EFFECTS } from '../../../../shared/domain/testing/noEffects'
import { ok } from '../../../../shared/ipc/results'
import { installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useLinkedStore } from '../../state/linkedStore'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { confirm, useConfirmStore } from '../controls/confirm'
import { recallSceneWithConfirm } from '../layout/widgetActions'
import { elsewhereNote, recallQuestion } from './recallQuestion'

test('a scene of the linked desk says whose it is before it goes to the desk in control', () => {
  const link = (autoConnect: boolean, linkedSerial?: string) =>
    useLinkedStore.getState().setState({
      settings: { primaryLabel: 'MONS', label: 'FOH', target: { host: '10.0.0.5', port: 2223 }, autoConnect },
      connection: {
        status: 'connected',
        ...(linkedSerial && { identity: { serial: linkedSerial } }),
      } as ConnectionState,
    })
  // The desk in control is B2, so a scene with that serial never gets a note below, whatever the
  // linked desk reports.
  useConnectionStore.getState().setConnection({ identity: { serial: 'B2' } } as ConnectionState)
  const notes = (consoleSerial: string) => elsewhereNote({ consoleSerial } as SceneSummary)
  link(true, 'A1')
  // A1 is the linked desk and is named by its label. C3 is neither of the two, and gets no note
  // while the linked desk says who it is.
  expect([notes('A1'), notes('B2'), notes('C3')]).toEqual([' It was saved at FOH, the other desk.', '', ''])
  // Control has moved because that desk is down.
  link(true)
  // Without a serial from the linked desk nobody can tell that A1 is FOH, so the note stays vague
  // instead of naming it.
  expect([notes('A1'), notes('B2')]).toEqual([' It was saved at another desk.', ''])
  link(false, 'A1')
  // With autoConnect off the link doesn't count, though its serial would match.
  expect(notes('A1')).toBe('')
})

test('a layout’s button that recalls without a question asks about a scene of the other desk', async () => {
  freshStores()
  const computer = installFakeApi({ scenes: { compare: async () => ok(NOTHING) } })
  const saved = { name: 'Act 1', scope: FULL_SCENE_SCOPE } as SceneSummary
  useSceneStore.getState().setScenes([
    { ...saved, id: 'here', consoleSerial: 'B2' },
    { ...saved, id: 'there', consoleSerial: 'A1' },
  ])
  useConnectionStore.getState().setConnection({ status: 'connected', identity: { serial: 'B2' } } as ConnectionState)
  const settings = { ...DEFAULT_LINKED_DESK, target: { host: '10.0.0.5', port: 2223 }, autoConnect: true }
  // The linked desk is reconnecting and has no identity, so the question can only speak of another
  // desk, without its label.
  useLinkedStore.getState().setState({ settings, connection: { status: 'reconnecting' } })
  // Awaited at once, which works only because no question comes: the preference is overruled by
  // false, and the scene was saved at B2, the desk in control.
  await recallSceneWithConfirm('here', false)
  const recalled = recallSceneWithConfirm('there', false)
  const question = await vi.waitUntil(() => useConfirmStore.getState().question)
  expect(question.message).toContain('saved at another desk')
  question.answer(false)
  expect(await recalled).toBe(false)
  // Only the first scene went out. No question was put for it, so its comparedAt is undefined,
  // which toEqual passes over.
  expect(computer.calls('scenes.recall')).toEqual([[{ id: 'here', confirmed: true }]])
})

/**
 * The test above may use this constant because its body runs only once the whole module has been
 * evaluated.
 */
const NOTHING: RecallForecast = { ...NO_EFFECTS, comparedAt: 0, leavesOthers: false }

// A yes fails when the new comparison holds something in one of the lists that undoesMore checks
// and the question didn't have it. Mixes and emptied aren't among those lists, so a change there
// leaves the yes standing.
test.each<[string, Partial<RecallEffects>, boolean]>([
  ['patched an input that the recall would unpatch', { patched: ['ch.3'] }, false],
  ['opened a microphone that the recall would mute', { silenced: ['ch.1'] }, false],
  ['muted a microphone that the recall would open', { opened: ['ch.2'] }, false],
  ['faded the last song out', { opened: ['ch.3', 'mgrp.1'] }, true],
  ['moved a monitor send', { mixes: ['bus.1'] }, true],
  ['thrown the last word into an echo that the next song leaves out', { emptied: ['bus.9'] }, true],
])('a colleague has %s since the question (%j): a yes counts: %j', async (_, since, counts) => {
  freshStores()
  // An entry new in opened counts only for an input strip whose own mute is on. So ch.2 voids the
  // yes, ch.3 doesn't since it isn't muted here, and mgrp.1 doesn't although it is muted, being no
  // input.
  useConsoleStore.getState().apply([
    { key: 'ch.2/mute', value: true },
    { key: 'mgrp.1/mute', value: true },
  ])
  // The fake reads this variable at each call: the question is written from NOTHING, and the check
  // after the yes finds what was put here since.
  let latest = NOTHING
  installFakeApi({ scenes: { compare: async () => ok(latest) } })
  const question = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  latest = { ...NOTHING, ...since }
  const agreed = confirm({ title: 'Recall scene', ...question })
  // A yes that no longer counts doesn't settle agreed: the question is put anew with hasChanged.
  // Without this second way out the race would never end. The subscription has to stand before the
  // answer is given.
  const askedAnew = new Promise((resolve) => {
    useConfirmStore.subscribe(({ question: now }) => now?.hasChanged && resolve(false))
  })
  useConfirmStore.getState().question?.answer(true)
  expect(await Promise.race([agreed, askedAnew])).toBe(counts)
  // Ends the question that was asked anew, which would otherwise stay open.
  useConfirmStore.getState().question?.answer(false)
})

test('the question tells of a solo in place, in which a microphone that it names as opened stays silent', async () => {
  freshStores()
  useConsoleStore.getState().apply([
    { key: 'sys/solo.mode', value: 'SIP' },
    { key: 'ch.3/solo', value: true },
  ])
  installFakeApi({ scenes: { compare: async () => ok({ ...NOTHING, opened: ['ch.2'] }) } })
  const { message } = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  // The whole message is compared, so it also shows that no note on namesakes, another desk, reach
  // or alt source slips in.
  expect(message).toBe('Recall? A solo in place is still on.')
})

test('a musician’s question names what stays silent in his own mix, and nothing else', async () => {
  freshStores()
  const profile = createDefaultProfile('profile-1', 'Tour', 0)
  const scope = { strips: [], sendTargets: ['bus.1' as const], visibleKinds: 'all' as const }
  const policy = { role: 'musician' as const, grant: ['scenes.recall' as const], deny: [], scope }
  // Every user of the profile gets the policy, so it holds whichever of them the session goes by.
  useSessionStore.getState().setProfile({ ...profile, users: profile.users.map((user) => ({ ...user, policy })) })
  const unchanged = { opened: [], silenced: [], offMains: [], raised: [], lowered: [], notInMains: [] }
  const others = { patched: [], gains: [], powered: [], unpowered: [], renamed: [], outputs: [], mixes: [] }
  // The change to the mix of bus.1 would be listed for an engineer as "Changes sends to". In his
  // own mix only leaves is read, where opened holds the bus that stays silent.
  const forecast = { ...NOTHING, mixes: ['bus.1' as const], leaves: { ...unchanged, ...others, opened: ['bus.1'] } }
  installFakeApi({ scenes: { compare: async () => ok(forecast as RecallForecast) } })
  const question = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  // toEqual would fail on further functions: for his own mix recallQuestion returns before it adds
  // latestEffects, isStillTrue and comparedAt, so nothing is compared again after a yes.
  expect(question).toEqual({
    message: 'Recall? It acts in your own mix only.',
    effects: [{ what: 'Stays silent', where: 'BUS\u00a01' }],
  })
})

test('of two scenes with one name the question says which it means', async () => {
  freshStores()
  installFakeApi({ scenes: { compare: async () => ok(NOTHING) } })
  const song = { id: 'a', name: '1 Rain', scope: FULL_SCENE_SCOPE, updatedAt: 1 } as SceneSummary
  // The names differ in case alone, which hasNamesake ignores; the id differs, or the scene would
  // be taken for itself.
  const snippet = { ...song, id: 'b', name: '1 rain', notes: 'Quick save: Mix' }
  useSceneStore.getState().setScenes([snippet, song, { ...song, id: 'c', name: '2 Sun' }])
  const asked = async (scene: SceneSummary) => (await recallQuestion('Recall?', scene)).message
  // The date is matched loosely, as its wording depends on the time zone of the computer that runs
  // the test.
  expect(await asked(snippet)).toMatch(
    /^Recall\? Another scene has this name, too\. This one: Quick save: Mix · Changed .+\.$/,
  )
  expect(await asked({ ...song, id: 'c', name: '2 Sun' })).toBe('Recall?')
})

test('a yes to a song loads nothing once a colleague has saved another one under its name', async () => {
  freshStores()
  const computer = installFakeApi({ scenes: { compare: async () => ok(NOTHING) } })
  const song = { id: 'a', name: 'Song', scope: FULL_SCENE_SCOPE } as SceneSummary
  useSceneStore.getState().setScenes([song])
  useConnectionStore.getState().setConnection({ status: 'connected' })
  const recalled = recallSceneWithConfirm('a', true)
  const question = await vi.waitUntil(() => useConfirmStore.getState().question)
  // The id that was asked about still exists, but is called "Song old" by now, while "Song" has
  // become b. isStillCalled compares the name, so the yes is dropped although the id could still
  // be found.
  useSceneStore.getState().setScenes([
    { ...song, id: 'b' },
    { ...song, name: 'Song old' },
  ])
  question.answer(true)
  expect(await recalled).toBe(false)
  expect(computer.calls('scenes.recall')).toEqual([])
})

test('a layout’s scene button asks nothing about a console that isn’t there, and says so', async () => {
  freshStores()
  installFakeApi({ scenes: { compare: async () => ok(NOTHING) } })
  useSceneStore.getState().setScenes([{ id: 'a', name: 'Song', scope: FULL_SCENE_SCOPE } as SceneSummary])
  useConnectionStore.getState().setConnection({ status: 'disconnected' })
  // Can be awaited without an answer, as confirmRecall gives up before it compares or asks.
  expect(await recallSceneWithConfirm('a', true)).toBe(false)
  expect(useUiStore.getState().notifications).toMatchObject([{ message: 'No console connected' }])
})

test('what hands set after the yes counts as later than the recall', async () => {
  freshStores()
  let now = 0
  // Each comparison gets the next number: 1 writes the question, 2 is made by isStillTrue upon the
  // yes. The recall has to carry 2, or what was changed while the question stood open would count
  // as later than the comparison.
  const computer = installFakeApi({ scenes: { compare: async () => ok({ ...NOTHING, comparedAt: ++now }) } })
  useSceneStore.getState().setScenes([{ id: 'a', name: 'Song', scope: FULL_SCENE_SCOPE } as SceneSummary])
  useConnectionStore.getState().setConnection({ status: 'connected' })
  const recalled = recallSceneWithConfirm('a', true)
  const question = await vi.waitUntil(() => useConfirmStore.getState().question)
  question.answer(true)
  await recalled
  expect(computer.calls('scenes.recall')).toEqual([[{ id: 'a', confirmed: true, comparedAt: 2 }]])
})

test('a question that stands open names what the recall would undo by now', async () => {
  // Set before the question is put, so that the timer by which it looks again is already a fake
  // one.
  vi.useFakeTimers()
  freshStores()
  // One answer for the opening and one for the first look after it; a third comparison would find
  // the list empty.
  const answers = [NOTHING, { ...NOTHING, silenced: ['ch.15'] }]
  installFakeApi({ scenes: { compare: async () => ok(answers.shift() as RecallForecast) } })
  const question = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  void confirm({ title: 'Recall scene', ...question })
  // The async form also lets promises settle between timers, so the second comparison has reached
  // the store before it is read.
  await vi.advanceTimersByTimeAsync(2000)
  expect(useConfirmStore.getState().question?.effects).toEqual([{ what: 'Silences', where: 'CH\u00a015' }])
  useConfirmStore.getState().question?.answer(false)
  vi.useRealTimers()
})
