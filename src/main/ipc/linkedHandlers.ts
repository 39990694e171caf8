import type { LinkedDeskState } from '../../shared/domain/linkedDesk'
import { ok } from '../../shared/ipc/results'
import type { HandlersOf } from './handlers'

export interface LinkedDeps {
  linked: Omit<HandlersOf<'linked'>, 'getState'> & { getState(): LinkedDeskState }
}

export const linkedHandlers = ({ linked }: LinkedDeps): HandlersOf<'linked'> => ({
  getState: () => ok(linked.getState()),
  link: (target) => linked.link(target),
  unlink: () => linked.unlink(),
  swap: () => linked.swap(),
  setLabels: (primaryLabel, label) => linked.setLabels(primaryLabel, label),
  getValues: (keys) => linked.getValues(keys),
  set: (changes) => linked.set(changes),
  onState: (emit) => linked.onState(emit),
})
