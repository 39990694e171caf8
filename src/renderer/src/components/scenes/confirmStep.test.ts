/*
 * Lets a yes or a no meet a scene store and a faked library refresh that the tests fill
 * themselves, to see whether GO may go ahead. Where a question is due, confirmStep or confirmGo is
 * started without being awaited, answered through the confirm store, and awaited last: awaiting it
 * first would wait for an answer that nobody gives.
 */
import { expect, test } from 'vitest'
import { createDefaultProfile } from '../../../../shared/defaults/profile'
import { EMPTY_CONSOLE_LIBRARY } from '../../../../shared/domain/consoleLibrary'
import { ok } from '../../../../shared/ipc/results'
import { installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { useConfirmStore } from '../controls/confirm'
import { confirmGo } from './confirmRecall'
import { confirmStep } from './confirmStep'

// Of the local scene placeIn compares loadedAt alone. The copy has another id, name and at but
// keeps loadedAt 1, so the yes counts; the waltz goes from 1 to 2, so it doesn't.
test.each([
  { what: 'saves what is on', localScene: { id: 'b', name: 'Copy', at: 2, loadedAt: 1 }, counts: true },
  { what: 'recalls another song', localScene: { id: 'b', name: 'Waltz', at: 2, loadedAt: 2 }, counts: false },
])('a colleague $what while GO asks: a yes counts: $counts', async ({ localScene, counts }) => {
  freshStores()
  const library = { ...EMPTY_CONSOLE_LIBRARY, supported: true }
  useSceneStore.getState().setLibrary({ ...library, localScene: { id: 'a', name: 'Song', at: 1, loadedAt: 1 } })
  installFakeApi({ library: { refresh: async () => ok({ ...library, localScene }) } })
  const agreed = confirmStep('next')
  useConfirmStore.getState().question?.answer(true)
  expect(await agreed).toBe(counts)
})

test('GO pressed twice while the network is away loads one scene', async () => {
  freshStores()
  const library = { ...EMPTY_CONSOLE_LIBRARY, supported: true }
  useSceneStore.getState().setLibrary(library)
  let comeBack = () => {}
  const back = new Promise<void>((resolve) => {
    comeBack = resolve
  })
  installFakeApi({ library: { refresh: () => back.then(() => ok(library)) } })
  const press = async () => {
    const agreed = confirmStep('next')
    useConfirmStore.getState().question?.answer(true)
    await Promise.resolve()
    // Wrapped in an object, since an async function that returned the bare promise would wait for
    // it, and it can't settle before comeBack is called, after both presses.
    return { agreed }
  }
  const presses = [await press(), await press()]
  comeBack()
  // Both wait for the same refresh, and by its end latestYes belongs to the second press.
  expect(await Promise.all(presses.map(({ agreed }) => agreed))).toEqual([false, true])
})

test('GO that loads without a question asks at another desk than that of the last cue', async () => {
  freshStores()
  const profile = createDefaultProfile('p', 'Theatre', 1)
  profile.preferences.confirmSceneRecall = false
  useSessionStore.setState({ profile })
  const library = { ...EMPTY_CONSOLE_LIBRARY, supported: true, scenes: [{ index: 1, name: 'Preset' }] }
  useSceneStore.getState().setLibrary(library)
  expect(await confirmGo('next')).toBe(true)
  // The preference is still off: placeLost alone makes isGoAsked true.
  useSceneStore.getState().setLibrary({ ...library, placeLost: 'desk' })
  const agreed = confirmGo('next')
  const { question } = useConfirmStore.getState()
  expect(question?.message).toMatch(/^Load "Preset" .* The last scene was loaded at another desk\.$/)
  question?.answer(false)
  expect(await agreed).toBe(false)
})
