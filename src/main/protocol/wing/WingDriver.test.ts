/*
 * Runs a WingDriver against a console held in memory and checks both sides: the messages that
 * reach the console, and the changes, reports and errors that come back. A test first lays down
 * what the console answers, then calls the driver, then looks at what was sent and at the batches
 * collected. What the console says of its own accord, echoes of writes included, has to be said by
 * the test, because a write alone gets no answer. connect gives a fresh pair of console and
 * driver, and watching builds on it a session that has been read once and subscribed. Drivers and
 * heartbeat intervals are kept in two shared lists that are emptied after each test, so that no
 * timer reaches into the next one.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import type { ConsoleTopology } from '../../../shared/domain/console'
import type { ParamChange, ParamKey, ParamValue } from '../../../shared/domain/params'
import { nullLogger } from '../../logging/Logger'
import type { OscMessageListener, OscTransport } from '../../transport/OscUdpTransport'
import { type OscArg, type OscMessage, oscf, osci, oscs } from '../../transport/oscCodec'
import { WING_DEFAULT_TOPOLOGY } from './topology'
import { WingDriver, type WingDriverOptions } from './WingDriver'

/** A console that says only what the test has it say. */
class ScriptedConsole implements OscTransport {
  readonly isOpen = true
  readonly sent: OscMessage[] = []
  /**
   * Kept apart from sent, so neither writes nor readsOf counts what goes out this way.
   */
  readonly coalesced: OscMessage[] = []
  /** What each address answers to a read. */
  readonly answers = new Map<string, OscArg[]>()
  /** How many reads of an address the network still loses. */
  readonly lost = new Map<string, number>()
  /**
   * A set, so that the same listener registered twice hears a message once.
   */
  readonly #listeners = new Set<OscMessageListener>()

  send(message: OscMessage) {
    // Recorded before the loss is decided: a test counts what the driver sent, also where the
    // console never got it.
    this.sent.push(message)
    const lost = this.lost.get(message.address) ?? 0
    // The old count decides and the new one is stored. With 2, the first message is lost and
    // leaves 1, the second is lost and leaves 0, the third gets through. Below zero nothing is
    // lost. Writes to the address use up the count just like reads.
    this.lost.set(message.address, lost - 1)
    if (lost > 0) return
    // A message without arguments is a read. A write gets no answer even where one is laid down,
    // and a read of an address without an answer meets silence, which the driver can end only by
    // its time-out.
    const answer = message.args.length === 0 ? this.answers.get(message.address) : undefined
    // Before any timer: on a busy machine the short time-outs of these tests would pass first.
    if (answer) queueMicrotask(() => this.say(message.address, ...answer))
  }

  sendCoalesced(message: OscMessage) {
    this.coalesced.push(message)
  }

