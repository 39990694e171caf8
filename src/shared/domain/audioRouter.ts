/** "madi" is the interface that feeds the console and the clock master of the pair; "interface" is the other. */
export type RouterSide = 'interface' | 'madi'

/** Channels count from 1. */
export interface RouterRoute {
  from: RouterSide
  in: number
  to: RouterSide
  out: number
}

export interface AudioDevice {
  uid: string
  name: string
  /** Channels. */
  inputs: number
  outputs: number
  /** Hz */
  rate: number
}

/** Frames. */
export const ROUTER_BUFFERS = [32, 64, 128, 256] as const
export type RouterBuffer = (typeof ROUTER_BUFFERS)[number]

export const ROUTER_MAX_ROUTES = 128

export interface AudioRouterSettings {
  interfaceUid?: string
  /** By its name an interface is found again when its identifier changes. */
  interfaceName?: string
  madiUid?: string
  madiName?: string
  buffer: RouterBuffer
  routes: RouterRoute[]
  /** Start routing when the application opens. */
  autoStart: boolean
}

/** Eight channels into the console, and a stereo mix back. */
export const DEFAULT_ROUTES: readonly RouterRoute[] = [
  ...[1, 2, 3, 4, 5, 6, 7, 8].map((n): RouterRoute => ({ from: 'interface', in: n, to: 'madi', out: n })),
  ...[1, 2].map((n): RouterRoute => ({ from: 'madi', in: n, to: 'interface', out: n })),
]

export const DEFAULT_ROUTER_SETTINGS: AudioRouterSettings = {
  buffer: 64,
  routes: [...DEFAULT_ROUTES],
  autoStart: false,
}

/** What a report names as the peak of a route without any signal, in dBFS. */
export const SILENT_DBFS = -120

/** The chosen one among the devices that are there: by its identifier, or else by its name. */
export const findDevice = (
  devices: readonly AudioDevice[],
  uid: string | undefined,
  name: string | undefined,
): AudioDevice | undefined =>
  devices.find((device) => device.uid === uid) ?? devices.find((device) => device.name === name)

export const isRouting = ({ status }: Pick<AudioRouterState, 'status'>): boolean =>
  status === 'starting' || status === 'running'

export type RouterStatus = 'unavailable' | 'stopped' | 'starting' | 'running' | 'error'

export interface AudioRouterState {
  /** Only on a Mac that has the helper program. */
  available: boolean
  status: RouterStatus
  settings: AudioRouterSettings
  devices: AudioDevice[]
  /** Hz, while running. */
  rate?: number
  /** Frames, while running. */
  buffer?: number
  /** Input side plus output side, as the system reports it. */
  latencyMs?: number
  error?: string
  /** Routing goes on, but something looks wrong, such as silent inputs. */
  warning?: string
  /** Positions (from 0) of the routes that the interfaces cannot carry. */
  dropped?: number[]
}
