/*
 * Finds the page component of a screen, either ready from a cache or as a lazy component that
 * loads when it is first rendered. `fetchPage` fills the cache and `pageOf` reads it, so a page
 * renders without suspending only if its fetch has finished before `pageOf` is called. For a
 * screen not yet fetched, two calls of `pageOf` give two different component types, which React
 * would mount separately, so a caller has to hold on to the result.
 */
import { type ComponentType, lazy } from 'react'
import { addressOf, isWithin, SCREENS, type ScreenPath } from '../utils/screens'

/**
 * Keyed by every `ScreenPath`, so a screen without a loader fails the type check. Each import sits
 * in a function and starts only when that is called.
 */
const LOADERS: Readonly<Record<ScreenPath, () => Promise<{ default: ComponentType }>>> = {
  '/connect': () => import('../features/connection/ConnectionPage'),
  '/mixer': () => import('../features/mixer/MixerPage'),
  '/channel/:stripId': () => import('../features/channel/ChannelDetailPage'),
  '/dca': () => import('../features/dca/DcaPage'),
  '/groups': () => import('../features/groups/GroupsPage'),
  '/routing': () => import('../features/routing/RoutingPage'),
  '/oscillator': () => import('../features/oscillator/OscillatorPage'),
  '/master': () => import('../features/master/MasterPage'),
  '/monitor': () => import('../features/monitor/MonitorPage'),
  '/meters': () => import('../features/metering/MeteringPage'),
  '/rta': () => import('../features/rta/RtaPage'),
  '/streamdeck': () => import('../features/streamdeck/StreamDeckPage'),
  '/fx': () => import('../features/fx/FxPage'),
  '/scenes': () => import('../features/scenes/ScenesPage'),
  '/layouts/:layoutId?/:pageId?': () => import('../features/layouts/LayoutRunnerPage'),
  '/designer/:layoutId?': () => import('../features/designer/LayoutDesignerPage'),
  '/profiles': () => import('../features/profiles/ProfilesPage'),
  '/ai': () => import('../features/ai/AiPage'),
  '/settings': () => import('../features/settings/SettingsPage'),
  '/logs': () => import('../features/logs/LogsPage'),
}

/**
 * An entry appears only once its import has resolved, and none is removed.
 */
const fetched = new Map<ScreenPath, ComponentType>()

/** Fetches the page at an address, while the window waits for the console anyway. */
export async function fetchPage(address: string): Promise<void> {
  // Cuts at the first "?": "/mixer?a=1" becomes "/mixer".
  const path = address.replace(/\?.*/, '')
  const screen = SCREENS.find((each) => isWithin(path, addressOf(each)))
  // An address of no screen loads nothing. A failed import rejects the promise and leaves no
  // entry, so `pageOf` still falls back to `lazy`.
  if (screen) fetched.set(screen.path, (await LOADERS[screen.path]()).default)
}

/** The page of a screen. One that has to be loaded first shows 300 ms later: React never hides sooner that it waits. */
export const pageOf = (path: ScreenPath): ComponentType => fetched.get(path) ?? lazy(LOADERS[path])
