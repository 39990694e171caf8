import { create } from 'zustand'
import { ALL_STRIPS } from '../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../shared/domain/entities'
import { isDown } from '../../../shared/domain/groupSilence'
import { isStripHeard, playsNothing } from '../../../shared/domain/outlets'
import { isOn, P, paramKey, splitParamKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { useUiStore } from './uiStore'

/**
 * The inputs that are open after an outage, and weren't before it. A console that has lost its power comes back with an older
 * mix, and whom somebody had muted may be open, unseen.
 */
export const useOpenedMeanwhile = create<{ readonly strips: readonly StripId[] }>(() => ({ strips: [] }))

const isHeard = (strip: StripId) => isStripHeard(useConsoleStore.getState().values, strip)

/** A group that is on for the moment, perhaps since the desk came back wrong, opens it again as soon as it is off. */
function isOpenItself(strip: StripId): boolean {
  const { values } = useConsoleStore.getState()
  return !isOn(values[paramKey(strip, P.mute)]) && !isDown(values, strip) && !playsNothing(values, strip)
}

const TESTS = [isHeard, isOpenItself]

/** Those that passed each test before the outage. */
let before: ReadonlySet<StripId>[] | undefined
let noting: ReturnType<typeof setTimeout> | undefined
const TAKEN_BACK_MS = 300
/** How each of those that are named has been found open. */
const found = new Map<StripId, (strip: StripId) => boolean>()

const show = () => useOpenedMeanwhile.setState({ strips: INPUTS.filter((strip) => found.has(strip)) })

export const openedMeanwhile = {
  /**
   * What stands before the first of several outages in a row is compared: as the console held it, once what was pressed in vain
   * has been taken back.
   */
  noteOutage(): void {
    clearTimeout(noting)
    noting = setTimeout(() => {
      before ??= TESTS.map((isOpen) => new Set(INPUTS.filter(isOpen)))
    }, TAKEN_BACK_MS)
  },

  /** Once the console has been read. */
  look(): void {
    if (!before) return
    // Of those that somebody has muted in vain a notice of its own tells.
    const lost = new Set(
      useUiStore.getState().notifications.flatMap(({ lost }) => lost?.held.map(({ key }) => splitParamKey(key).entity)),
    )
    for (const [at, isOpen] of TESTS.entries())
      for (const strip of INPUTS)
        if (!before[at]?.has(strip) && !lost.has(strip) && isOpen(strip)) found.set(strip, isOpen)
    before = undefined
    show()
  },

  /** Somebody has read it, or another desk has control. */
  forget(): void {
    clearTimeout(noting)
    before = undefined
    found.clear()
    show()
  },
}

const INPUTS = ALL_STRIPS.filter(isInputStrip)

/** One that is closed by now may be opened on purpose later. */
useConsoleStore.subscribe(() => {
  const closed = [...found].filter(([strip, isOpen]) => !isOpen(strip))
  for (const [strip] of closed) found.delete(strip)
  if (closed.length > 0) show()
})
