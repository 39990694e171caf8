import { expect, test } from 'vitest'
import { EMPTY_CONSOLE_LIBRARY } from '../../../../shared/domain/consoleLibrary'
import { ok } from '../../../../shared/ipc/results'
import { installFakeApi } from '../../services/testing/fakeApi'
import { freshStores } from '../../services/testing/freshStores'
import { useSceneStore } from '../../state/sceneStore'
import { useConfirmStore } from '../controls/confirm'
import { confirmStep } from './confirmStep'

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
    return { agreed }
  }
  const presses = [await press(), await press()]
  comeBack()
  expect(await Promise.all(presses.map(({ agreed }) => agreed))).toEqual([false, true])
})
