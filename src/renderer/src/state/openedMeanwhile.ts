import { create } from 'zustand'
import { ALL_STRIPS } from '../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../shared/domain/entities'
import { isStripHeard } from '../../../shared/domain/outlets'
import { splitParamKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { useUiStore } from './uiStore'

/**
 * The inputs that are open after an outage, and weren't before it. A console that has lost its power comes back with an older
 * mix, and whom somebody had muted may be open, unseen.
 */
export const useOpenedMeanwhile = create<{ readonly strips: readonly StripId[] }>(() => ({ strips: [] }))

const isOpen = (strip: StripId) => isStripHeard(useConsoleStore.getState().values, strip)

let before: ReadonlySet<StripId> | undefined

export const openedMeanwhile = {
  /** What stands before the first of several outages in a row is compared. */
  noteOutage(): void {
    before ??= new Set(ALL_STRIPS.filter((strip) => isInputStrip(strip) && isOpen(strip)))
  },

  /** Once the console has been read. */
  look(): void {
    if (!before) return
    const known = before
    before = undefined
    const { strips } = useOpenedMeanwhile.getState()
    // Of those that somebody has muted in vain a notice of its own tells.
    const lost = new Set(
      useUiStore.getState().notifications.flatMap(({ lost }) => lost?.held.map(({ key }) => splitParamKey(key).entity)),
    )
    const isNew = (strip: StripId) => isInputStrip(strip) && !known.has(strip) && !lost.has(strip) && isOpen(strip)
    useOpenedMeanwhile.setState({ strips: ALL_STRIPS.filter((strip) => strips.includes(strip) || isNew(strip)) })
  },

  /** Somebody has read it, or another desk has control. */
  forget(): void {
    before = undefined
    useOpenedMeanwhile.setState({ strips: [] })
  },
}

/** One that is silent by now may be opened on purpose later. */
useConsoleStore.subscribe(() => {
  const { strips } = useOpenedMeanwhile.getState()
  if (!strips.every(isOpen)) useOpenedMeanwhile.setState({ strips: strips.filter(isOpen) })
})