  /**
   * Listeners run before this returns, so a test may look at messages sent in reaction right away.
   * Change batches come later, and for those it has to wait.
   */
  say(address: string, ...args: OscArg[]) {
    const from = { address: '10.0.0.2', port: 2223 }
    for (const listener of this.#listeners) listener({ address, args, receivedAt: performance.now(), from })
  }

  onMessage(listener: OscMessageListener) {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  /** Values sent, as "address value". */
  get writes() {
    // Reads have no first argument and drop out. A packed write goes to the address "/", so it
    // shows as "/ /ch.1.fdr=-1", whereas a single one shows as "/ch/1/fdr -1".
    return this.sent.flatMap(({ address, args: [first] }) => (first ? [`${address} ${first.value}`] : []))
  }

  readsOf(address: string) {
    return this.sent.filter((message) => message.address === address && message.args.length === 0).length
  }

  onError = () => () => {}
  open = async () => {}
  close = async () => {}
  getStats = () => ({ txMessages: 0, rxMessages: 0, txBytes: 0, rxBytes: 0, droppedMessages: 0 })
}

const drivers: WingDriver[] = []
const heartbeats: NodeJS.Timeout[] = []
afterEach(() => {
  // The real clock comes back first, so that neither the clean-up nor the next test runs on a
  // faked one. splice(0) hands over the entries and empties the list in one step, so nothing is
  // disposed twice.
  vi.useRealTimers()
  for (const driver of drivers.splice(0)) driver.dispose()
  for (const heartbeat of heartbeats.splice(0)) clearInterval(heartbeat)
})

/**
 * Kept small so that a sync has few parameters to read. The one effect slot is there in each of
 * these topologies, which is why tests without channels can still use fx.1.
 */
const topologyOf = (ch: number, dca: number): ConsoleTopology => ({
  strips: { ch, aux: 0, bus: 0, main: 0, mtx: 0, dca },
  fxSlots: 1,
  muteGroups: 0,
  sourceGroups: {},
})

function connect(options: WingDriverOptions = {}, topology = topologyOf(4, 0)) {
  const desk = new ScriptedConsole()
  // The options of the test come last and win over the short time-out, which keeps tests quick in
  // which the console stays silent.
  const driver = new WingDriver(desk, nullLogger, { queryTimeoutMs: 40, ...options })
  drivers.push(driver)
  driver.applyTopology(topology)
  const batches: ParamChange[][] = []
  // Each batch is copied, so that the record stays as it was delivered whatever happens to the
  // array afterwards.
  driver.onChanges((changes) => batches.push([...changes]))
  return { desk, driver, batches }
}

/**
 * The three forms of one level in an answer: text, position and number. The text is rounded and
 * the number is not: -14.609375 gives "-14.6" and -14.609375. The position is 0.5 for all levels,
 * so no test may rely on it. Tests use it for other numbers as well.
 */
const decibels = (db: number): OscArg[] => [oscs(db.toFixed(1)), oscf(0.5), oscf(db)]

test('the answer to who it is also answers the heartbeat, and is no answer to a packed write', async () => {
  const { desk, driver } = connect()
  // Written first, so that a packed write is still waiting for a verdict when the identity arrives
  // on the same address as the verdicts.
  driver.write([{ key: 'ch.1/fader', value: -1 }], 'bulk')
  const [identity, roundTrip] = [driver.identify(), driver.ping()]
  expect(desk.readsOf('/?')).toBe(1)
  desk.say('/*', oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6'))
  expect(await identity).toMatchObject({ name: 'FOH', serial: 'S123', firmware: '3.0.6' })
  expect(await roundTrip).toBeGreaterThanOrEqual(0)

  // The error must still find the packed write. Had the identity passed for its verdict, the fader
  // would not be sent once more by its own address.
  desk.say('/*', oscs('VALUE ERROR'))
  expect(desk.writes).toEqual(['/ /ch.1.fdr=-1', '/ch/1/fdr -1'])
})

test('other devices and silence are told apart', async () => {
  const { desk, driver } = connect()
  const other = driver.identify()
  // The text lacks the WING at its start. The address in the error is the sender's, not the one
  // that the text claims.
  desk.say('/?', oscs('X32,1.2.3.4'))
  await expect(other).rejects.toThrow('Device at 10.0.0.2 did not identify as a WING console')
  // The argument is the time-out of this one ping, and the message repeats it instead of the 40 ms
  // of the driver.
  await expect(driver.ping(5)).rejects.toMatchObject({
    name: 'WingTimeoutError',
    message: 'No reply for /? within 5 ms',
  })
})

test('another console that has taken over the address gives itself away', async () => {
  const { desk, driver } = connect()
  const others = vi.fn()
  driver.onOtherConsole(others)
  const answering = (name: string, serial: string) =>
    desk.answers.set('/?', [oscs(`WING,10.0.0.2,${name},ngc-full,${serial},3.0.6`)])
  answering('FOH', 'S123')
  await driver.identify()
  await driver.ping()
  expect(others).not.toHaveBeenCalled()
  answering('MON', 'S999')
  await driver.ping()
  expect(others).toHaveBeenCalledExactlyOnceWith('MON')

  // For a moment in the middle of a read.
  others.mockClear()
  // The other console answers at the start of the read, and the first one is back as soon as
  // progress is reported. A check made only at the end would miss the change.
  await driver.sync({ priorities: [0], onProgress: () => answering('FOH', 'S123') })
  expect(others).toHaveBeenCalledWith('MON')
  others.mockClear()
  // The console identified first stays the measure: its return is no news, although the last one
  // reported was another.
  await driver.ping()
  expect(others).not.toHaveBeenCalled()
})

test('a heartbeat that overlaps the last one survives a lost datagram', async () => {
  const { desk, driver } = connect()
  const lost = driver.ping(1000).catch(() => 'lost')
  // Two pings made together share one read, as the first test shows. After this wait the second
  // has to send its own, or the loss of the first datagram would cost both.
  await sleep(501)
  const next = driver.ping(1000)
  expect(desk.readsOf('/?')).toBe(2)
  desk.say('/*', oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6'))
  // Measured from its own start. Counted from the first ping, the time would be above 500 ms. The
  // same reply also settles the first ping, which still has time left of its 1000 ms.
  expect(await next).toBeLessThan(500)
  expect(await lost).not.toBe('lost')
})

test('a lost read is repeated before its time is up, and its second answer is no hand at the desk', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 1000 })
  const wanted = [{ key: 'ch.1/fader', value: -3 }] as const
  driver.write(wanted, 'bulk')
  // No rounds means that values are read and compared but not sent again.
  const missed = driver.verifyWrites(wanted, { rounds: 0 })
  await vi.waitFor(() => expect(desk.readsOf('/ch/1/fdr')).toBe(2))
  // One answer for the read and one for its repetition. If the second passed for a move at the
  // desk, the fader would count as handled since the write and be left out of the result, although
  // -10 is not the -3 that was written.
  for (const db of [-10, -10]) desk.say('/ch/1/fdr', ...decibels(db))
  expect(await missed).toEqual(['ch.1/fader'])
})

test('on a slow link a read that takes its time is not sent twice', async () => {
  vi.useFakeTimers()
  const { desk, driver } = connect({ queryTimeoutMs: 1000 })
  const identified = driver.identify()
  // The identity takes 150 ms, and that is how the driver learns that the link is slow. Without
  // this step the read below would be repeated as on a quick link.
  await vi.advanceTimersByTimeAsync(150)
  desk.say('/*', oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6'))
  await identified
  driver.refresh(['ch.1/fader'])
  await vi.advanceTimersByTimeAsync(200)
  expect(desk.readsOf('/ch/1/fdr')).toBe(1)
})

test('what arrives together leaves as one batch', async () => {
  const { desk, batches } = connect()
  desk.say('/ch/1/fdr', ...decibels(-3))
  // An address that belongs to no parameter is dropped, and the changes around it still share a
  // batch.
  desk.say('/nowhere', oscs('x'))
  desk.say('/ch/2/mute', oscs('1'), oscf(1), osci(1))
  // Nothing is delivered while messages are still being handled. The batch goes out in a later
  // turn of the event loop, which the wait for setImmediate lets pass.
  expect(batches).toEqual([])
  await new Promise(setImmediate)
  expect(batches).toEqual([
    [
      { key: 'ch.1/fader', value: -3 },
      { key: 'ch.2/mute', value: true },
    ],
  ])
})

test('a console that answers nonsense fills neither the memory nor the windows', async () => {
  const { desk, driver, batches } = connect({ queryTimeoutMs: 5 })
  const thousands = Array.from({ length: 10_000 }, (_, at) => oscs(String(at + 1)))
  const endless = oscs('x'.repeat(30_000))
  desk.answers.set('/ch', thousands)
  // The first two names exist on each plain object already, so as keys of the source groups they
  // would not behave like entries of their own. They and the endless name are left out, while LCL
  // stays.
  desk.answers.set('/io/in', [oscs('constructor'), oscs('__proto__'), endless, oscs('LCL')])
  desk.answers.set('/ch/1/eq', thousands)
  const { strips, sourceGroups } = await driver.loadTopology()
  // The 10,000 listed channels are cut to 80. Nothing answers for the inputs of LCL, and it still
  // gets 8.
  expect([strips.ch, sourceGroups]).toEqual([80, { LCL: 8 }])

  desk.say('/ch/1/name', endless)
  desk.say('/ch/1/eq/mdl', oscs('PULSE'))
  // The change of model makes the driver list the parameters of the equaliser, which takes a read,
  // so they appear only after a while.
  await vi.waitFor(() => expect(driver.hasParam('ch.1/eq.param.1')).toBe(true))
  expect(driver.getDescriptors().filter(({ key }) => key.startsWith('ch.1/eq.param.')).length).toBeLessThan(200)
  expect(String(batches[0]?.[0]?.value).length).toBeLessThan(2000)
})

test('the internal signals that a console lists are sources too, with names that follow their strips', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 5 })
  desk.answers.set('/io/in', [oscs('LCL'), oscs('$BUS')])
  desk.answers.set('/io/in/$BUS', [oscs('1'), oscs('2')])
  // $BUS gets its 2 from the two entries listed under it, while LCL, which has no list here, keeps
  // 8.
  expect((await driver.loadTopology()).sourceGroups).toEqual({ LCL: 8, $BUS: 2 })
  expect(driver.getDescriptors().find(({ key }) => key === 'in.$BUS.2/name')).toMatchObject({ readOnly: true })
})

