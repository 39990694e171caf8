import { useEffect, useRef } from 'react'
import { type Blocker, useBlocker } from 'react-router'
import { isTablet } from '../../state/tabletMode'
import { confirmDiscarding } from './confirmDiscarding'

let unsavedCount = 0

/** For what takes the page away without leaving its address, such as another user without its rights. */
export const agreedToLeave = async (): Promise<boolean> => unsavedCount === 0 || confirmDiscarding()

/** Asks before a page with unsaved changes is left for another one or another of its tabs, or goes with its window. */
export function useLeaveQuestion(unsaved: boolean): void {
  const blocker = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      unsaved && (from.pathname !== to.pathname || from.search !== to.search),
  )
  useHeldNavigation(blocker, confirmDiscarding)
  useEffect(() => {
    if (!unsaved) return
    unsavedCount++
    const hold = (event: Event) => event.preventDefault()
    // A tablet that finds its network again starts afresh, and waits for nobody's answer.
    if (!isTablet()) addEventListener('beforeunload', hold)
    return () => {
      unsavedCount--
      removeEventListener('beforeunload', hold)
    }
  }, [unsaved])
}

/** Goes on, or stays, as the answer says. */
export function useHeldNavigation(blocker: Blocker, confirmLeave: () => Promise<boolean>): void {
  const latest = useRef({ blocker, confirmLeave })
  useEffect(() => {
    latest.current = { blocker, confirmLeave }
  })
  const isHeld = blocker.state === 'blocked'
  useEffect(() => {
    if (!isHeld) return
    void latest.current.confirmLeave().then((leaves) => {
      const { blocker: held } = latest.current
      if (leaves) held.proceed?.()
      else held.reset?.()
    })
  }, [isHeld])
}
