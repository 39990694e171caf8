/*
 * Puts the stores that all tests of a module share back to their initial state, so that no test
 * sees what an earlier one left.
 */
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useLayoutEditor } from '../../state/layoutStore'
import { useLinkedStore } from '../../state/linkedStore'
import { useLogStore } from '../../state/logStore'
import { meterStore } from '../../state/meterStore'
import { reportedChanges } from '../../state/reportedChanges'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { useUpdateStore } from '../../state/updateStore'

/**
 * A store that is not listed here keeps its state from test to test.
 */
const STORES = [
  useConnectionStore,
  useConsoleStore,
  useLayoutEditor,
  useLinkedStore,
  useLogStore,
  meterStore,
  useSceneStore,
  useSessionStore,
  useUiStore,
  useUpdateStore,
]

/** As in a window that has just opened. For `beforeEach`: the stores live as long as their page. */
export function freshStores(): void {
  reportedChanges.forget()
  // Replacing, not merging, also removes keys that the initial state lacks. The cast is needed
  // because the stores' state types differ.
  for (const store of STORES) (store.setState as (state: unknown, replace: true) => void)(store.getInitialState(), true)
}
