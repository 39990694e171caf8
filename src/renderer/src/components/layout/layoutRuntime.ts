import { createContext, useContext } from 'react'

/** What the view around the widgets tells them, and what they may ask of it. */
export interface LayoutRuntime {
  layoutId?: string | undefined
  pageId?: string | undefined
  navigatePage(pageId: string): void
}

export const LayoutRuntimeContext = createContext<LayoutRuntime>({ navigatePage: () => undefined })

export const useLayoutRuntime = (): LayoutRuntime => useContext(LayoutRuntimeContext)
