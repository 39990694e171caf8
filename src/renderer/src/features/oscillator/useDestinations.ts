/*
 * Derives from the console store which sends of a channel exist and which of them are open while
 * it plays an oscillator. `live` filters `offered`, so it is a subset in the same order: mains,
 * buses, matrices.
 */
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { StripId } from '../../../../shared/domain/entities'
import { paramKey, sendPath } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { useStripIds } from '../../state/selectors'
import { carrierOscillator } from '../../utils/carriers'
import type { OscDestination } from './oscillatorStore'

/** The mixes that a carrier can be sent to, and those of them that receive an oscillator through it now. */
export function useDestinations(carrier: StripId): { offered: OscDestination[]; live: OscDestination[] } {
  const [mains, buses, matrices] = [useStripIds('main'), useStripIds('bus'), useStripIds('mtx')]
  const descriptors = useConsoleStore((console) => console.descriptors)
  const offered = useMemo(
    () => [...mains, ...buses, ...matrices].filter((each) => paramKey(carrier, sendPath(each, 'on')) in descriptors),
    [carrier, mains, buses, matrices, descriptors],
  )
  // The filter builds a new array at every store change. The shallow comparison hands back the old
  // one while its members are equal, so unrelated changes cause no render.
  const live = useConsoleStore(
    useShallow(({ values }) =>
      carrierOscillator(values, carrier) === undefined
        ? []
        : offered.filter((each) => values[paramKey(carrier, sendPath(each, 'on'))] === true),
    ),
  )
  return { offered, live }
}
