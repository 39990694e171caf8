import { useEffect, useRef } from 'react'
import { useConnectionStore } from './connectionStore'

/** For questions about the console in control: a yes that comes after another took its place must not change that one. */
export function useDeskLeft(onLeft: () => void): void {
  const latest = useRef(onLeft)
  useEffect(() => {
    latest.current = onLeft
  })
  useEffect(
    () =>
      useConnectionStore.subscribe(({ connection }, { connection: before }) => {
        const serial = before.identity?.serial
        if (serial !== undefined && serial !== connection.identity?.serial) latest.current()
      }),
    [],
  )
}
