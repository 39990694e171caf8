import type { Unsubscribe } from '../../../../shared/ipc/results'
import { api } from '../../services/api'
import { androidApp, type CorvaneAndroid, isTablet } from '../../state/tabletMode'

/** The way to full screen where this page runs. */
interface FullScreenControl {
  readonly supported: boolean
  get(): Promise<boolean>
  /** Only asks: whether it happened is told to those who subscribed. */
  set(on: boolean): void
  subscribe(listener: (on: boolean) => void): Unsubscribe
}

/** By this event of the page's window the Android companion reports a change; its detail is the new state. */
const ANDROID_FULL_SCREEN_EVENT = 'corvane-fullscreen'

export function fullScreenControl(): FullScreenControl {
  if (!isTablet()) return computerWindow
  const companion = androidApp()
  return companion ? inCompanion(companion) : inBrowser()
}

const computerWindow: FullScreenControl = {
  supported: true,
  async get() {
    const answer = await api().window.isFullScreen()
    return answer.ok && answer.value
  },
  set: (on) => void api().window.setFullScreen(on),
  subscribe: (listener) => api().window.onFullScreen(listener),
}

const inCompanion = (companion: CorvaneAndroid): FullScreenControl => ({
  supported: companion.setFullScreen !== undefined,
  get: async () => companion.isFullScreen?.() ?? false,
  set: (on) => companion.setFullScreen?.(on),
  subscribe: (listener) =>
    listen(window, [ANDROID_FULL_SCREEN_EVENT], (event) => listener(Boolean((event as CustomEvent).detail))),
})

/** Older Safari has the same under names of its own. */
type BrowserDocument = Document & {
  webkitFullscreenEnabled?: boolean
  webkitFullscreenElement?: Element | null
  webkitExitFullscreen?(): void
}
type BrowserRoot = HTMLElement & { webkitRequestFullscreen?(): void }

function inBrowser(): FullScreenControl {
  const page = document as BrowserDocument
  const root = page.documentElement as BrowserRoot
  const isOn = () => Boolean(page.fullscreenElement ?? page.webkitFullscreenElement)
  return {
    supported: !isHomeScreenApp() && Boolean(page.fullscreenEnabled ?? page.webkitFullscreenEnabled),
    get: async () => isOn(),
    set: (on) =>
      on
        ? attempt(() => (root.requestFullscreen ? root.requestFullscreen() : root.webkitRequestFullscreen?.()))
        : attempt(() => (page.exitFullscreen ? page.exitFullscreen() : page.webkitExitFullscreen?.())),
    subscribe: (listener) => listen(page, ['fullscreenchange', 'webkitfullscreenchange'], () => listener(isOn())),
  }
}

/** Opened from the home screen it is full screen already. */
const isHomeScreenApp = () =>
  matchMedia('(display-mode: standalone)').matches || (navigator as { standalone?: boolean }).standalone === true

/** A browser may refuse, at once or later. Then the page stays as it is, and the button shows that. */
function attempt(ask: () => Promise<void> | void): void {
  void (async () => ask())().catch(() => undefined)
}

function listen(target: EventTarget, events: readonly string[], listener: (event: Event) => void): Unsubscribe {
  for (const event of events) target.addEventListener(event, listener)
  return () => {
    for (const event of events) target.removeEventListener(event, listener)
  }
}