test('a bulk write is packed in order, and no name can write to anything else', () => {
  const { desk, driver } = connect()
  // The values show one rule each. In a packed text the comma in the name would begin a second
  // assignment, to the main fader. Channel 99 is not in this topology of 4, host.strip is derived
  // by the console, "loud" is no number, and 1e12 doesn't fit a 32-bit integer.
  const report = driver.write(
    [
      { key: 'ch.1/fader', value: -1 },
      { key: 'ch.1/mute', value: false },
      { key: 'ch.2/name', value: 'x,/main.1.fdr=10' },
      { key: 'ch.3/fader', value: -3 },
      { key: 'ch.99/fader', value: 0 },
      { key: 'fx.1/host.strip', value: 3 },
      { key: 'ch.4/fader', value: 'loud' },
      { key: 'ch.4/color', value: 1e12 },
      { key: 'ch.4/pan', value: 1e39 }, // infinite in 32 bits
    ],
    'bulk',
  )
  // The name goes alone to its own address, where it is one argument and can't be split. It also
  // parts the pack in two, because fader 3 may not overtake it. Sent counts the 4 values, not the
  // 3 messages.
  expect(desk.writes).toEqual(['/ /ch.1.fdr=-1,/ch.1.mute=0', '/ch/2/name x,/main.1.fdr=10', '/ /ch.3.fdr=-3'])
  const skipped = ['ch.99/fader', 'fx.1/host.strip', 'ch.4/fader', 'ch.4/color', 'ch.4/pan']
  expect(report).toEqual({ sent: 4, skipped })
})

test('a large recall leaves in small datagrams and bursts', async () => {
  const { desk, driver } = connect({}, WING_DEFAULT_TOPOLOGY)
  const changes = driver
    .getDescriptors()
    .filter(({ key }) => key.includes('/send.') && key.endsWith('.level'))
    .map(({ key }) => ({ key, value: -12.3456 }))
  driver.write(changes, 'bulk')
  // Directly after the call only the first burst is out. The rest follows by timer, which is why
  // the next line waits.
  expect(desk.sent).toHaveLength(8)
  // Splitting at the value gives one piece more than there are values, so this holds only when
  // each value has left exactly once.
  await vi.waitFor(() => expect(desk.writes.join().split('=-12.3456')).toHaveLength(changes.length + 1))
  // The 2 takes off the "/ " that writes puts before the packed text.
  expect(Math.max(...desk.writes.map((write) => write.length - 2))).toBeLessThan(1200)
})

test('a fader moved while a recall is still leaving keeps its level', async () => {
  // "/ch.1.fdr=-1" has 12 characters, so two with a comma take 25 and fit into 30, and a third
  // would make 38. With one datagram per burst, channels 3 and 4 are still waiting when the fader
  // moves.
  const { desk, driver } = connect({ bulkBurst: 1, bulkDatagramBytes: 30 })
  const recalled = [1, 2, 3, 4].map((ch): ParamChange => ({ key: `ch.${ch}/fader`, value: -ch }))
  driver.write(recalled, 'bulk')
  driver.write([{ key: 'ch.4/fader', value: -40 }], 'immediate')
  await vi.waitFor(() => expect(desk.writes).toHaveLength(3))
  // The move goes ahead of the queue and takes the -4 of channel 4 out of it. Otherwise the second
  // datagram would bring the fader back from -40.
  expect(desk.writes).toEqual(['/ /ch.1.fdr=-1,/ch.2.fdr=-2', '/ch/4/fdr -40', '/ /ch.3.fdr=-3'])
})

test('what is left of a recall doesn’t go out over a scene that the console loads meanwhile', async () => {
  // At 15 bytes each fader needs a datagram of its own, so channels 2 and 3 are still waiting when
  // the console reports its scene.
  const { desk, driver, batches } = connect({ bulkBurst: 1, bulkDatagramBytes: 15 })
  driver.write(
    [1, 2, 3].map((ch): ParamChange => ({ key: `ch.${ch}/fader`, value: -ch })),
    'bulk',
  )
  desk.say('/$ctl/lib/$active', oscs('I:SHOW/Storm.snap'))
  // Also resolves when the rest was dropped and not sent.
  await driver.allSent()
  expect(desk.writes).toEqual(['/ /ch.1.fdr=-1'])
  // The driver may no longer expect the -3 that never left. If it did, it would hold back the -50
  // as an outdated value and the windows would show a level that the console doesn't have.
  desk.answers.set('/ch/3/fdr', decibels(-50))
  await vi.waitFor(() => {
    driver.refresh(['ch.3/fader'])
    expect(batches.flat()).toContainEqual({ key: 'ch.3/fader', value: -50 })
  })
})

