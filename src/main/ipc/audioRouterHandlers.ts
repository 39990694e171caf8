import type { AudioRouterState } from '../../shared/domain/audioRouter'
import { ok } from '../../shared/ipc/results'
import type { HandlersOf } from './handlers'

export interface AudioRouterDeps {
  audioRouter: Omit<HandlersOf<'audioRouter'>, 'getState'> & { getState(): AudioRouterState }
}

export const audioRouterHandlers = ({ audioRouter }: AudioRouterDeps): HandlersOf<'audioRouter'> => ({
  getState: () => ok(audioRouter.getState()),
  save: (settings) => audioRouter.save(settings),
  start: () => audioRouter.start(),
  stop: () => audioRouter.stop(),
  refreshDevices: () => audioRouter.refreshDevices(),
  onState: (emit) => audioRouter.onState(emit),
  onLevels: (emit) => audioRouter.onLevels(emit),
})
