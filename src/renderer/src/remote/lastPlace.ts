import { sameUser } from '../../../shared/domain/sameUser'
import type { Profile } from '../../../shared/schemas/profile'
import { useConnectionStore } from '../state/connectionStore'
import { mixerScroll } from '../state/mixerScroll'
import { ownMixOf } from '../state/ownMix'
import { signedInAs, useSessionStore } from '../state/sessionStore'
import { type SofTarget, type StripSet, useUiStore } from '../state/uiStore'
import { tabletStorage } from './tabletStorage'

const PLACE_KEY = 'corvane.remote.place'

/** Where somebody was in the application. */
interface Place {
  /** As `signedInAs` tells. */
  owner: string
  userId: string
  userName: string
  /** Who used this tablet last in each profile. */
  userIds: Readonly<Record<string, string>>
  address: string
  sofTarget?: SofTarget
  /** The serial number of the console that the mix is on. */
  desk?: string | undefined
  /** The mixer's strips, so that the finger for one singer doesn't find another under it. */
  mixerSet: StripSet
  mixerBankStart: Readonly<Record<string, number>>
  scroll: typeof mixerScroll
}

/**
 * Opens the application where this user left it: after an interruption, and from the home screen, which knows no page.
 * A musician who was at no mix finds his own.
 */
export function openLastPlace(): void {
  const session = useSessionStore.getState()
  const place = readPlace()
  const isOwn = place?.owner === signedInAs(session)
  const sofTarget = isOwn ? place?.sofTarget : undefined
  const isStillHis = sofTarget && session.can({ capability: 'sends.edit', sendTarget: sofTarget.strip })
  useUiStore.getState().setSofTarget(isStillHis ? sofTarget : ownMixOf(session))
  if (isStillHis) leaveMixOfOther(place?.desk)
  if (isOwn && place) {
    const { mixerSet = 'inputs', mixerBankStart = {}, scroll } = place
    useUiStore.setState({ mixerSet, mixerBankStart })
    Object.assign(mixerScroll, scroll)
  }
  // What an address asks for comes first, unless it is only where somebody else has been.
  const isAsked = location.hash.length > 2 && (isOwn || !place)
  if (!isAsked) history.replaceState(null, '', isOwn ? place?.address : '#/')
}

/** Another console's BUS 3 feeds somebody else. After a power cut it may be long until one answers. */
function leaveMixOfOther(desk: string | undefined): void {
  const check = () => {
    const answering = deskNow()
    if (!answering) return
    stop()
    if (answering !== desk) useUiStore.getState().setSofTarget(ownMixOf(useSessionStore.getState()))
  }
  const stop = useConnectionStore.subscribe(check)
  check()
}

/** Who used this tablet last in that profile, if it was let go of while somebody was signed in. */
export function lastUserId({ id, users }: Pick<Profile, 'id' | 'users'>): string | undefined {
  const { userId, userIds, userName } = readPlace() ?? {}
  return userIds?.[id] ?? sameUser(users, userId, userName)?.id
}

/** Whenever the page may not come back: browsers end those that are out of sight without a word. */
export function rememberPlace(): void {
  const remember = () => {
    const session = useSessionStore.getState()
    const { profile, user } = session
    if (!profile || !user) return
    const { id: userId, name: userName } = user
    const userIds = { ...readPlace()?.userIds, [profile.id]: userId }
    const { mixerBankStart, mixerSet, sofTarget } = useUiStore.getState()
    const mixer = { mixerBankStart, mixerSet, scroll: mixerScroll, ...(sofTarget && { sofTarget }) }
    const last = { owner: signedInAs(session), userId, userName, userIds }
    const desk = deskNow() ?? readPlace()?.desk
    const place: Place = { ...last, address: location.hash, desk, ...mixer }
    tabletStorage.write(PLACE_KEY, JSON.stringify(place))
  }
  addEventListener('pagehide', remember)
  document.addEventListener('visibilitychange', remember)
}

const deskNow = () => useConnectionStore.getState().connection.identity?.serial

/** An older page may have kept less. */
function readPlace(): Partial<Place> | undefined {
  try {
    return JSON.parse(tabletStorage.read(PLACE_KEY) ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}