test('a recall that is still leaving doesn’t flicker: what the console held before is no news', async () => {
  const { desk, driver, batches } = connect({ bulkBurst: 1, bulkDatagramBytes: 15, bulkIntervalMs: 60 })
  desk.answers.set('/ch/2/fdr', decibels(-50))
  driver.write(
    [1, 2].map((ch): ParamChange => ({ key: `ch.${ch}/fader`, value: -ch })),
    'bulk',
  )
  // Channel 1 has left and channel 2 waits for the 60 ms to pass. A read at this moment finds the
  // -50 from before the recall.
  await sleep(20)
  driver.refresh(['ch.2/fader'])
  await vi.waitFor(() => expect(desk.writes).toHaveLength(2))
  expect(batches).toEqual([])
  // Once the value has left, the console's own report of it is news, and the only news of the
  // whole recall.
  desk.say('/ch/2/fdr', ...decibels(-2))
  await vi.waitFor(() => expect(batches.flat()).toEqual([{ key: 'ch.2/fader', value: -2 }]))
})

test('a rejected packed write costs only its bad value, and nothing that was moved since', () => {
  const { desk, driver } = connect()
  const changes: ParamChange[] = [
    { key: 'ch.1/fader', value: -1 },
    { key: 'ch.2/fader', value: -2 },
    { key: 'ch.3/mute', value: true },
  ]
  driver.write(changes, 'bulk')
  driver.write([{ key: 'ch.2/fader', value: -20 }], 'immediate')
  // The error doesn't say which value was bad, so the values are sent again one by one and only
  // the bad one can fail. Fader 2 is left out: it has been at -20 since, and -2 would undo that.
  desk.say('/*', oscs('VALUE ERROR'))
  expect(desk.writes.slice(1)).toEqual(['/ch/2/fdr -20', '/ch/1/fdr -1', '/ch/3/mute 1'])
})

test('phantom power written with a patch reaches the new input', async () => {
  const { desk, driver, batches } = connect()
  desk.answers.set('/io/in/LCL/3/g', decibels(20))
  // The preamp belongs to the input and not to the strip, so the address of the phantom power
  // depends on the patch. It stands first here and must still leave last, or it would go to the
  // input that the strip had before.
  driver.write(
    [
      { key: 'ch.1/preamp.phantom', value: true },
      { key: 'ch.1/input.source.group', value: 'LCL' },
      { key: 'ch.1/input.source.index', value: 3 },
    ],
    'immediate',
  )
  expect(desk.writes).toEqual(['/ch/1/in/conn/grp LCL', '/ch/1/in/conn/in 3', '/io/in/LCL/3/vph 1'])

  // The console's echo is when the gain of the new input gets known.
  desk.say('/ch/1/in/conn/grp', oscs('LCL'))
  await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'ch.1/preamp.gain', value: 20 }))
})

test('a hand on the gain of an input that two strips share is on both, also where the echo gets lost', () => {
  const { desk, driver } = connect()
  // Both strips play input 1 of LCL, so their two gain keys lead to one address.
  for (const strip of [1, 2]) {
    desk.say(`/ch/${strip}/in/conn/grp`, oscs('LCL'))
    desk.say(`/ch/${strip}/in/conn/in`, osci(1))
  }
  // Taken before the write, since only what happens from this moment on counts as handled. The
  // console says nothing afterwards: the immediate write alone has to mark both strips.
  const asked = performance.now()
  driver.write([{ key: 'ch.2/preamp.gain', value: 18 }], 'immediate')
  expect([1, 2].map((strip) => driver.handledSince(`ch.${strip}/preamp.gain` as ParamKey, asked))).toEqual([true, true])
})

test('the gain that a scene brings to an input by both strips that play it is no hand’s, though the console repeats it twice', async () => {
  const { desk, driver } = connect()
  for (const strip of [1, 2]) {
    desk.say(`/ch/${strip}/in/conn/grp`, oscs('LCL'))
    desk.say(`/ch/${strip}/in/conn/in`, osci(1))
  }
  const asked = performance.now()
  const keys: ParamKey[] = ['ch.1/preamp.gain', 'ch.2/preamp.gain']
  driver.write(
    keys.map((key) => ({ key, value: 18 })),
    'bulk',
  )
  await driver.allSent()
  // Both keys were written to one address, so the console may repeat the value more often than one
  // write explains. None of the three may pass for a hand, or the recall would count as overruled
  // on both strips.
  for (const _ of ['answered', 'repeated', 'once more']) desk.say('/io/in/LCL/1/g', ...decibels(18))
  expect(keys.map((key) => driver.handledSince(key, asked))).toEqual([false, false])
})

test('a mute that only a reading finds may be of a scene at the console: that has told of no hand', async () => {
  const { desk, driver, batches } = connect()
  driver.write([{ key: 'ch.1/mute', value: false }], 'bulk')
  await driver.allSent()
  // Settles the recalled value first, so that the mute found below differs from something the
  // console has confirmed.
  desk.say('/ch/1/mute', osci(0))
  const asked = performance.now()
  desk.answers.set('/ch/1/mute', [osci(1)])
  driver.refresh(['ch.1/mute'])
  await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'ch.1/mute', value: true }))
  // The two questions part here. A changed value counts as handled however it was found, but only
  // one that the console sends unasked tells of a hand. The mute came as the answer to a refresh,
  // and the 0 further down comes by itself.
  expect(driver.handledSince('ch.1/mute', asked)).toBe(true)
  expect(driver.toldOfHandSince('ch.1/mute', asked)).toBe(false)
  desk.say('/ch/1/mute', osci(0))
  expect(driver.toldOfHandSince('ch.1/mute', asked)).toBe(true)
})

