import { expect, test, vi } from 'vitest'
import type { ConnectionState } from '../../../../shared/domain/connection'
import { FULL_SCENE_SCOPE, type RecallEffects, type SceneSummary } from '../../../../shared/domain/scenes'
import { ok } from '../../../../shared/ipc/results'
import { installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useLinkedStore } from '../../state/linkedStore'
import { confirm, useConfirmStore } from '../controls/confirm'
import { recallQuestion, savedElsewhere } from './recallQuestion'

test('a scene of the linked desk says whose it is before it goes to the desk in control', () => {
  const link = (autoConnect: boolean) =>
    useLinkedStore.getState().setState({
      settings: { primaryLabel: 'MONS', label: 'FOH', target: { host: '10.0.0.5', port: 2223 }, autoConnect },
      connection: { status: 'connected', identity: { serial: 'A1' } } as ConnectionState,
    })
  const notes = (consoleSerial: string) => savedElsewhere({ consoleSerial } as SceneSummary)
  link(true)
  expect(notes('A1')).toContain('It was saved at FOH, the other desk.')
  expect(notes('B2')).not.toContain('FOH')
  link(false)
  expect(notes('A1')).not.toContain('FOH')
})

const MIX_ONLY: RecallEffects = {
  patched: [],
  powered: [],
  unpowered: [],
  leftPowered: [],
  gains: [],
  masters: [],
  mixes: [],
  opened: [],
  silenced: [],
  offMains: [],
  raised: [],
  lowered: [],
  regrouped: [],
  equalized: [],
  dynamics: [],
  renamed: [],
  oscillators: [],
}

test.each<[string, Partial<RecallEffects>, boolean]>([
  ['patched an input that the recall would unpatch', { patched: ['ch.3'] }, false],
  ['moved a monitor send', { mixes: ['bus.1'] }, true],
])('a colleague has %s since the question (%j): a yes counts: %j', async (_, since, counts) => {
  freshStores()
  const answers = [MIX_ONLY, { ...MIX_ONLY, ...since }]
  installFakeApi({ scenes: { compare: async () => ok(answers.shift() as RecallEffects) } })
  const question = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  const agreed = confirm({ title: 'Recall scene', ...question })
  useConfirmStore.getState().question?.answer(true)
  expect(await agreed).toBe(counts)
})

test('a question that stands open names what the recall would undo by now', async () => {
  vi.useFakeTimers()
  freshStores()
  const answers = [MIX_ONLY, { ...MIX_ONLY, silenced: ['ch.15'] }]
  installFakeApi({ scenes: { compare: async () => ok(answers.shift() as RecallEffects) } })
  const question = await recallQuestion('Recall?', { id: '1', scope: FULL_SCENE_SCOPE } as SceneSummary)
  void confirm({ title: 'Recall scene', ...question })
  await vi.advanceTimersByTimeAsync(2000)
  expect(useConfirmStore.getState().question?.effects).toEqual([{ what: 'Silences', where: 'CH\u00a015' }])
  useConfirmStore.getState().question?.answer(false)
  vi.useRealTimers()
})
