/*
 * Keeps one picture of a console, the KnownConsole, and wires around it the parts that ask, write,
 * subscribe and sync over one OSC transport. Every datagram enters through #receive, which first
 * matches it to an open question, then hands it to the writer, the library or #learn. #learn
 * decodes and stores the value, and the resulting changes leave in batches through emitters. A
 * datagram finds its parameters only by the bindings that applyTopology builds, so a topology has
 * to be loaded or applied before values can be learned. After dispose the driver hears nothing
 * more and can't be started again.
 */
import type { ConsoleIdentity, ConsoleTopology } from '../../../shared/domain/console'
import { type EntityId, STRIP_KINDS, type StripKind } from '../../../shared/domain/entities'
import {
  isLivePath,
  type ParamChange,
  type ParamDescriptor,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../../shared/domain/params'
import type { Unsubscribe } from '../../../shared/ipc/results'
import { Emitter } from '../../../shared/utils/Emitter'
import type { CategoryLogger } from '../../logging/Logger'
import type { OscTransport, ReceivedOscMessage } from '../../transport/OscUdpTransport'
import { firstText, type OscArg } from '../../transport/oscCodec'
import type {
  ConsoleDriver,
  MeterSource,
  SyncOptions,
  SyncReport,
  VerifyOptions,
  WriteMode,
  WriteReport,
} from '../consoleDriver'
import { buildWingBindings } from './bindings'
import { WingFollowUps } from './followUps'
import { parseWingIdentity } from './identity'
import { KnownConsole } from './KnownConsole'
import { buildWingMeterLayout } from './native/meterPlan'
import {
  type NativeEndpoint,
  type NativeMeterOptions,
  UnavailableMeterSource,
  WingNativeMeterSource,
} from './native/NativeMeterSource'
import { WingPreamps } from './preamps'
import { WingRebinder } from './rebinding'
import { WING_OSC, WingRequests } from './requests'
import { wingResetState } from './resetState'
import { WingSubscription } from './subscription'
import { WingSync } from './sync'
import { WING_DEFAULT_TOPOLOGY, WING_STRIP_ROOT } from './topology'
import { decodeWingValue } from './valueCodec'
import type { WingBinding } from './WingBinding'
import { WingLibrary } from './WingLibrary'
import { WingWriter } from './writes'

/**
 * All optional: the constructor fills in the numbers that are left out, such as 1000 ms for a
 * query, 48 requests at once and 1200 bytes for a packed write.
 */
export interface WingDriverOptions {
  queryTimeoutMs?: number
  /** Requests under way while many are read. */
  syncConcurrency?: number
  /** Parameters of the first screen that each heartbeat reads again. */
  probeBatch?: number
  /** Limit of a packed write's text: a larger datagram would be cut into pieces on its way. */
  bulkDatagramBytes?: number
  bulkBurst?: number
  bulkIntervalMs?: number
  /** Where the console sends its meters from; without it there are none. */
  nativeEndpoint?: NativeEndpoint
  /**
   * Without an endpoint these have no effect. An onGap among them would be replaced by the
   * driver's own.
   */
  nativeMeterOptions?: NativeMeterOptions
}

/** Speaks to a WING over OSC. */
export class WingDriver implements ConsoleDriver {
  readonly family = 'wing'
  readonly library: WingLibrary

  readonly #log: CategoryLogger
  readonly #options: WingDriverOptions
  /**
   * The same object goes to the rebinder, preamps, follow-ups, writer, subscription and sync. It
   * is changed in place: putting another one here would leave them working on the old state.
   */
  readonly #known = new KnownConsole()
  readonly #requests: WingRequests
  readonly #rebinder: WingRebinder
  readonly #preamps: WingPreamps
  readonly #followUps: WingFollowUps
  readonly #writer: WingWriter
  readonly #subscription: WingSubscription
  readonly #sync: WingSync

  readonly #changes = new Emitter<readonly ParamChange[]>()
  readonly #overruled = new Emitter<ParamChange>()
  readonly #descriptorsChanged = new Emitter<void>()
  readonly #contention = new Emitter<boolean>()
  readonly #gaps = new Emitter<void>()
  /**
   * Carries the name of the console that answered, or undefined when its answer could not be read
   * as an identity.
   */
  readonly #otherConsole = new Emitter<string | undefined>()
  readonly #stopListening: Unsubscribe
  /** Of the console that has identified itself. */
  #serial: string | undefined
  /**
   * In order of arrival and not merged by key. One batch can hold the same parameter twice, so
   * listeners have to apply it from first to last.
   */
  #pending: ParamChange[] = []
  #emission: NodeJS.Immediate | undefined
  #announcement: NodeJS.Timeout | undefined

  /**
   * The parts are built in the order in which they need each other. Callbacks that reach a part
   * built later are closures, which look the field up when they are called. Listening to the
   * transport comes last, so that no datagram meets a driver that is only half built.
   */
  constructor(transport: OscTransport, log: CategoryLogger, options: WingDriverOptions = {}) {
    const { queryTimeoutMs: timeoutMs = 1000, syncConcurrency: concurrency = 48 } = options
    this.#log = log
    this.#options = options

    const known = this.#known
    const announce = () => this.#descriptorsChanged.emit()
    // Looks into the bindings at each call, so it also follows those that a later topology brings.
    const isBound = (address: string) => known.params.isBound(address)
    const requests = new WingRequests(transport, { timeoutMs, concurrency, isBound })
    const announceSoon = () => this.#announceSoon()
    const rebinder = new WingRebinder({ known, requests, concurrency, announce, announceSoon })
    const preamps = new WingPreamps({ known, requests, announceSoon })
    this.#requests = requests
    this.#rebinder = rebinder
    this.#preamps = preamps
    // The writer needs the follow-ups and they need the writer: the closure breaks the circle,
    // since #writer is not assigned yet at this point.
    const followUps = new WingFollowUps({ known, requests, rebinder, preamps, drained: () => this.#writer.drained() })
    this.#followUps = followUps
    this.#writer = new WingWriter({
      known,
      requests,
      followUps,
      transport,
      log,
      onOverruled: (change) => this.#overruled.emit(change),
      concurrency,
      // A silent console gives false without a look. Otherwise the look is over before true comes
      // back, so a scene loaded in the meantime has already called off the writes that were
      // waiting.
      catchUp: async () => {
        const isAwake = await requests.isAwake()
        if (isAwake) await this.library.look()
        return isAwake
      },
      bulkDatagramBytes: options.bulkDatagramBytes ?? 1200,
      bulkBurst: options.bulkBurst ?? 8,
      bulkIntervalMs: options.bulkIntervalMs ?? 4,
    })
    this.#subscription = new WingSubscription({
      known,
      requests,
      transport,
      log,
      concurrency,
      probeBatch: options.probeBatch ?? 48,
      onContention: (contended) => this.#contention.emit(contended),
    })
    this.#sync = new WingSync({
      known,
      requests,
      rebinder,
      preamps,
      log,
      concurrency,
      timeoutMs,
      // Goes past the requests, so nothing waits for it or times out. The answer still comes
      // through #receive, where its serial is compared.
      askWhoAnswers: () => transport.send({ address: WING_OSC.info, args: [] }),
      announce,
      emit: () => this.#emitChanges(),
    })
    this.library = new WingLibrary({
      ask: (address, tries, args) => requests.ask(address, tries, args),
      // Library messages take their turn in the writer, in one order with the parameter writes.
      // The promise waits for the writer to drain, which lets the library send its action after
      // the number it depends on.
      send: (message) => {
        this.#writer.sendInTurn(message)
        return this.#writer.drained()
      },
    })
    // Writes still waiting were meant for the state before the load and would otherwise land on
    // top of the scene's own values.
    this.library.onLoaded(() => this.#writer.callOff())
    this.#stopListening = transport.onMessage((message) => this.#receive(message))
  }

  /**
   * Sets the serial that #receive compares later answers with. An answer that can't be read as an
   * identity throws before that, and the serial known so far stays.
   */
  async identify(timeoutMs?: number): Promise<ConsoleIdentity> {
    const answer = await this.#requests.query(WING_OSC.info, timeoutMs)
    const identity = identityIn(answer)
    if (!identity) throw new Error(`Device at ${answer.from.address} did not identify as a WING console`)
    this.#serial = identity.serial
    return identity
  }

  async ping(timeoutMs?: number): Promise<number> {
    const sentAt = performance.now()
    // Has to be read before the query below, which would itself make the address one that is
    // waited for.
    const isAsked = this.#requests.isWaitingFor(WING_OSC.info)
    const answered = this.#requests.query(WING_OSC.info, timeoutMs)
    // With the question: on an address that two consoles share, its answer tells whose values are read and will come.
    if (!isAsked) void this.#subscription.probe()
    // Only the identity answer is timed. The probe runs beside it and does not lengthen the
    // result.
    await answered
    return performance.now() - sentAt
  }

  /** What the console leaves unanswered is as on the usual console. */
  async loadTopology(): Promise<ConsoleTopology> {
    const usual = WING_DEFAULT_TOPOLOGY
    // The five parts are asked for at the same time. Should one of them reject, the whole load
    // does, and the topology in use stays because it is replaced only further down.
    const [strips, fxSlots, muteGroups, sourceGroups, outputGroups] = await Promise.all([
      Promise.all(
        STRIP_KINDS.map(async (kind) => [
          kind,
          credible(await this.#countChildren(`/${WING_STRIP_ROOT[kind]}`), usual.strips[kind]),
        ]),
      ),
      this.#countChildren('/fx'),
      this.#countChildren('/mgrp'),
      this.#loadGroups('/io/in', usual.sourceGroups),
      this.#loadGroups('/io/out', usual.outputGroups ?? {}),
    ])
    // A count is held to twice the usual one, and zero falls back to it: with 8 as usual, 10 stays
    // 10, 40 becomes 16 and 0 becomes 8.
    const topology: ConsoleTopology = {
      strips: Object.fromEntries(strips) as Record<StripKind, number>,
      fxSlots: credible(fxSlots, usual.fxSlots),
      muteGroups: credible(muteGroups, usual.muteGroups),
      sourceGroups,
      outputGroups,
    }
    this.applyTopology(topology)
    this.#log.info('Console topology loaded', {
      strips: topology.strips,
      fxSlots: topology.fxSlots,
      sourceGroups: Object.keys(sourceGroups).length,
    })
    return topology
  }

  /** Installs a topology that is known already. */
  applyTopology(topology: ConsoleTopology): void {
    const { params } = this.#known
    this.#known.topology = topology
    this.#preamps.reset()
    // Without clearing, bindings that the new topology no longer has would go on taking values.
    // Clearing and refilling happen without an await, so no datagram arrives while the table is
    // half full.
    params.clear()
    for (const binding of buildWingBindings(topology)) params.add(binding)
    // Comes after the last binding is added: a listener that asks for the descriptors right away
    // gets the full list.
    this.#descriptorsChanged.emit()
  }

  getTopology(): ConsoleTopology | undefined {
    return this.#known.topology
  }

  getDescriptors(): ParamDescriptor[] {
    return this.#known.params.descriptors()
  }

  hasParam(key: ParamKey): boolean {
    return this.#known.params.getByKey(key) !== undefined
  }

  /**
   * Only works out the values and sends nothing. The map is empty as long as no topology is known.
   */
  resetState(): Map<ParamKey, ParamValue> {
    const { topology, params } = this.#known
    return topology ? wingResetState(topology, params.all()) : new Map()
  }

  sync(options?: SyncOptions): Promise<SyncReport> {
    return this.#sync.run(options)
  }

  write(changes: readonly ParamChange[], mode: WriteMode): WriteReport {
    return this.#writer.write(changes, mode)
  }

  allSent(): Promise<void> {
    return this.#writer.drained()
  }

  handledSince(key: ParamKey, time: number): boolean {
    return this.#known.handledSince(key, time)
  }

  /**
   * Stricter than handledSince: the parameter must also count as changed since the same moment.
   */
  toldOfHandSince(key: ParamKey, time: number): boolean {
    return this.#known.handledSince(key, time) && this.#known.changedSince(key, time)
  }

  hasConfirmed(change: ParamChange): boolean {
    return this.#known.hasConfirmed(change)
  }

  wasSilentSince(time: number): boolean {
    return this.#requests.wasSilentSince(time)
  }

  verifyWrites(changes: readonly ParamChange[], options?: VerifyOptions): Promise<ParamKey[]> {
    return this.#writer.verifyWrites(changes, options)
  }

  settled(): Promise<void> {
    return this.#followUps.settled()
  }

  /**
   * Listeners get the waiting changes before this returns, instead of at the end of the event
   * loop's turn. With nothing waiting it does nothing.
   */
  tellNow(): void {
    this.#emitChanges()
  }

  /**
   * The keys are put in doubt before the questions go out. Nobody waits for the answers here: they
   * come back through #receive like any others.
   */
  refresh(keys: readonly ParamKey[]): void {
    for (const key of keys) this.#known.doubt(key)
    void this.#requests.refresh(this.#known.params.addressesOf(keys))
  }

  /**
   * Sends out waiting changes before it resolves, so the caller's listeners already know the
   * values that arrived on the way.
   */
  async reachInputs(inputs: readonly EntityId[]): Promise<void> {
    await this.#preamps.reachInputs(inputs)
    this.#emitChanges()
  }

  startSubscription(): void {
    this.#subscription.start()
  }

  stopSubscription(): void {
    this.#subscription.stop()
  }

  onChanges(listener: (changes: readonly ParamChange[]) => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  onOverruled(listener: (change: ParamChange) => void): Unsubscribe {
    return this.#overruled.on(listener)
  }

  onDescriptorsChanged(listener: () => void): Unsubscribe {
    return this.#descriptorsChanged.on(listener)
  }

  onSubscriptionContention(listener: (contended: boolean) => void): Unsubscribe {
    return this.#contention.on(listener)
  }

  onGap(listener: () => void): Unsubscribe {
    return this.#gaps.on(listener)
  }

  onOtherConsole(listener: (name: string | undefined) => void): Unsubscribe {
    return this.#otherConsole.on(listener)
  }

  /**
   * The layout is fixed when the source is made, from the topology of that moment or else the
   * default one. A source made earlier does not follow a later applyTopology, so a new one is
   * needed then.
   */
  createMeterSource(): MeterSource {
    const { nativeEndpoint, nativeMeterOptions } = this.#options
    const layout = buildWingMeterLayout(this.#known.topology ?? WING_DEFAULT_TOPOLOGY)
    if (!nativeEndpoint) return new UnavailableMeterSource(layout)
    // A gap in the meter stream also counts as a hint for the subscription, which hears of it
    // before the outside listeners do.
    const onGap = () => {
      this.#subscription.gapNoticed()
      this.#gaps.emit()
    }
    return new WingNativeMeterSource(layout, nativeEndpoint, this.#log, { ...nativeMeterOptions, onGap })
  }

  /**
   * Cuts off the transport first, so that no datagram reaches parts that are already closed. The
   * emitters are emptied last.
   */
  dispose(): void {
    this.#stopListening()
    this.#subscription.stop()
    this.#rebinder.dispose()
    this.#requests.close()
    this.#followUps.dispose()
    this.#writer.dispose()
    this.library.dispose()
    clearImmediate(this.#emission)
    clearTimeout(this.#announcement)
    // Changes not yet delivered are thrown away, not sent out.
    this.#pending = []
    this.#changes.clear()
    this.#overruled.clear()
    this.#descriptorsChanged.clear()
    this.#contention.clear()
    this.#gaps.clear()
    this.#otherConsole.clear()
  }

  /**
   * Counts the children with purely numeric names, not the highest number: "1", "2" and "name"
   * make 2, and so do "1" and "3".
   */
  async #countChildren(node: string): Promise<number> {
    const names = await this.#requests.list(node)
    return names.filter((name) => /^\d+$/.test(name)).length
  }

  async #loadGroups(node: string, usual: Record<string, number>): Promise<Record<string, number>> {
    const listed = (await this.#requests.list(node)).filter((name) => GROUP_NAME.test(name))
    // At most twice as many groups as usual are taken, which also limits the questions that
    // follow. With an empty usual record the limit is 0, and that empty record is returned.
    const names = listed.slice(0, 2 * Object.keys(usual).length)
    if (names.length === 0) return usual
    const sizes = await Promise.all(names.map((name) => this.#countChildren(`${node}/${name}`)))
    // A group whose children can't be counted gets its usual size, or 0 if it is not among the
    // usual ones.
    return Object.fromEntries(names.map((name, at) => [name, sizes[at] || (usual[name] ?? 0)]))
  }

  /**
   * The order matters: questions are answered before any early return, or their askers would wait
   * in vain. The library comes before the look for bindings, as its addresses need none.
   */
  #receive(message: ReceivedOscMessage): void {
    const { address, args } = message
    // The console answers packed writes on the same address as the question who it is.
    const isIdentity = address === WING_OSC.statusReply && firstText(args)?.startsWith('WING,')
    const answers = isIdentity ? WING_OSC.info : address
    // The time at which the question was asked, or undefined for what the console sends by itself.
    // The steps below tell answers from updates by this alone.
    const askedAt = this.#requests.answer(answers, message)
    // Before identify has succeeded there is no serial to compare, so nothing is reported.
    // Afterwards an unreadable answer counts as another console too, with no name.
    if (answers === WING_OSC.info) {
      const identity = identityIn(message)
      if (this.#serial !== undefined && identity?.serial !== this.#serial) this.#otherConsole.emit(identity?.name)
      return
    }
    if (address.endsWith('*')) {
      this.#writer.statusArrived(address, firstText(args) ?? '')
      return
    }
    if (askedAt === undefined) this.library.pushed(message)
    const bindings = this.#known.params.getByAddress(address)
    if (bindings.length === 0) return
    // Answers don't count here, because they would come without a subscription as well. It is told
    // once for each datagram, however many bindings share the address.
    if (askedAt === undefined) this.#subscription.updateArrived(bindings)
    for (const binding of bindings) this.#learn(binding, args, askedAt)
  }

  #learn(binding: WingBinding, args: readonly OscArg[], askedAt: number | undefined): void {
    const value = decodeWingValue(binding, args)
    if (value === undefined) return
    const { key } = binding
    const isAsked = askedAt !== undefined
    // heard() stands first in the condition below so that it runs for parameters that are not live
    // too; swapping the two would skip it for them.
    const known = this.#known
    // What a scene has yet to bring there comes too late.
    if (known.heard(binding, value, performance.now(), isAsked) && isLivePath(splitParamKey(key).path)) {
      this.#writer.withdraw(new Set([key]))
    }
    // The value in such an answer is older than what is known by now and must not replace it.
    // Updates that come unasked are never dropped here.
    if (isAsked && known.hasOvertaken(key, askedAt)) return
    // Compared before the new value is stored, since afterwards it would always look unchanged.
    const isNew = known.values.get(key) !== value
    if (isAsked && isNew && known.isReported(binding)) known.corrections++
    known.values.set(key, value)
    known.unverified.delete(key)
    // When the writer claims the value as its own concern, no change is queued for the listeners.
    // The follow-ups hear of it either way.
    if (!this.#writer.found(binding, value)) this.#queueChange({ key, value })
    this.#followUps.reported(key, { isAsked, isNew })
  }

  /** A recall changes many models and patches at once, and every window then reads thousands of descriptors again. */
  #announceSoon(): void {
    // A running timer is kept, not restarted: changes at 0, 10 and 20 ms lead to one announcement
    // at about 25 ms, and a steady stream can't put it off forever.
    this.#announcement ??= setTimeout(() => {
      this.#announcement = undefined
      this.#descriptorsChanged.emit()
    }, ANNOUNCE_DELAY_MS)
  }

  /** Everything received in one turn of the event loop leaves as one batch, after the last datagram of the turn. */
  #queueChange(change: ParamChange): void {
    this.#pending.push(change)
    this.#emission ??= setImmediate(() => this.#emitChanges())
  }

  #emitChanges(): void {
    clearImmediate(this.#emission)
    this.#emission = undefined
    if (this.#pending.length === 0) return
    // The list is swapped before the listeners run. A change that one of them causes goes into the
    // next batch, and a nested call can't send this one again.
    const changes = this.#pending
    this.#pending = []
    this.#changes.emit(changes)
  }
}

const ANNOUNCE_DELAY_MS = 25

/** A larger console may come, but each strip takes hundreds of parameters. */
const credible = (count: number, usual: number): number => Math.min(count, 2 * usual) || usual

/**
 * The groups become the fields of a record: "constructor" is there before anybody sets it. Those of the console's
 * internal signals begin with "$".
 */
const GROUP_NAME = /^[A-Z$][A-Z$\d]*$/

/**
 * The sender's address goes into the identity along with the text. An answer without text is
 * parsed as an empty one.
 */
const identityIn = ({ args, from }: ReceivedOscMessage): ConsoleIdentity | undefined =>
  parseWingIdentity(firstText(args) ?? '', from.address)