test('a preamp that the console lacks stays away until the strip is patched to another input', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 5 })
  // The console answers for itself, so silence at one address means that the parameter is lacking
  // and not that the console is gone.
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  const patchTo = (group: string) => desk.say('/ch/1/in/conn/grp', oscs(group))
  desk.say('/ch/1/in/conn/in', oscs('1'), oscf(0), osci(0))
  patchTo('SC')
  // A new patch brings the preamp at once. It goes only after its reads have met silence.
  expect(driver.hasParam('ch.1/preamp.gain')).toBe(true)
  await vi.waitFor(() => expect(driver.hasParam('ch.1/preamp.gain')).toBe(false))

  // Whoever asked again would wait for nothing at each read of the console.
  const reads = desk.readsOf('/io/in/SC/1/g')
  // The same group again is no new patch, so neither this nor the sync may bring the preamp back
  // or read it.
  patchTo('SC')
  await driver.sync({ priorities: [1] })
  expect([driver.hasParam('ch.1/preamp.gain'), desk.readsOf('/io/in/SC/1/g')]).toEqual([false, reads])
  // Another group starts afresh, and the way back to SC ends without a preamp again.
  patchTo('LCL')
  expect(driver.hasParam('ch.1/preamp.gain')).toBe(true)
  patchTo('SC')
  await vi.waitFor(() => expect(driver.hasParam('ch.1/preamp.gain')).toBe(false))
})

test('a console that falls silent keeps its parameters, and is not asked for each of them', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 2, syncConcurrency: 4 })
  const before = driver.getDescriptors().length
  // Nothing answers here, not even the identity, so the silence is the console's. Taking it for
  // lacking parameters would empty the list.
  await expect(driver.sync({ priorities: [0] })).rejects.toThrow('Console stopped responding during sync')
  expect(driver.getDescriptors()).toHaveLength(before)
  // The sync gives up after the first few reads instead of waiting out the time-out of each
  // parameter.
  expect(desk.sent.length).toBeLessThan(20)
})

test('a line input as alt source has no preamp, and only the first scene that is saved waits for it', async () => {
  const { desk, driver } = connect({}, { ...topologyOf(1, 0), sourceGroups: { A: 48, AUX: 48 } })
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  for (const address of ['/io/in/A/13/g', '/io/in/A/13/vph']) desk.answers.set(address, decibels(30))
  await driver.reachInputs(['in.AUX.1', 'in.A.13'])
  const asked = desk.readsOf('/io/in/AUX/1/g')
  await driver.reachInputs(['in.AUX.1', 'in.A.13'])
  // The silent AUX input is not read a second time, while the one that answered is read once per
  // call and so comes to 2.
  expect([desk.readsOf('/io/in/AUX/1/g'), desk.readsOf('/io/in/A/13/g')]).toEqual([asked, 2])
  expect([driver.hasParam('in.AUX.1/preamp.gain'), driver.hasParam('in.A.13/preamp.gain')]).toEqual([false, true])
})

test('a parameter that has answered once is never taken for one that the console lacks', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 5 })
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  desk.answers.set('/ch/1/fdr', decibels(-10))
  const unsupported = async () => (await driver.sync({ priorities: [0] })).unsupported
  // The fader answers and the mute doesn't, so the mute is taken away here. In the second sync it
  // is already gone and is not reported again, and the fader, though silent now, stays because of
  // its first answer.
  expect(await unsupported()).toContain('ch.1/mute')
  desk.answers.delete('/ch/1/fdr')
  expect(await unsupported()).toEqual([])
  expect(driver.hasParam('ch.1/fader')).toBe(true)
})

test('what the first strips leave unanswered is asked of the others only if the last one has it', async () => {
  const { desk, driver } = connect({ queryTimeoutMs: 5, syncConcurrency: 8 }, topologyOf(40, 0))
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  // Only the last channel has a fader that answers, as if the first ones had been unlucky.
  desk.answers.set('/ch/40/fdr', decibels(-10))
  const { unsupported } = await driver.sync({ priorities: [0] })
  expect(unsupported).toEqual(expect.arrayContaining(['ch.20/fader', 'ch.20/mute']))
  expect(unsupported).not.toContain('ch.40/fader')
  // The answer of channel 40 makes the faders of the others worth a read. It has no mute either,
  // so channel 20 is reported without one and never asked.
  expect([desk.readsOf('/ch/20/fdr') > 0, desk.readsOf('/ch/20/mute')]).toEqual([true, 0])
})

test('a network that loses many datagrams takes no control away', async () => {
  const { desk, driver, batches } = connect({ queryTimeoutMs: 5 }, topologyOf(0, 2))
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  for (const dca of [1, 2]) desk.answers.set(`/dca/${dca}/fdr`, decibels(-10))
  // Each number is how many reads fail before one gets through: the fader of DCA 2 answers only
  // the fifth. The mutes have no answer at all, and only those may be reported as lacking.
  desk.lost.set('/?', 1).set('/dca/1/fdr', 2).set('/dca/2/fdr', 4)
  const { unsupported } = await driver.sync({ priorities: [0] })
  expect(unsupported).toContain('dca.2/mute')
  expect(unsupported.filter((key) => key.endsWith('/fader'))).toEqual([])

  desk.answers.set('/fx/1', ['mdl', 'spd'].map(oscs)).set('/fx/1/spd', decibels(7))
  // First the list of the slot is lost three times, then the value that it names. Both have to be
  // repeated until they arrive.
  desk.lost.set('/fx/1', 3).set('/fx/1/spd', 3)
  desk.say('/fx/1/mdl', oscs('PCORR'))
  await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'fx.1/param.spd', value: 7 }))
})

