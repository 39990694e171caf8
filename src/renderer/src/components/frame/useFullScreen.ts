import { useEffect, useState } from 'react'
import { fullScreenControl } from './fullScreenControl'

interface FullScreen {
  supported: boolean
  /** As last reported: the window's own controls change it too. */
  on: boolean
  toggle(): void
}

export function useFullScreen(): FullScreen {
  const [control] = useState(fullScreenControl)
  const [reported, setReported] = useState<boolean>()
  const on = reported ?? false

  useEffect(() => {
    let gone = false
    const unsubscribe = control.subscribe(setReported)
    // A change reported while the question was on its way is newer than its answer.
    void control.get().then((first) => gone || setReported((newer) => newer ?? first))
    return () => {
      gone = true
      unsubscribe()
    }
  }, [control])

  return { supported: control.supported, on, toggle: () => control.set(!on) }
}
