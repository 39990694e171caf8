import { createContext, useContext } from 'react'
import type { ParamKey } from '../../../../shared/domain/params'

/** What the view around the widgets tells them, and what they may ask of it. */
export interface LayoutRuntime {
  layoutId?: string | undefined
  pageId?: string | undefined
  navigatePage(pageId: string): void
}

export const LayoutRuntimeContext = createContext<LayoutRuntime>({ navigatePage: () => undefined })

export const useLayoutRuntime = (): LayoutRuntime => useContext(LayoutRuntimeContext)

/** What the faders and MUTE keys in sight on the page control: of a strip's two, one tells what the other needn't. */
export const ShownControlsContext = createContext<ReadonlySet<ParamKey>>(new Set())
