import { create } from 'zustand'
import { deskReading } from '../../../shared/domain/connection'
import { DEFAULT_LINKED_DESK, type LinkedDeskState, labelBesideLinked } from '../../../shared/domain/linkedDesk'
import { keepUnchanged } from './keepUnchanged'
import { hostNoun, isTablet } from './tabletMode'

export interface LinkedStore {
  readonly state: LinkedDeskState
  /** Control is moving to the linked desk: for a few seconds both desks are between connections. */
  readonly swapping: boolean
  /** While swapping: the label of the desk that control moves to. The labels change hands meanwhile. */
  readonly swapTo: string | undefined

  /** Not the hook's own `useLinkedStore.setState`, which would merge one level too high. */
  setState(state: LinkedDeskState): void
  setSwapping(on: boolean, to?: string): void
}

export const useLinkedStore = create<LinkedStore>()((set) => ({
  state: { settings: DEFAULT_LINKED_DESK, connection: { status: 'idle' } },
  swapping: false,
  swapTo: undefined,

  setState: (next) => set(({ state }) => ({ state: keepUnchanged(state, next) })),
  setSwapping: (swapping, to) => set({ swapping, swapTo: swapping ? to : undefined }),
}))

/** The engineer's word for the desk in control, while another one is linked. */
export const useDeskLabel = () => useLinkedStore(({ state }) => labelBesideLinked(state.settings))

/** Read in full, so that a patch list may be applied to it. */
export const isLinkedReady = ({ connection }: LinkedDeskState): boolean => deskReading(connection) === 'complete'

/** What to do about a linked desk that was not read in full, for whoever is looking. */
export function linkedUnreadAdvice(canManage: boolean): string {
  if (isTablet()) return `Unlink it and link it again on the ${hostNoun()} to read it in full.`
  return canManage
    ? 'Unlink it and link it again (Connect → Linked desk) to read it in full.'
    : 'Ask someone who manages the connection to unlink it and link it again.'
}
