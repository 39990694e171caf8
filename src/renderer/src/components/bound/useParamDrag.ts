import { useRef } from 'react'
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'
import { nudgeBySteps, shownNorm, snapToRange } from '../controls/paramRange'
import { isOwn, type OwnPlaces } from '../gestures/ownPlaces'
import { useHeldParam } from './useGestureHandlers'

/** What a handle on a drawing does to the parameter behind it. */
export interface ParamDrag {
  /** Also the React key of its handle: no drag or key that is held down goes on with another parameter. */
  param: ParamKey
  /** False when the engineer may not change the parameter. */
  start(): boolean
  /** While held only. */
  set(value: number): void
  /** Whether the parameter, shown at this value, stands where this drag has put it. */
  isAt(value: number): boolean
  end(): void
  /** One step of the keyboard. */
  nudge(direction: 1 | -1, fine: boolean): void
  reset(value: number): void
}

export function useParamDrag(param: ParamKey, range: ParamRange): ParamDrag {
  const held = useHeldParam(param)
  const write = (value: number) => void consoleService.set(param, value)
  const put = useRef<OwnPlaces>([])
  const note = (value: unknown) => {
    if (typeof value === 'number') put.current.push({ position: shownNorm(value, range), at: performance.now() })
  }
  return {
    param,
    start() {
      put.current = []
      note(getParam(param))
      return held.begin()
    },
    set(value) {
      if (!held.isHeld()) return
      const snapped = snapToRange(value, range)
      consoleService.gesture.update(param, snapped)
      note(snapped)
    },
    isAt: (value) => isOwn(put.current, shownNorm(value, range), performance.now()),
    end: held.end,
    nudge(direction, fine) {
      const value = getParam(param)
      if (typeof value === 'number' && Number.isFinite(value)) write(nudgeBySteps(value, direction, fine, range))
    },
    reset: (value) => write(snapToRange(value, range)),
  }
}