test('listed values that got lost are asked again, strips lose only what the console lacks', async () => {
  const { desk, driver, batches } = connect({ queryTimeoutMs: 10 })
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  desk.answers.set('/ch/1/fdr', decibels(-10))
  desk.answers.set('/fx/1/mdl', [oscs('PCORR')])
  // The list names spd, but no value is laid down for it. What the console lists exists, so its
  // silence is a loss, while ch.1/solo is named nowhere and is taken away.
  desk.answers.set('/fx/1', ['mdl', 'fxmix', 'spd', 'amnt'].map(oscs))
  desk.answers.set('/fx/1/amnt', decibels(5))
  const reached: ParamKey[] = []
  driver.onChanges((changes) => reached.push(...changes.map(({ key }) => key)))

  const report = await driver.sync()
  expect(reached).toContain('fx.1/param.amnt')
  expect(report.unsupported).toContain('ch.1/solo')
  expect(report.unsupported).not.toContain('fx.1/param.spd')
  expect([driver.hasParam('ch.1/solo'), driver.hasParam('fx.1/param.spd')]).toEqual([false, true])

  // The test asks for nothing here: the driver has to come back to the missing value by itself
  // after the sync is over.
  desk.answers.set('/fx/1/spd', decibels(7))
  await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'fx.1/param.spd', value: 7 }))
})

test('several model changes of a slot list it once, and windows hear only of what they change', async () => {
  const { desk, driver } = connect()
  desk.answers.set('/fx/1', ['mdl', 'spd'].map(oscs))
  const announced = vi.fn()
  driver.onDescriptorsChanged(announced)
  // Two models in quick succession need only one list, the one read after the last change.
  desk.say('/fx/1/mdl', oscs('HALL'))
  desk.say('/fx/1/mdl', oscs('PCORR'))
  await vi.waitFor(() => expect(announced).toHaveBeenCalled())
  expect(driver.hasParam('fx.1/param.spd')).toBe(true)
  expect([desk.readsOf('/fx/1'), announced.mock.calls.length]).toEqual([1, 1])

  desk.say('/fx/1/mdl', oscs('PCORR')) // as a scene does that leaves it as it is
  await vi.waitFor(() => expect(desk.readsOf('/fx/1')).toBe(2))
  // A wrong announcement would come late, so the test gives it time before it counts.
  await sleep(50)
  expect(announced).toHaveBeenCalledTimes(1)
})

// What is held may differ a little from what was written: 101.9 for 100 is taken and 140 is not,
// -14.609375 for -14.6 is taken and -10.2 for -10 is not. The text "1" and the number 1 are the
// same mute.
test.each([
  ['ch.1/filter.lowCut.freq', 100, 101.9, true],
  ['ch.1/filter.lowCut.freq', 100, 140, false],
  ['ch.1/fader', -14.6, -14.609375, true],
  ['ch.1/fader', -10, -10.2, false],
  ['ch.1/mute', '1', 1, true],
] as [ParamKey, ParamValue, number, boolean][])(
  '%s written as %j and held as %d: taken %s',
  async (key, written, held, taken) => {
    const { desk, driver } = connect()
    // All three addresses hold the value of the row, and the key decides which of them is read.
    desk.answers.set('/ch/1/flt/lcf', decibels(held))
    desk.answers.set('/ch/1/fdr', decibels(held))
    desk.answers.set('/ch/1/mute', decibels(held))
    driver.write(
      [
        { key, value: written },
        { key: 'ch.2/fader', value: 0 },
      ],
      'bulk',
    )
    // Channel 2 never answers: that is no difference.
    expect(
      await driver.verifyWrites(
        [
          { key, value: written },
          { key: 'ch.2/fader', value: 0 },
        ],
        { rounds: 0 },
      ),
    ).toEqual(taken ? [] : [key])
  },
)

test('values that the console missed are sent again, also after a short outage, and models never', async () => {
  const { desk, driver } = connect()
  desk.answers.set('/ch/1/gate/mdl', [oscs('GATE')])
  desk.answers.set('/ch/1/fdr', decibels(-30))
  // The first three reads fail, and the verdict has to wait for the fourth instead of taking the
  // silence for agreement.
  desk.lost.set('/ch/1/fdr', 3)
  const changes: ParamChange[] = [
    { key: 'ch.1/gate.model', value: 'DS902' },
    { key: 'ch.1/fader', value: -10 },
  ]
  driver.write(changes, 'bulk')
  // Both still differ after the round, because the console keeps giving its old answers. Only the
  // fader was sent again, so a model is reported as missed and never repeated.
  expect(await driver.verifyWrites(changes, { rounds: 1 })).toEqual(['ch.1/gate.model', 'ch.1/fader'])
  expect(desk.writes.slice(1)).toEqual(['/ch/1/fdr -10'])
})

const PAN: ParamChange = { key: 'ch.1/pan', value: 50 }

// For a value that may be refused, a difference alone proves no loss. The first answer is the
// verdict on the recall, the second the verdict on sending the value again. Two times OK means
// that the console got it and keeps its own value. A missing second OK means a loss, but only from
// a console that has given verdicts before. Tags count as missing without any verdict.
test.each<{ value: ParamChange; console: string; answers: string[]; isMissing: boolean }>([
  { value: PAN, console: 'says that it has got it', answers: ['OK', 'OK'], isMissing: false },
  { value: PAN, console: 'says nothing of it', answers: ['OK'], isMissing: true },
  { value: PAN, console: 'never says anything', answers: [], isMissing: false },
  { value: { key: 'ch.1/tags', value: '#D1,#M2' }, console: 'has no answer to it', answers: [], isMissing: true },
])('$value that the console, which $console, doesn’t hold is missing: $isMissing', async (row) => {
  const { value, answers, isMissing } = row
  const { desk, driver } = connect()
  desk.answers.set('/ch/1/pan', decibels(0)).set('/ch/1/tags', [oscs('')])
  const say = (status?: string) => status && desk.say('/*', oscs(status))
  driver.write([value], 'bulk')
  say(answers[0])
  const missed = driver.verifyWrites([value], { rounds: 0, mayRefuse: () => true })
  // The second verdict may come only after the value has been sent again, or it would be taken for
  // one on the first write.
  await vi.waitFor(() => expect(desk.writes.length).toBeGreaterThan(1))
  say(answers[1])
  expect(await missed).toEqual(isMissing ? [value.key] : [])
})

