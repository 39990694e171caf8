import { HOST_META, type RemoteWelcome } from '../../../shared/ipc/tabletProtocol'
import { tabStorage } from '../utils/textStorage'

/** What the Android companion adds to the page that it shows. Its calls don't wait for an answer. */
export interface CorvaneAndroid {
  /** Back to the companion's list of computers. */
  chooseMac(): void
  isFullScreen?(): boolean
  /** It reports changes with the page event "corvane-fullscreen". */
  setFullScreen?(on: boolean): void
}

const NOTICE_KEY = 'corvane.remote.notice'

let welcome: RemoteWelcome | undefined
let forget: (() => void) | undefined
let isQuiet = false

/** The tablet's start-up calls this once the tablet is paired and signed in. */
export function setRemoteInfo(next?: RemoteWelcome, unpair?: () => void): void {
  welcome = next
  forget = unpair
}

export const remoteInfo = (): RemoteWelcome | undefined => welcome

/** False until the tablet has connected: its pairing and sign-in screens don't count. */
export const isTablet = (): boolean => welcome !== undefined

export const noteQuiet = (quiet: boolean): void => {
  isQuiet = quiet
}

/** False while the computer doesn't seem to hear this tablet: a MUTE that it pressed would stay red over an open microphone. */
export const isHeard = (): boolean => !isQuiet

export const forgetThisTablet = (): void => forget?.()

export const androidApp = (): CorvaneAndroid | undefined =>
  (globalThis as { CorvaneAndroid?: CorvaneAndroid }).CorvaneAndroid

/** What messages call the computer that Corvane runs on. */
export function hostNoun(): 'Mac' | 'PC' {
  if (typeof document === 'undefined') return 'Mac'
  if ('corvane' in globalThis) return navigator.userAgent.includes('Mac') ? 'Mac' : 'PC'
  if (welcome?.host) return welcome.host
  const served = document.querySelector(`meta[name="${HOST_META}"]`)?.getAttribute('content')
  return served === 'PC' ? 'PC' : 'Mac'
}

/** Why the computer ended this tablet's session, kept across the reload that follows. */
export function saveNotice(reason?: string): void {
  if (reason) tabStorage.write(NOTICE_KEY, reason)
}

export function takeNotice(): string | undefined {
  const reason = tabStorage.read(NOTICE_KEY)
  tabStorage.remove(NOTICE_KEY)
  return reason
}
