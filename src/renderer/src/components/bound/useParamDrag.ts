import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'
import { nudgeBySteps, snapToRange } from '../controls/paramRange'
import { useHeldParam } from './useGestureHandlers'

/** What a handle on a drawing does to the parameter behind it. */
export interface ParamDrag {
  /** Also the React key of its handle: no drag or key that is held down goes on with another parameter. */
  param: ParamKey
  /** False when the engineer may not change the parameter. */
  start(): boolean
  /** While held only. */
  set(value: number): void
  end(): void
  /** One step of the keyboard. */
  nudge(direction: 1 | -1, fine: boolean): void
  reset(value: number): void
}

export function useParamDrag(param: ParamKey, range: ParamRange): ParamDrag {
  const held = useHeldParam(param)
  const write = (value: number) => void consoleService.set(param, value)
  return {
    param,
    start: held.begin,
    set(value) {
      if (held.isHeld()) consoleService.gesture.update(param, snapToRange(value, range))
    },
    end: held.end,
    nudge(direction, fine) {
      const value = getParam(param)
      if (typeof value === 'number' && Number.isFinite(value)) write(nudgeBySteps(value, direction, fine, range))
    },
    reset: (value) => write(snapToRange(value, range)),
  }
}
