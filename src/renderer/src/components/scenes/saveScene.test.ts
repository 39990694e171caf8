/*
 * Checks when saving a scene stops to ask about a running oscillator. Each case fills the console
 * store with live values, starts a save, looks for a question in the confirm store, answers no and
 * counts the saves that reached the fake API: none where a question was due, one where it wasn't.
 */
import { beforeEach, expect, test } from 'vitest'
import { FULL_SCENE_SCOPE, type SceneScope } from '../../../../shared/domain/scenes'
import { type FakeApi, installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useConsoleStore } from '../../state/consoleStore'
import { useConfirmStore } from '../controls/confirm'
import { saveScene } from './saveScene'

let computer: FakeApi
beforeEach(() => {
  freshStores()
  computer = installFakeApi()
})

const ON_AUX_1 = { 'aux.1/input.altSource.on': true, 'aux.1/input.altSource.group': 'OSC' }
const ON_OUTPUT = { 'out.A.1/source.group': 'OSC' }
/**
 * Holds neither routing, mix nor sends, so even with both sources live there is nothing to ask.
 */
const names: SceneScope = { sections: ['config'], strips: 'all' }
const mixOf = (strip: 'aux.1' | 'ch.1'): SceneScope => ({ sections: ['mix'], strips: [strip] })

test.each([
  { on: ON_AUX_1, scope: FULL_SCENE_SCOPE, asked: 'the oscillator would be on again at AUX 1.' },
  { on: ON_AUX_1, scope: mixOf('aux.1'), asked: 'AUX 1 would be as open' },
  { on: { ...ON_AUX_1, ...ON_OUTPUT }, scope: FULL_SCENE_SCOPE, asked: 'on again at AUX 1 and the outputs.' },
  { on: ON_AUX_1, scope: mixOf('ch.1') },
  { on: { ...ON_AUX_1, ...ON_OUTPUT }, scope: names },
  { on: { ...ON_AUX_1, 'aux.1/input.altSource.on': false }, scope: FULL_SCENE_SCOPE },
])('a scene holds the tone of a line check only after a yes (%#)', async ({ on, scope, asked }) => {
  useConsoleStore.getState().hydrate(on, undefined, false)
  // Not awaited yet: the save runs synchronously as far as the question, and would then wait for
  // the answer given below.
  const saved = saveScene('Act 2', scope, {})
  const { question } = useConfirmStore.getState()
  if (asked) expect(question?.message).toContain(asked)
  question?.answer(false)
  await saved
  expect(computer.calls('scenes.save')).toHaveLength(asked ? 0 : 1)
})
