import { createContext, useContext } from 'react'
import type { StripId } from '../../../../shared/domain/entities'

/** What the view around the widgets tells them, and what they may ask of it. */
export interface LayoutRuntime {
  layoutId?: string | undefined
  pageId?: string | undefined
  navigatePage(pageId: string): void
}

export const LayoutRuntimeContext = createContext<LayoutRuntime>({ navigatePage: () => undefined })

export const useLayoutRuntime = (): LayoutRuntime => useContext(LayoutRuntimeContext)

/** The strips whose MUTE is in sight on the page: it tells what silences them. */
export const ShownMutesContext = createContext<ReadonlySet<StripId>>(new Set())
