import { mixerScroll } from '../state/mixerScroll'
import { ownMixOf } from '../state/ownMix'
import { useSessionStore } from '../state/sessionStore'
import { type SofTarget, type StripSet, useUiStore } from '../state/uiStore'
import { tabletStorage } from './tabletStorage'

const PLACE_KEY = 'corvane.remote.place'

/** Where somebody was in the application. */
interface Place {
  userId: string
  address: string
  sofTarget?: SofTarget
  /** The mixer's strips, so that the finger for one singer doesn't find another under it. */
  mixerSet: StripSet
  mixerBankStart: Readonly<Record<string, number>>
  scrolledPx: number
}

/**
 * Opens the application where this user left it: after an interruption, and from the home screen, which knows no page.
 * A musician who was at no mix finds his own.
 */
export function openLastPlace(): void {
  const session = useSessionStore.getState()
  const place = readPlace()
  const isOwn = place?.userId === session.user?.id
  const sofTarget = isOwn ? place?.sofTarget : undefined
  const isStillHis = sofTarget && session.can({ capability: 'sends.edit', sendTarget: sofTarget.strip })
  useUiStore.getState().setSofTarget(isStillHis ? sofTarget : ownMixOf(session))
  if (isOwn && place) {
    const { mixerSet = 'inputs', mixerBankStart = {}, scrolledPx = 0 }: Partial<Place> = place
    useUiStore.setState({ mixerSet, mixerBankStart })
    mixerScroll.leftPx = scrolledPx
  }
  // What an address asks for comes first, unless it is only where somebody else has been.
  const isAsked = location.hash.length > 2 && (isOwn || !place)
  if (!isAsked) history.replaceState(null, '', isOwn ? place?.address : '#/')
}

/** Who used this tablet last, if it was let go of while somebody was signed in. */
export const lastUserId = (): string | undefined => readPlace()?.userId

/** Whenever the page may not come back: browsers end those that are out of sight without a word. */
export function rememberPlace(): void {
  const remember = () => {
    const userId = useSessionStore.getState().user?.id
    if (userId === undefined) return
    const { mixerBankStart, mixerSet, sofTarget } = useUiStore.getState()
    const mixer = { mixerBankStart, mixerSet, scrolledPx: mixerScroll.leftPx, ...(sofTarget && { sofTarget }) }
    const place: Place = { userId, address: location.hash, ...mixer }
    tabletStorage.write(PLACE_KEY, JSON.stringify(place))
  }
  addEventListener('pagehide', remember)
  document.addEventListener('visibilitychange', remember)
}

function readPlace(): Place | undefined {
  try {
    return JSON.parse(tabletStorage.read(PLACE_KEY) ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}
