import type { KeyboardEvent } from 'react'
import type { ParamRange } from '../../../../shared/domain/params'
import { useWheel } from '../gestures/useWheel'
import { beganElsewhere } from '../gestures/wheelTurns'
import { nudgeAlongTravel } from './paramRange'

interface Nudged {
  value: number
  range: ParamRange
  disabled: boolean
  onChange: (value: number) => void
}

const ARROWS: Partial<Record<string, 1 | -1>> = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 }

/** The wheel and the arrow keys on a control: both move its value by a part of the whole travel. */
export function useNudges<T extends Element>({ value, range, disabled, onChange }: Nudged) {
  const wheelRef = useWheel<T>((event) => {
    // Ctrl with the wheel zooms the page. So does a pinch on a trackpad, which browsers tell as the same.
    if (disabled || event.ctrlKey || event.deltaY === 0 || beganElsewhere(event)) return
    event.preventDefault()
    onChange(nudgeAlongTravel(value, event.deltaY < 0 ? 0.01 : -0.01, range))
  })

  const onKeyDown = (event: KeyboardEvent) => {
    const direction = ARROWS[event.key]
    if (disabled || !direction || event.ctrlKey || event.metaKey || event.altKey) return
    event.preventDefault()
    onChange(nudgeAlongTravel(value, direction * (event.shiftKey ? 0.005 : 0.02), range))
  }

  return { wheelRef, onKeyDown }
}
