import type { SyncProgress } from '../../shared/domain/connection'
import type { ConsoleFamily, ConsoleIdentity, ConsoleTopology } from '../../shared/domain/console'
import type { ConsoleLibraryState } from '../../shared/domain/consoleLibrary'
import type { EntityId } from '../../shared/domain/entities'
import type { MeterLayout } from '../../shared/domain/meters'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue } from '../../shared/domain/params'
import type { Unsubscribe } from '../../shared/ipc/results'

/**
 * The one boundary between the session services and a console. Addresses, datagrams, wire types and
 * the timing of a console family stay behind it; a driver neither opens nor closes its transport.
 */
export interface ConsoleDriver {
  /** Absent when the console's own show library can't be reached. */
  readonly library?: ConsoleLibrary
  readonly family: ConsoleFamily

  /** Fails with an error whose name contains "Timeout" when nothing answers. */
  identify(timeoutMs?: number): Promise<ConsoleIdentity>
  /** The round trip in milliseconds; fails like `identify`. Each looks for changes that never reached us, too. */
  ping(timeoutMs?: number): Promise<number>
  /** Learns what the console has, rebuilds the parameters for it and yields it. */
  loadTopology(): Promise<ConsoleTopology>
  getTopology(): ConsoleTopology | undefined

  /** The parameters of this moment; `onDescriptorsChanged` announces every change of the set. */
  getDescriptors(): ParamDescriptor[]
  hasParam(key: ParamKey): boolean
  /** The whole console at its reset values, stage wiring left out; empty without a topology. */
  resetState(): Map<ParamKey, ParamValue>

  /** Everything read reaches the change listeners before the report does. */
  sync(options?: SyncOptions): Promise<SyncReport>
  /** Never fails: what can't be sent is in `skipped`. */
  write(changes: readonly ParamChange[], mode: WriteMode): WriteReport
  /** Done when everything written has left; a driver that is disposed of drops what is still queued. */
  allSent(): Promise<void>
  /**
   * Somebody has set it since that time on the monotonic clock, here or at the console. No scene has, nor a button that acts
   * while it is held.
   */
  handledSince(key: ParamKey, time: number): boolean
  /** The same, and the console has told of it by itself: what only a reading finds may be of a scene that it has loaded. */
  toldOfHandSince(key: ParamKey, time: number): boolean
  /** The console has told that it holds this since a recall has written it. */
  hasConfirmed(change: ParamChange): boolean
  /** The console has been away for a moment since that time on the monotonic clock: what was sent may be lost. */
  wasSilentSince(time: number): boolean
  /** Reads written values back, sends again what the console missed, and yields the keys that still differ. */
  verifyWrites(changes: readonly ParamChange[], options?: VerifyOptions): Promise<ParamKey[]>

  /** Done when all has been read that the latest changes brought along: a new model's parameters, a new input's preamp. */
  settled(): Promise<void>

  /** Asks for these values once more; the answers come as changes. */
  refresh(keys: readonly ParamKey[]): void

  /**
   * Makes the preamps of these inputs reachable by the inputs' own keys, and reads them. Usually only those can be reached
   * that a strip plays.
   */
  reachInputs(inputs: readonly EntityId[]): Promise<void>

  /** Starts the console's unsolicited changes and their upkeep; calling it again restarts both. */
  startSubscription(): void
  stopSubscription(): void

  /** What has come in reaches the listeners at once, and not only after this turn of the event loop. */
  tellNow(): void
  onChanges(listener: (changes: readonly ParamChange[]) => void): Unsubscribe
  /** A control that somebody pulls stands there, and not where the pull has counted from: its steps have not been sent. */
  onOverruled(listener: (change: ParamChange) => void): Unsubscribe
  onDescriptorsChanged(listener: () => void): Unsubscribe
  /** True while another client has taken the console's change feed. */
  onSubscriptionContention(listener: (contended: boolean) => void): Unsubscribe
  /** The network was away, too briefly for a heartbeat to notice: word of changes may have got lost. */
  onGap(listener: () => void): Unsubscribe
  /** Another console answers at the address than the one that has identified itself; with its name, if it has one. */
  onOtherConsole(listener: (name: string | undefined) => void): Unsubscribe

  createMeterSource(): MeterSource
  /** Ends everything: waiting requests fail, and no listener is called once it has returned. */
  dispose(): void
}

/**
 * immediate: now, one message a change, and once more where the network has lost a lasting one (buttons, a linked desk).
 * held: the same, for a button that acts while it is held. What somebody has set by hand is his, this only passes.
 * coalesced: the latest value of each parameter, at the next tick (drags).
 * bulk: packed and paced (recalls).
 */
export type WriteMode = 'immediate' | 'held' | 'coalesced' | 'bulk'

export interface WriteReport {
  /** Accepted changes, those that are still queued included. */
  sent: number
  skipped: ParamKey[]
}

export type SyncTier = ParamDescriptor['syncPriority']

export interface SyncOptions {
  signal?: AbortSignal
  onProgress?: (progress: SyncProgress) => void
  /** Tiers to read; all three when absent. */
  priorities?: readonly SyncTier[]
}

export interface SyncReport {
  requested: number
  received: number
  /** Values that had changed without our hearing of it. */
  changed: number
  /** Parameters that the console didn't answer; the driver has removed them. */
  unsupported: ParamKey[]
  durationMs: number
}

export interface VerifyOptions {
  /** Rounds of sending again that may follow the first read-back; 2 when absent. */
  rounds?: number
  /** An aborted verification yields an empty list. */
  signal?: AbortSignal
  /** On the monotonic clock: what somebody has changed since then is left alone. From now on when absent. */
  since?: number
  /** With `rewrite`: wait this long after the values have left, then send those keys once more. */
  rewriteAfterMs?: number
  rewrite?: readonly ParamKey[]
  /** Also yields the keys for which the console gives no answer: they may or may not have arrived. */
  strict?: boolean
  /**
   * What still differs is sent until the console says that it has got it. Keys for which this holds are then left out: it
   * may have other ranges or models.
   */
  mayRefuse?: (key: ParamKey) => boolean
  /** On the monotonic clock, when a hand has set them: if the console has been away since, nothing is made louder any more. */
  meantAt?: number
}

/** One value a slot of the layout, then one an analyser band. */
export type MeterFrameListener = (values: Float32Array) => void

export interface MeterSource {
  /** False when the console offers no meters: such a source never delivers a frame. */
  readonly supported: boolean
  readonly layout: MeterLayout
  /** Starting again replaces the listener. */
  start(fps: number, onFrame: MeterFrameListener): void
  /** A wish: a console may choose its own rate. */
  setRate(fps: number): void
  stop(): void
}

export type ConsoleLibraryReading = Omit<ConsoleLibraryState, 'supported' | 'updatedAt'>

/** The shows and scenes that are stored on the console. */
export interface ConsoleLibrary {
  read(): Promise<ConsoleLibraryReading>
  /**
   * Loads a scene of the open show by the console's own number, from 1. False when the console doesn't take the number:
   * then nothing is loaded. Whether it has loaded the scene, `onLoaded` and the next reading tell.
   */
  recall(index: number): Promise<boolean>
  /** Does nothing when the scene at another place than `from` is on: somebody at the desk has taken the same cue. */
  step(direction: 'next' | 'prev', from: number): Promise<boolean>
  /** The console has loaded a scene, whoever asked for it, and be it the one that was loaded already. */
  onLoaded(listener: () => void): Unsubscribe
  /** A show was opened or closed, and none of its scenes is loaded: the mix stays as it is. */
  onOpened(listener: () => void): Unsubscribe
}
