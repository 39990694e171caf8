import { useEffect, useRef } from 'react'
import { isOn, type ParamKey } from '../../../../shared/domain/params'
import type { Hold } from '../../components/gestures/holdHandlers'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'

const TAP_MS = 400

/**
 * A tap opens a microphone or closes it; a longer press opens it for as long as it lasts. It opens with the press, or
 * what is said meanwhile is lost, and what is said after it is heard.
 */
export function useTapOrHold(param: ParamKey, hold: Hold): Hold {
  const longer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(longer.current), [])
  return {
    press() {
      clearTimeout(longer.current)
      const opens = !isOn(getParam(param))
      void consoleService.set(param, opens)
      if (opens) longer.current = setTimeout(hold.press, TAP_MS)
    },
    release() {
      clearTimeout(longer.current)
      hold.release()
    },
  }
}
