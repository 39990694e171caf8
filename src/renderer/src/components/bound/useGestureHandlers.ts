import { useEffect, useRef } from 'react'
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'

interface GestureHandlers {
  onPress: (() => void) | undefined
  onGestureStart: () => boolean
  onChange: (value: number) => void
  onGestureEnd: () => void
}

/**
 * Binds a fader, a knob or a drawing to one parameter. Give the control the parameter as its React `key`, or the key of
 * `useControlKey`, so that a drag on the old one can't go on with the next.
 */
export function useGestureHandlers(param: ParamKey, onTouch?: () => void): GestureHandlers {
  const { begin, end } = useHeldParam(param)
  return {
    onPress: onTouch,
    onGestureStart: begin,
    onChange(value) {
      onTouch?.()
      consoleService.gesture.update(param, value)
    },
    onGestureEnd: end,
  }
}

/**
 * The hold on a parameter while a finger moves it. It ends with the control at the latest: the console's own moves of
 * the parameter are ignored until then.
 */
export function useHeldParam(param: ParamKey) {
  const held = useRef<ParamKey>(undefined)

  const end = () => {
    if (held.current === undefined) return
    consoleService.gesture.end([held.current])
    held.current = undefined
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: it ends when the parameter changes or the control goes
  useEffect(() => end, [param])

  return {
    begin(): boolean {
      if (!consoleService.gesture.begin([param])) return false
      held.current = param
      return true
    },
    isHeld: () => held.current === param,
    end,
  }
}
