import { useState } from 'react'
import type { ParamKey } from '../../../../shared/domain/params'

/**
 * The React key of a control that may be given another parameter. One that a hand has been on is replaced then, so that
 * no drag, tap, turn of the wheel or key that is held down goes on with the next parameter. An untouched one takes it
 * over: another bank of faders is there sooner.
 */
export function useControlKey(param: ParamKey): { controlKey: number; onTouch: () => void } {
  const [control, setControl] = useState({ param, key: 0, touched: false })
  if (control.param !== param) setControl({ param, key: control.key + Number(control.touched), touched: false })
  return {
    controlKey: control.key,
    onTouch() {
      if (!control.touched) setControl((now) => ({ ...now, touched: true }))
    },
  }
}
