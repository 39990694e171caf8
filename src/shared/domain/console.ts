import { STRIP_KINDS, type StripId, type StripKind, stripIds } from './entities'

export type ConsoleFamily = 'wing'

export interface ConsoleIdentity {
  family: ConsoleFamily
  name: string
  model: string
  serial: string
  firmware: string
  ip: string
}

/** What a console has. Pages offer the groups in the order of the two maps. */
export interface ConsoleTopology {
  strips: Record<StripKind, number>
  fxSlots: number
  muteGroups: number
  /** Input group name to its number of inputs. */
  sourceGroups: Record<string, number>
  /** Output group name to its number of outputs. */
  outputGroups?: Record<string, number>
}

/** What the largest console of the family has. */
export const WING_STRIPS: Readonly<Record<StripKind, number>> = { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 }

/** Those of the largest console. What is asked at every change looks these up, and never walks 17,000 values. */
export const ALL_STRIPS: readonly StripId[] = STRIP_KINDS.flatMap((kind) => stripIds(kind, WING_STRIPS[kind]))

export interface ConnectionTarget {
  host: string
  /** OSC, over UDP. */
  port: number
  /** The native protocol, over TCP: meters. */
  nativePort?: number
}

export const DEFAULT_WING_OSC_PORT = 2223
export const DEFAULT_WING_DISCOVERY_PORT = 2222
export const DEFAULT_WING_NATIVE_PORT = 2222

/** Where the built-in emulator listens on this computer. */
export const EMULATOR_TARGET: Readonly<ConnectionTarget> = { host: '127.0.0.1', port: 2223 }

const THIS_COMPUTER = ['127.0.0.1', 'localhost', '::1']

export const isEmulatorTarget = (target: ConnectionTarget | undefined): boolean =>
  target !== undefined &&
  target.port === EMULATOR_TARGET.port &&
  THIS_COMPUTER.includes(target.host.trim().toLowerCase())

/** A typed name and a found one may differ in case. */
export const isSameDesk = (a: ConnectionTarget | undefined, b: ConnectionTarget | undefined): boolean =>
  a !== undefined && b !== undefined && a.port === b.port && a.host.toLowerCase() === b.host.toLowerCase()

export interface EmulatorState {
  /** "external": somebody else started it, so that the application cannot stop it. */
  status: 'stopped' | 'starting' | 'running' | 'external' | 'failed'
  error?: string
}

export interface DiscoveredConsole {
  identity: ConsoleIdentity
  /** Wall clock, in ms since 1970. */
  discoveredAt: number
  /** It answered, but none of this computer's networks reaches it. */
  networkHint?: string
}
