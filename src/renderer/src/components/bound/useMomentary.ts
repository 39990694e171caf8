import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { ParamKey, ParamValue } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'

/** What a button writes while it is pressed and when it is let go. */
interface MomentaryWrite {
  key: ParamKey
  down: ParamValue
  up: ParamValue
}

/**
 * Each press is released once: by the hand, or because the button goes or gets something else to do while it is held.
 * What it was left at would stay on the console.
 */
export function useMomentary(write: MomentaryWrite | undefined) {
  const release = useRef<() => void>(undefined)
  const [held, setHeld] = useState(false)
  const letGo = () => {
    release.current?.()
    release.current = undefined
    setHeld(false)
  }
  const letGoOfOld = useEffectEvent(letGo)
  const { key, down, up } = write ?? {}
  // biome-ignore lint/correctness/useExhaustiveDependencies: it counts by what it writes, not by its object.
  useEffect(() => () => letGoOfOld(), [key, down, up])

  return {
    held,
    press() {
      if (!write || release.current) return
      release.current = consoleService.hold(write.key, write.down, write.up)
      setHeld(true)
    },
    release: letGo,
  }
}
