import type { Capability } from '../../../shared/permissions/permissions'

interface Screen {
  /** A segment such as ":stripId" is a parameter, ":pageId?" an optional one. */
  readonly path: ScreenPath
  /** Its place in the main menu. */
  readonly nav?: { readonly label: string; readonly icon: ScreenIcon; readonly order: number }
  /** The name of a screen without a menu item, where screens are picked. */
  readonly label?: string
  /** The menu item that is lit while this screen is open. */
  readonly under?: string
  /** Without it, every user may open the screen. */
  readonly capability?: Capability
}

const TABLE = [
  { path: '/connect', nav: { label: 'Connect', icon: 'lan', order: 0 } },
  { path: '/mixer', nav: { label: 'Mixer', icon: 'tune', order: 1 } },
  { path: '/channel/:stripId' },
  { path: '/dca', nav: { label: 'DCA', icon: 'dca', order: 2 }, capability: 'mix.fader' },
  { path: '/groups', nav: { label: 'Groups', icon: 'groups', order: 2.5 }, capability: 'mix.fader' },
  { path: '/routing', nav: { label: 'Routing', icon: 'routing', order: 2.7 }, capability: 'mix.fader' },
  { path: '/oscillator', nav: { label: 'Oscillator', icon: 'oscillator', order: 2.8 }, capability: 'mix.fader' },
  { path: '/master', nav: { label: 'Master', icon: 'master', order: 3 }, capability: 'mix.fader' },
  { path: '/monitor', nav: { label: 'Monitor', icon: 'monitor', order: 3.5 }, capability: 'mix.solo' },
  { path: '/meters', nav: { label: 'Meters', icon: 'meters', order: 4 }, capability: 'metering.view' },
  { path: '/rta', nav: { label: 'RTA', icon: 'rta', order: 4.5 }, capability: 'metering.view' },
  { path: '/streamdeck', label: 'Stream Deck', under: '/settings' },
  { path: '/fx', nav: { label: 'FX', icon: 'fx', order: 5 }, capability: 'fx.edit' },
  { path: '/scenes', nav: { label: 'Scenes', icon: 'scenes', order: 6 }, capability: 'scenes.recall' },
  { path: '/layouts/:layoutId?/:pageId?', label: 'Layouts', under: '/settings', capability: 'layouts.use' },
  { path: '/designer/:layoutId?', label: 'Designer', under: '/settings', capability: 'layouts.edit' },
  { path: '/profiles', label: 'Profiles', under: '/settings' },
  { path: '/ai', nav: { label: 'AI', icon: 'ai', order: 9 } },
  { path: '/settings', nav: { label: 'Settings', icon: 'settings', order: 10 } },
  { path: '/logs', nav: { label: 'Logs', icon: 'logs', order: 11 }, capability: 'logs.view' },
] as const

type Row = (typeof TABLE)[number]
export type ScreenPath = Row['path']
export type ScreenIcon = Extract<Row, { nav: unknown }>['nav']['icon']

/** Every screen of the application. */
export const SCREENS: readonly Screen[] = TABLE

/** Where the screen opens without any parameters. */
export const addressOf = ({ path }: Pick<Screen, 'path'>): string => path.split('/:')[0] ?? path

/** Whether an address is that of the screen at `base`, or lies below it. */
export const isWithin = (address: string, base: string): boolean => address === base || address.startsWith(`${base}/`)

/** Whether a text is an address inside the application. "//host" would be another computer. */
export const isRoute = (text: string): boolean => /^\/(?![\\/])/.test(text)
