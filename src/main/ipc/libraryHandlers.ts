import type { ConsoleLibraryState } from '../../shared/domain/consoleLibrary'
import { ok } from '../../shared/ipc/results'
import type { HandlersOf } from './handlers'

export interface LibraryDeps {
  library: Pick<HandlersOf<'library'>, 'recall' | 'step' | 'onState'> & {
    getState(): ConsoleLibraryState
    refresh(): Promise<ConsoleLibraryState>
  }
}

export const libraryHandlers = ({ library }: LibraryDeps): HandlersOf<'library'> => ({
  get: () => ok(library.getState()),
  refresh: async () => ok(await library.refresh()),
  recall: (index, confirmed, expectedName, expectedShow) =>
    library.recall(index, confirmed, expectedName, expectedShow),
  step: (direction, confirmed) => library.step(direction, confirmed),
  onState: (emit) => library.onState(emit),
})
