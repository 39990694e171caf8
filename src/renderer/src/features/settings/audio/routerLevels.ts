import { useEffect } from 'react'
import { create } from 'zustand'
import { api } from '../../../services/api'

/** The peak of each route in dBFS. They come ten times a second: only the bars look at them. */
const useLevelStore = create<{ peaks: readonly number[] }>()(() => ({ peaks: [] }))

export const useRouteLevel = (index: number): number | undefined => useLevelStore(({ peaks }) => peaks[index])

/** Keeps the levels coming as long as a page shows them. */
export function useRouterLevels(): void {
  useEffect(() => {
    const stop = api().audioRouter.onLevels((peaks) => useLevelStore.setState({ peaks }))
    return () => {
      stop()
      useLevelStore.setState({ peaks: [] })
    }
  }, [])
}
