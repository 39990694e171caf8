import { useEffect, useRef, useState } from 'react'

const PICKING_MS = 250

/** The colour in the system's picker, until the hand has rested on it. It is dropped when the field goes. */
export function usePickedColor(value: string | undefined, onRest: (color: string) => void) {
  const [picked, setPicked] = useState<{ color: string; over: string | undefined }>()
  const latestOnRest = useRef(onRest)
  useEffect(() => {
    latestOnRest.current = onRest
  })
  useEffect(() => {
    if (!picked) return undefined
    const timer = setTimeout(() => latestOnRest.current(picked.color), PICKING_MS)
    return () => clearTimeout(timer)
  }, [picked])
  // Another value has come meanwhile, by an undo for one: it stands.
  const isCurrent = picked?.over === value
  if (picked && !isCurrent) setPicked(undefined)
  const set = (color: string | undefined) => setPicked(color === undefined ? undefined : { color, over: value })
  return [isCurrent ? picked?.color : undefined, set] as const
}