test('a press whose echo got lost is not sent again over a recall', async () => {
  const { desk, driver } = connect()
  driver.write([{ key: 'ch.1/mute', value: true }], 'immediate')
  driver.write([{ key: 'ch.1/mute', value: false }], 'bulk')
  // The lost echo makes the driver read the mute. The 0 contradicts the press but is what the
  // recall wanted since, so sending the 1 again would mute a channel that has just been opened.
  desk.answers.set('/ch/1/mute', [osci(0)])
  await vi.waitFor(() => expect(desk.readsOf('/ch/1/mute')).toBe(1))
  await sleep(20)
  expect(desk.writes).toEqual(['/ch/1/mute 1', '/ /ch.1.mute=0'])
})

test('phantom power that got lost is sent again to the input that it was meant for, or to none', async () => {
  // One read at a time, so that the answer about the patch is in before the phantom power is read.
  const { desk, driver } = connect({ syncConcurrency: 1 })
  desk.say('/ch/1/in/conn/grp', oscs('LCL'))
  desk.say('/ch/1/in/conn/in', osci(1))
  desk.answers.set('/ch/1/in/conn/grp', [oscs('LCL')]).set('/ch/1/in/conn/in', [osci(1)])
  for (const input of [1, 3, 5]) desk.answers.set(`/io/in/LCL/${input}/vph`, [osci(0)])
  const phantom = { key: 'ch.1/preamp.phantom', value: true } as const
  const patchTo = (index: number) => ({ key: 'ch.1/input.source.index', value: index }) as const
  const phantomSent = () => desk.writes.filter((write) => write.includes('vph'))

  // The patch got lost too: what the console answers leads back to the former input.
  const recalled = [patchTo(3), phantom]
  driver.write(recalled, 'bulk')
  await driver.verifyWrites(recalled, { rounds: 1 })
  // The console still answers input 1 for the patch. The second sending must keep to input 3,
  // which the recall meant, and not follow the strip back.
  expect(phantomSent()).toEqual(['/ /io.in.LCL.3.vph=1', '/io/in/LCL/3/vph 1'])

  desk.answers.set('/ch/1/in/conn/in', [osci(5)])
  // At this moment the strip plays input 1, so that is where the power goes. The patch to 5
  // follows, and input 5 answers 0 when it is read. It was never meant to have the power, so
  // nothing may be sent to it.
  driver.write([phantom], 'immediate')
  driver.write([patchTo(5)], 'immediate')
  await vi.waitFor(() => expect(desk.readsOf('/io/in/LCL/5/vph')).toBeGreaterThan(1))
  expect(phantomSent().slice(2)).toEqual(['/io/in/LCL/1/vph 1'])
})

test('the second sending of a recall spares models and what was moved meanwhile', async () => {
  const { desk, driver } = connect()
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  desk.answers.set('/ch/1/fdr', decibels(-1))
  const changes: ParamChange[] = [
    { key: 'ch.1/fader', value: -1 },
    { key: 'ch.2/fader', value: -2 },
    { key: 'ch.3/fader', value: -3 },
    { key: 'ch.1/dyn.model', value: 'B160' },
  ]
  driver.write(changes, 'bulk')
  // Fader 3 is not in the list and is left alone. Of the three that are, fader 2 has been moved to
  // -20 and the model is never repeated, so only fader 1 leaves a second time.
  const rewrite: ParamKey[] = ['ch.1/fader', 'ch.2/fader', 'ch.1/dyn.model']
  const verified = driver.verifyWrites(changes, { rounds: 0, rewriteAfterMs: 10, rewrite })
  driver.write([{ key: 'ch.2/fader', value: -20 }], 'immediate')
  expect(await verified).toEqual([])
  expect(desk.writes.slice(1)).toEqual(['/ch/2/fdr -20', '/ch/1/fdr -1'])

  const stopped = new AbortController()
  const aborted = driver.verifyWrites([{ key: 'ch.1/fader', value: -50 }], { signal: stopped.signal })
  stopped.abort()
  // The console holds -1 and not -50, but a check that was stopped reports no misses.
  expect(await aborted).toEqual([])
})

test('who opens a microphone just before a lost mute is sent again keeps it open', async () => {
  const { desk, driver } = connect()
  desk.answers.set('/ch/1/mute', [osci(0)]).set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  const mute = { key: 'ch.1/mute', value: true } as const
  driver.write([mute], 'bulk')
  // Stands in for a step that runs between finding the difference and sending again, and opens the
  // microphone right there. A check for moves made before this step would be too early, and the
  // mute would go out over it.
  driver.library.look = async () => void driver.write([{ ...mute, value: false }], 'immediate')
  await driver.verifyWrites([mute], { rounds: 1, signal: new AbortController().signal })
  expect(desk.writes).toEqual(['/ /ch.1.mute=1', '/ch/1/mute 0'])
})

function startHeartbeat(driver: WingDriver, everyMs: number) {
  // Caught because the console may leave a heartbeat unanswered, and a rejection that nobody
  // handles would fail the run.
  heartbeats.push(setInterval(() => driver.ping().catch(() => {}), everyMs))
}

/** Has read the strips of the first screen. */
async function watching() {
  const session = connect({ probeBatch: 4 }, topologyOf(0, 2))
  const { desk, driver } = session
  desk.answers.set('/?', [oscs('WING,10.0.0.2,FOH,ngc-full,S123,3.0.6')])
  for (const dca of [1, 2]) desk.answers.set(`/dca/${dca}/fdr`, decibels(-10))
  // The order counts: the sync tells the driver what the console holds, the listener is in place
  // next, and only then does the subscription start, so no report of contention is missed.
  await driver.sync({ priorities: [0] })
  const contention: boolean[] = []
  driver.onSubscriptionContention((contended) => contention.push(contended))
  driver.startSubscription()
  return { ...session, contention }
}

