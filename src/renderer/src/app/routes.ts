/*
 * Describes the screens as one table of path patterns, menu items, needed capabilities and lazy
 * components, with two helpers for comparing addresses with them. `addressOf` cuts a pattern
 * before its first parameter, so "/layouts/:layoutId?/:pageId?" gives "/layouts", and `isWithin`
 * then tests an address against such a base. "/layouts/a/b" lies within "/layouts", but
 * "/layouts2" doesn't, because the base must be followed by a slash. A query has to be cut off
 * first: "/mixer?a=1" neither equals "/mixer" nor starts with "/mixer/".
 */
import { type ComponentType, lazy } from 'react'
import type { Capability } from '../../../shared/permissions/permissions'
import type { NavIconName } from './NavIcon'

/**
 * An entry in the table has either `nav`, or `label` together with `under`, or none of them, as
 * the channel page does. The type doesn't enforce these combinations. `under` holds the path of a
 * route that has a `nav`, and as a plain string it isn't checked against the table, so renaming
 * such a path means changing it here too.
 */
export interface AppRoute {
  /** A segment such as ":stripId" is a parameter, ":pageId?" an optional one. */
  readonly path: string
  /** Its place in the main menu. */
  readonly nav?: { readonly label: string; readonly icon: NavIconName; readonly order: number }
  /** The name of a screen without a menu item, where screens are picked. */
  readonly label?: string
  /** The menu item that is lit while this screen is open. */
  readonly under?: string
  /** Without it, every user may open the screen. */
  readonly capability?: Capability
  /** Loaded when it is first opened. */
  readonly component: ComponentType
}

/**
 * `lazy` is called once per entry as the module loads, so each component keeps its identity.
 * Called during a render, it would make a new type each time, and React would remount the page and
 * lose its state. The `order` values may be fractions: 2.5 puts Groups between DCA at 2 and Master
 * at 3 without renumbering the rest. `capability` is only data here, so whoever uses the table has
 * to check it.
 */
export const ROUTES: readonly AppRoute[] = [
  {
    path: '/connect',
    nav: { label: 'Connect', icon: 'lan', order: 0 },
    component: lazy(() => import('../features/connection/ConnectionPage')),
  },
  {
    path: '/mixer',
    nav: { label: 'Mixer', icon: 'tune', order: 1 },
    component: lazy(() => import('../features/mixer/MixerPage')),
  },
  {
    path: '/channel/:stripId',
    component: lazy(() => import('../features/channel/ChannelDetailPage')),
  },
  {
    path: '/dca',
    nav: { label: 'DCA', icon: 'dca', order: 2 },
    capability: 'mix.fader',
    component: lazy(() => import('../features/dca/DcaPage')),
  },
  {
    path: '/groups',
    nav: { label: 'Groups', icon: 'groups', order: 2.5 },
    capability: 'mix.fader',
    component: lazy(() => import('../features/groups/GroupsPage')),
  },
  {
    path: '/routing',
    nav: { label: 'Routing', icon: 'routing', order: 2.7 },
    capability: 'mix.fader',
    component: lazy(() => import('../features/routing/RoutingPage')),
  },
  {
    path: '/oscillator',
    nav: { label: 'Oscillator', icon: 'oscillator', order: 2.8 },
    capability: 'mix.fader',
    component: lazy(() => import('../features/oscillator/OscillatorPage')),
  },
  {
    path: '/master',
    nav: { label: 'Master', icon: 'master', order: 3 },
    capability: 'mix.fader',
    component: lazy(() => import('../features/master/MasterPage')),
  },
  {
    path: '/monitor',
    nav: { label: 'Monitor', icon: 'monitor', order: 3.5 },
    capability: 'mix.solo',
    component: lazy(() => import('../features/monitor/MonitorPage')),
  },
  {
    path: '/meters',
    nav: { label: 'Meters', icon: 'meters', order: 4 },
    capability: 'metering.view',
    component: lazy(() => import('../features/metering/MeteringPage')),
  },
  {
    path: '/rta',
    nav: { label: 'RTA', icon: 'rta', order: 4.5 },
    capability: 'metering.view',
    component: lazy(() => import('../features/rta/RtaPage')),
  },
  {
    path: '/streamdeck',
    label: 'Stream Deck',
    under: '/settings',
    component: lazy(() => import('../features/streamdeck/StreamDeckPage')),
  },
  {
    path: '/fx',
    nav: { label: 'FX', icon: 'fx', order: 5 },
    capability: 'fx.edit',
    component: lazy(() => import('../features/fx/FxPage')),
  },
  {
    path: '/scenes',
    nav: { label: 'Scenes', icon: 'scenes', order: 6 },
    capability: 'scenes.recall',
    component: lazy(() => import('../features/scenes/ScenesPage')),
  },
  {
    path: '/layouts/:layoutId?/:pageId?',
    label: 'Layouts',
    under: '/settings',
    capability: 'layouts.use',
    component: lazy(() => import('../features/layouts/LayoutRunnerPage')),
  },
  {
    path: '/designer/:layoutId?',
    label: 'Designer',
    under: '/settings',
    capability: 'layouts.edit',
    component: lazy(() => import('../features/designer/LayoutDesignerPage')),
  },
  {
    path: '/profiles',
    label: 'Profiles',
    under: '/settings',
    component: lazy(() => import('../features/profiles/ProfilesPage')),
  },
  {
    path: '/ai',
    nav: { label: 'AI', icon: 'ai', order: 9 },
    component: lazy(() => import('../features/ai/AiPage')),
  },
  {
    path: '/settings',
    nav: { label: 'Settings', icon: 'settings', order: 10 },
    component: lazy(() => import('../features/settings/SettingsPage')),
  },
  {
    path: '/logs',
    nav: { label: 'Logs', icon: 'logs', order: 11 },
    capability: 'logs.view',
    component: lazy(() => import('../features/logs/LogsPage')),
  },
]

/** Where the screen opens without any parameters. */
export const addressOf = ({ path }: AppRoute): string => path.split('/:')[0] ?? path

/** Whether an address is that of the screen at `base`, or lies below it. */
export const isWithin = (address: string, base: string): boolean => address === base || address.startsWith(`${base}/`)