test('no lost request ends the subscription, also while a console takes long to be read', () => {
  // Only the timer functions are faked, and a minute passes without waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  const { desk, driver } = connect()
  driver.startSubscription()
  const requests = Array.from({ length: 60 }, () => {
    vi.advanceTimersByTime(1000)
    return desk.readsOf('/*s')
  })
  // requests holds the running count after each second, so each difference is what was sent within
  // ten seconds. At least 2 in each of the 50 spans means that one may get lost and another still
  // arrives.
  const inTenSeconds = requests.slice(10).map((count, at) => count - (requests[at] as number))
  expect(Math.min(...inTenSeconds)).toBe(2)
})

test('an answer that was on its way when we wrote does not undo the write', async () => {
  const { desk, driver, batches } = connect()
  driver.refresh(['ch.1/mute'])
  driver.write([{ key: 'ch.1/mute', value: true }], 'immediate')
  // The answer to the read from before the write. It is older than the press, so it is dropped,
  // and only the echo that follows reaches the windows.
  desk.say('/ch/1/mute', osci(0))
  desk.say('/ch/1/mute', osci(1))
  await vi.waitFor(() => expect(batches.flat()).toEqual([{ key: 'ch.1/mute', value: true }]))
})

test('a write that got lost is found: the windows show what the console holds', async () => {
  const { desk, driver, batches } = await watching()
  startHeartbeat(driver, 20)
  driver.write([{ key: 'dca.1/icon', value: 7 }], 'immediate')
  // No push tells of the 5. Only the reads that go along with the heartbeat can find that the 7
  // never arrived.
  desk.answers.set('/dca/1/icon', [osci(5)])
  await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'dca.1/icon', value: 5 }))
})

test('another client on the subscription shows by the changes that nobody told us of', async () => {
  const { desk, driver, contention, batches } = await watching()
  // The levels change without a push, as if the updates went to somebody else. The heartbeats read
  // both faders again, and the changes found that way are the sign.
  for (const dca of [1, 2]) desk.answers.set(`/dca/${dca}/fdr`, decibels(5))
  for (let heartbeat = 1; heartbeat <= 2; heartbeat++) await driver.ping()
  await vi.waitFor(() => expect(contention).toEqual([true]))
  expect(batches.flat()).toContainEqual({ key: 'dca.2/fader', value: 5 })
  // A push that reaches us shows that the subscription is ours again, and this is reported at
  // once.
  desk.say('/dca/1/fdr', ...decibels(4))
  expect(contention).toEqual([true, false])
})

test('a change that the network has lost is found, whatever it belongs to', async () => {
  const { desk, driver, contention, batches } = await watching()
  startHeartbeat(driver, 20)
  // Twice, so that the search has to go on after its first find. Losses like these are repaired
  // without being taken for another client.
  for (const value of [3, 5]) {
    // A setting, and what the console derives itself.
    desk.answers.set('/dca/2/icon', [osci(value)]).set('/fx/1/$a_chn', [osci(value)])
    await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'dca.2/icon', value }))
    await vi.waitFor(() => expect(batches.flat()).toContainEqual({ key: 'fx.1/host.strip', value }))
  }
  expect(contention).toEqual([])
})

test('levels that the console rounds are no missed updates, also when they are sent twice', async () => {
  const { desk, driver, contention } = await watching()
  startHeartbeat(driver, 20)
  const changes: ParamChange[] = [
    { key: 'dca.1/fader', value: -14.6 },
    { key: 'dca.2/fader', value: -20.3 },
  ]
  desk.answers.set('/dca/1/fdr', decibels(-14.609375))
  desk.answers.set('/dca/2/fdr', decibels(-20.3125))
  driver.write(changes, 'bulk')
  const rewrite = changes.map(({ key }) => key)
  // During the 60 ms the heartbeats read levels such as -14.609375 where -14.6 was written.
  // Compared digit by digit, each would look like a change that no push told of.
  expect(await driver.verifyWrites(changes, { rewriteAfterMs: 60, rewrite })).toEqual([])
  expect(contention).toEqual([])
})

test('a fader that moves while it is read again is no missed update', async () => {
  const { desk, driver, contention } = await watching()
  // From here on only what the loop says counts. The heartbeats go unanswered too, and they still
  // have to be sent for the faders to be read.
  desk.answers.clear()
  startHeartbeat(driver, 20)
  for (let db = -50; db < 0; db++) {
    for (const dca of [1, 2]) {
      // The push of the move answers our read, and the reply to the read follows.
      desk.say(`/dca/${dca}/fdr`, ...decibels(db))
      // The read was already settled by the push, so its real reply arrives 4 ms later with nobody
      // waiting. It must not count as a change that went untold.
      setTimeout(() => desk.say(`/dca/${dca}/fdr`, ...decibels(db)), 4)
    }
    await sleep(8)
  }
  expect(contention).toEqual([])
})

test('a disposed driver is silent, and whoever waits for it hears so', async () => {
  const { desk, driver, batches } = connect()
  driver.startSubscription()
  startHeartbeat(driver, 5)
  // A new patch and a new model both start reads of their own, so the driver is busy in several
  // ways when it is disposed.
  desk.say('/ch/1/in/conn/grp', oscs('LCL'))
  desk.say('/ch/1/gate/mdl', oscs('DS902'))
  await sleep(20)
  const seen = batches.length
  const pending = [driver.identify(), driver.sync({ priorities: [0] })]
  driver.write([{ key: 'ch.1/name', value: 'Vox' }], 'bulk')
  // Received but not yet delivered: batches go out later, and the disposal comes before that. The
  // count below has to stay at what it was.
  desk.say('/ch/1/fdr', ...decibels(-3))
  driver.dispose()
  await expect(pending[0]).rejects.toThrow('Driver disposed')
  await expect(pending[1]).rejects.toThrow()
  const sent = desk.sent.length
  desk.say('/ch/1/fdr', ...decibels(-4))
  // The 5 ms heartbeat keeps calling ping on the disposed driver all this time, and even that may
  // send nothing.
  await sleep(400)
  expect([batches.length, desk.sent.length]).toEqual([seen, sent])
})
