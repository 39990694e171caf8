/*
 * Runs a WingDriver over real UDP on the loopback address against an emulated desk, and compares
 * what the desk holds with what the driver has told its listeners. A test disturbs the session by
 * losing writes, pausing the desk, delaying answers or connecting a second client, then waits for
 * both sides to agree. Where parameters are read or written, loadTopology comes first, because it
 * builds them. What a session opens is put on a shared list, which is worked off after each test.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulatorOptions } from '../../../../tools/wing-emulator/WingEmulator'
import type { ParamChange, ParamKey, ParamValue } from '../../../shared/domain/params'
import { nullLogger } from '../../logging/Logger'
import { OscUdpTransport } from '../../transport/OscUdpTransport'
import { WING_DEFAULT_TOPOLOGY } from './topology'
import { WingDriver, type WingDriverOptions } from './WingDriver'
import { WING_LIB } from './WingLibrary'

// Whole sessions over the network, against a simulated console.

const ends: (() => unknown)[] = []
// Taking everything out of the list leaves it empty for the next test. The reverse order matters:
// the driver is disposed of before its transport closes, and the desk stops last.
afterEach(async () => {
  for (const end of ends.splice(0).reverse()) await end()
})

/**
 * A ping that fails is swallowed here: inside an interval nobody awaits it, and the rejection
 * would otherwise surface as an unhandled error of the test run.
 */
function startHeartbeat(driver: WingDriver, everyMs: number) {
  const heartbeat = setInterval(() => driver.ping().catch(() => {}), everyMs)
  ends.push(() => clearInterval(heartbeat))
}

/**
 * Calling the returned `connect` again gives a second client at the same desk. `values` mirrors
 * what a screen would show, so it takes overruled values as well as changes: after a refused pull,
 * the control stands where the overruling says.
 */
async function openSession(console: WingEmulatorOptions = {}, options: WingDriverOptions = {}) {
  const desk = await startOnFreePorts(console)
  ends.push(() => desk.stop())
  const connect = async () => {
    const transport = new OscUdpTransport()
    await transport.open({ host: '127.0.0.1', port: desk.port })
    const driver = new WingDriver(transport, nullLogger, options)
    ends.push(
      () => transport.close(),
      () => driver.dispose(),
    )
    return driver
  }
  const driver = await connect()
  const values = new Map<ParamKey, ParamValue>()
  driver.onChanges((changes) => {
    for (const { key, value } of changes) values.set(key, value)
  })
  const overruled: ParamChange[] = []
  driver.onOverruled((change) => {
    overruled.push(change)
    values.set(change.key, change.value)
  })
  return { desk, driver, values, overruled, connect }
}

test('a session reads the whole console and follows it', async () => {
  const { desk, driver, values } = await openSession()
  expect(await driver.identify()).toMatchObject({ name: 'Emulator', serial: 'EMU-0001' })
  expect(await driver.loadTopology()).toEqual(WING_DEFAULT_TOPOLOGY)
  driver.startSubscription()
  const progress: { done: number; total: number }[] = []
  const report = await driver.sync({ onProgress: (step) => progress.push(step) })

  expect(report).toMatchObject({ unsupported: [], received: report.requested })
  expect(progress.at(-1)?.done).toBe(progress.at(-1)?.total)
  // No waiting is needed here: the listeners have had each value by the time the report arrives,
  // so a descriptor without one was never read.
  expect(driver.getDescriptors().filter(({ key }) => !values.has(key))).toEqual([])
  expect(Object.fromEntries(values)).toMatchObject({
    'ch.1/name': 'CH 1',
    'ch.9/input.source.group': 'A',
    'ch.1/preamp.gain': 20,
    'ch.1/color': 1,
    'ch.1/gate.threshold': -40,
    'bus.1/eq.band.6.freq': 8000,
    'fx.1/model': 'HALL',
    'fx.1/param.dcy': expect.any(Number),
  })

  desk.surfaceSet('/ch/1/fdr', -5)
  desk.surfaceSet('/ch/1/gate/mdl', 'DS902')
  desk.surfaceSet('/ch/1/in/conn/grp', 'A')
  // The wait is for a parameter that the new gate model brings; the threshold went with the old
  // one. The preamp key now stands for an input of group A, which is why its gain reads 0 and no
  // longer 20.
  await vi.waitFor(() => expect(values.get('ch.1/gate.param.f')).toEqual(expect.any(Number)))
  expect(driver.hasParam('ch.1/gate.threshold')).toBe(false)
  expect([values.get('ch.1/fader'), values.get('ch.1/preamp.gain')]).toEqual([-5, 0])

  // A model brings its own makeup gain along, also when it is chosen once more.
  for (let choice = 1; choice <= 2; choice++) {
    // Moving the gain to 6 first makes the model's own 3 recognisable. In the second round the
    // model is LA already, so its name doesn't change and the gain alone shows that it was chosen
    // again.
    desk.surfaceSet('/ch/1/dyn/gain', 6)
    await vi.waitFor(() => expect(values.get('ch.1/dyn.makeup')).toBe(6))
    desk.surfaceSet('/ch/1/dyn/mdl', 'LA')
    await vi.waitFor(() => expect(values.get('ch.1/dyn.makeup')).toBe(3))
  }

  expect(await driver.library.read()).toMatchObject({ show: 'DEMO', scenes: { length: 5 } })
}, 20_000)

test('a recall arrives whole on a network that loses writes, and no name writes anything else', async () => {
  const { desk, driver } = await openSession()
  await driver.loadTopology()
  await driver.sync({ priorities: [0, 1] })
  const blank = driver.resetState()
  // The name imitates a second assignment. If it were taken apart on its way, the main fader would
  // stand at 10 instead of the 0 expected below.
  blank.set('ch.1/name', 'x,/main.1.fdr=10')
  blank.set('ch.2/name', 'Lead Vox')
  const changes = Array.from(blank, ([key, value]) => ({ key, value })).filter(({ key }) => !key.includes('preamp'))

  desk.dropNextWrites('/ch.1.fdr', 1)
  desk.dropNextWrites('/ch/2/name', 1)
  // The write accepts all changes, the two that get lost included: it can't know of a loss.
  // Finding and repeating them is up to verifyWrites, whose empty list means that no key differs
  // any more.
  expect(driver.write(changes, 'bulk').skipped).toEqual([])
  expect(await driver.verifyWrites(changes)).toEqual([])
  expect(['/ch/1/name', '/ch/2/name', '/ch/1/fdr', '/main/1/fdr', '/fx/1/mdl'].map((at) => desk.getValue(at))).toEqual([
    'x,/main.1.fdr=10',
    'Lead Vox',
    -144,
    0,
    'NONE',
  ])
}, 20_000)

test('the last step of a pull arrives although the network has lost it', async () => {
  const { desk, driver } = await openSession()
  await driver.loadTopology()
  await driver.sync({ priorities: [0] })
  driver.write([{ key: 'ch.1/fader', value: -10 }], 'coalesced')
  await vi.waitFor(() => expect(desk.getValue('/ch/1/fdr')).toBe(-10))
  // Neither a subscription nor verifyWrites helps here: the driver itself has to notice that -40
  // is missing and send it again.
  desk.dropNextWrites('/ch/1/fdr')
  driver.write([{ key: 'ch.1/fader', value: -40 }], 'coalesced')
  await vi.waitFor(() => expect(desk.getValue('/ch/1/fdr')).toBe(-40))
})

test('the last step of a pull on the gain does not follow the channel to another microphone', async () => {
  const { desk, driver } = await openSession()
  await driver.loadTopology()
  driver.startSubscription()
  await driver.sync({ priorities: [0, 1] })
  const other = desk.getValue('/io/in/LCL/2/g')
  driver.write([{ key: 'ch.1/preamp.gain', value: 33 }], 'coalesced')
  // Polling every 2 ms lets the new patch follow closely on the arrival of 33, while the driver
  // may still be looking after that last step.
  await vi.waitFor(() => expect(desk.getValue('/io/in/LCL/1/g')).toBe(33), { interval: 2 })
  desk.surfaceSet('/ch/1/in/conn/in', 2)
  // Something that must not happen can't be waited for, so time has to pass. By then the gain key
  // stands for input 2, and a repeated 33 would land on the other microphone.
  await sleep(400)
  expect(desk.getValue('/io/in/LCL/2/g')).toBe(other)
})

test('a press that the network loses is made good', async () => {
  const { desk, driver, overruled } = await openSession()
  await driver.loadTopology()
  const addresses = ['/ch/1/mute', '/ch/1/$solo', '/cfg/talk/A/B2', '/cfg/talk/A/$on']
  for (const address of addresses) desk.dropNextWrites(address, 4)
  const presses = (['ch.1/mute', 'ch.1/solo', 'sys/talk.A.bus.2'] as const).map((key) => ({ key, value: true }))
  expect(driver.write(presses, 'immediate').skipped).toEqual([])
  driver.write([{ key: 'sys/talk.A.on', value: true }], 'held')
  await vi.waitFor(() => expect(addresses.map((address) => desk.getValue(address))).toEqual([1, 1, 1, 1]))

  // Whoever has muted what whistles looks away once the button is red.
  desk.dropNextWrites('/ch/2/mute', Number.POSITIVE_INFINITY)
  // This press can never arrive. The driver has to give up at some point and tell that the channel
  // is still open, or the button would stay red over a live microphone.
  driver.write([{ key: 'ch.2/mute', value: true }], 'immediate')
  await vi.waitFor(() => expect(overruled).toEqual([{ key: 'ch.2/mute', value: false }]), 10_000)
})

test('the last word of a hand arrives, also when it gets lost while the console still repeats the words before it', async () => {
  const { desk, driver } = await openSession({ latencyMs: 20, topology: SMALL_CONSOLE })
  desk.surfaceSet('/ch/4/fdr', -10)
  await driver.loadTopology()
  driver.startSubscription()
  await driver.sync({ priorities: [0, 1] })
  // Two notches of a wheel, and between them the answer to the question that went out before.
  desk.dropNextWrites('/ch/4/fdr')
  // The desk answers this with the old -10, which comes in after -11 has been written and lost.
  // That answer must not pass for a hand at the desk that has moved the fader back.
  driver.refresh(['ch.4/fader'])
  driver.write([{ key: 'ch.4/fader', value: -11 }], 'coalesced')
  await sleep(40)
  // These steps are sent faster than the desk's latency of 20 ms, so their echoes are still coming
  // in when the final values go out.
  for (const value of [-18, -16, -14, -12]) {
    driver.write([{ key: 'ch.1/fader', value }], 'coalesced')
    if (value === -12) driver.write([{ key: 'ch.2/mute', value: true }], 'immediate')
    await sleep(16)
  }
  const last = { '/ch/1/fdr': -5, '/ch/2/mute': 0, '/ch/3/eq/mdl': 'PULSAR', '/ch/4/fdr': -12 }
  // The final write to each address is lost, while the desk still repeats -12 and the like. An
  // echo of an earlier step must not count as proof that the last one has arrived.
  for (const address of Object.keys(last)) desk.dropNextWrites(address)
  driver.write(
    [
      { key: 'ch.1/fader', value: -5 },
      { key: 'ch.4/fader', value: -12 },
    ],
    'coalesced',
  )
  const pressed = [
    { key: 'ch.2/mute', value: false },
    { key: 'ch.3/eq.model', value: 'PULSAR' },
  ] as const
  driver.write(pressed, 'immediate')
  await vi.waitFor(() => {
    expect(Object.fromEntries(Object.keys(last).map((address) => [address, desk.getValue(address)]))).toEqual(last)
  }, 3000)
}, 20_000)

test('after a gap in the network nothing gets louder, and a hand at the desk has the last word', async () => {
  const { desk, driver, values, overruled } = await openSession()
  await driver.loadTopology()
  for (const ch of [1, 2, 3, 4]) desk.surfaceSet(`/ch/${ch}/fdr`, -20)
  desk.surfaceSet('/ch/5/mute', 1)
  desk.surfaceSet('/ch/7/tags', '#D1,#M1')
  await driver.sync({ priorities: [0] })
  const pullUp = async (fromDb: number) => {
    // Sixty steps of half a dB, 20 ms apart, take at least 1.2 seconds. The last one is 29.5 above
    // the start: from -50 the pull ends at -20.5.
    for (let db = fromDb; db < fromDb + 30; db += 0.5) {
      driver.write([{ key: 'ch.1/fader', value: db }], 'coalesced')
      await sleep(20)
    }
  }
  await pullUp(-50)
  await vi.waitFor(() => expect(values.get('ch.1/fader')).toBe(-20.5))

  desk.setPaused(true)
  const down = [2, 3].map((ch) => ({ key: `ch.${ch}/fader` as const, value: -40 }))
  // While the desk is silent, channels 2 and 3 are pulled down and channel 4 up; channel 5 is
  // unmuted and channel 6 muted. After the gap the quieter wishes may still be sent, the louder
  // ones not.
  driver.write([...down, { key: 'ch.4/fader', value: 0 }], 'coalesced')
  driver.write(
    [5, 6].map((ch) => ({ key: `ch.${ch}/mute` as const, value: ch === 6 })),
    'immediate',
  )
  // A muted group may be all that keeps the one silent; the other is to fall silent.
  const regrouped = [
    { key: 'ch.7/tags', value: '#D1' },
    { key: 'ch.8/tags', value: '#M1' },
  ] as const
  driver.write(regrouped, 'immediate')
  // A hand at the desk moves channel 3 during the gap. Its -30 has to win over the -40 that was
  // written here before.
  desk.surfaceSet('/ch/3/fdr', -30)
  await pullUp(-20)
  desk.setPaused(false)
  // Channel 1 stays where it was before the gap although the second pull went up to 9.5, channel 2
  // gets its -40, channel 3 keeps the desk's value, and channel 4 never rises to 0.
  const held = { 'ch.1/fader': -20.5, 'ch.2/fader': -40, 'ch.3/fader': -30, 'ch.4/fader': -20 }
  await vi.waitFor(() => {
    expect(Object.fromEntries(values)).toMatchObject({ ...held, 'ch.5/mute': true, 'ch.6/mute': true })
  }, 3000)
  expect([1, 2, 3, 4].map((ch) => desk.getValue(`/ch/${ch}/fdr`))).toEqual(Object.values(held))
  expect([5, 6].map((ch) => desk.getValue(`/ch/${ch}/mute`))).toEqual([1, 1])
  // Channel 7 keeps the group that may be silencing it, as leaving could make it audible; channel
  // 8 does join, since that can only silence it.
  expect([7, 8].map((ch) => desk.getValue(`/ch/${ch}/tags`))).toEqual(['#D1,#M1', '#M1'])
  // The finger is still there.
  expect(overruled).toContainEqual({ key: 'ch.1/fader', value: -20.5 })
  // Going on from the overruled -20.5, half a dB up is an ordinary step again and has to get
  // through.
  driver.write([{ key: 'ch.1/fader', value: -20 }], 'coalesced')
  await vi.waitFor(() => expect(desk.getValue('/ch/1/fdr')).toBe(-20))
}, 20_000)

test('a fader that is pulled down and let go during a gap ends there, and nobody is told otherwise', async () => {
  const { desk, driver, overruled } = await openSession()
  await driver.loadTopology()
  desk.surfaceSet('/ch/1/fdr', 0)
  await driver.sync({ priorities: [0] })
  for (let db = -1; db >= -20; db--) {
    // The steps down to -4 go out before the gap; those from -5 to -20 fall into it. The pause
    // outlasts the pull by 300 ms, so the hand has let go before the desk is back.
    if (db === -5) desk.setPaused(true)
    driver.write([{ key: 'ch.1/fader', value: db }], 'coalesced')
    await sleep(60)
  }
  await sleep(300)
  desk.setPaused(false)
  await vi.waitFor(() => expect(desk.getValue('/ch/1/fdr')).toBe(-20), 3000)
  // Word of an overruling could come late, so the list is checked after another second.
  await sleep(1000)
  expect(overruled).toEqual([])
}, 20_000)

test('a pull never begins where a control no longer stands, though nobody has heard of that', async () => {
  const written: unknown[] = []
  const { desk, driver, overruled } = await openSession({ onWrite: (_, value) => written.push(value) })
  await driver.loadTopology()
  desk.surfaceSet('/ch/1/fdr', -6)
  await driver.sync({ priorities: [0] })
  const key = 'ch.1/fader'
  // Lets the reading of -6 grow old, so that the driver can't rely on it when the pull begins.
  await sleep(400)
  // The desk now stands at -30 without having told anybody. Sending the first step, -6.2, would
  // make the channel louder by 23.8 dB at once.
  desk.silentSet('/ch/1/fdr', -30)
  for (const value of [-6.2, -6.8, -7.3]) driver.write([{ key, value }], 'coalesced')
  await vi.waitFor(() => expect(overruled).toEqual([{ key, value: -30 }]))
  driver.write([{ key, value: -30.5 }], 'coalesced')
  // The whole record of writes is compared: none of the three steps counted from -6 may have
  // reached the desk, just the one that starts from where the fader really stands.
  await vi.waitFor(() => expect(written).toEqual([-30.5]))
}, 20_000)

test('a slow console whose faders move has no second client', async () => {
  const { desk, driver } = await openSession({ latencyMs: 8 }, { probeBatch: 1000 })
  await driver.loadTopology()
  driver.startSubscription()
  await driver.sync({ priorities: [0] })
  const contention = vi.fn()
  driver.onSubscriptionContention(contention)
  startHeartbeat(driver, 100)
  // Eight faders move every 12 ms while pings ask for values. With 8 ms of latency, answers and
  // pushed changes cross on their way, and such a difference must not be taken for a feed that has
  // gone to another client.
  for (let move = 0; move < 100; move++) {
    for (let ch = 1; ch <= 8; ch++) desk.surfaceSet(`/ch/${ch}/fdr`, -move)
    await sleep(12)
  }
  expect(contention).not.toHaveBeenCalled()
}, 20_000)

test('a scene loaded at the desk is heard of, but an answer that comes too late is no such news', async () => {
  // An answer takes 60 ms but is waited for only 40, so requests are given up or repeated before
  // their answers come.
  const { desk, driver } = await openSession({ latencyMs: 60 }, { queryTimeoutMs: 40 })
  const loaded = vi.fn()
  driver.library.onLoaded(loaded)
  driver.startSubscription()
  // Without a subscriber the desk would have nobody to push the scene change to, and the test
  // would wait in vain.
  await vi.waitFor(() => expect(desk.hasSubscriber()).toBe(true))
  desk.surfaceSet(WING_LIB.activePath, 'I:DEMO/Verse.snap')
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledOnce())

  await driver.library.read()
  // Leaves time for the answers that the reading no longer waits for. Taken for unasked news, one
  // that names the active scene would report a second loading.
  await sleep(200)
  expect(loaded).toHaveBeenCalledOnce()
})

test('a second client takes the subscription: its changes are found, and the return of the updates is noticed', async () => {
  const { desk, driver, values, connect } = await openSession({}, { probeBatch: 1000 })
  await driver.loadTopology()
  driver.startSubscription()
  await driver.sync({ priorities: [0] })
  const contention: boolean[] = []
  driver.onSubscriptionContention((contended) => contention.push(contended))
  startHeartbeat(driver, 250)
  // Each request is repeated: after that the feed is the other's for a while.
  await vi.waitFor(() => expect(desk.received.filter((address) => address === '/*s')).toHaveLength(2), 5000)

  const other = await connect()
  other.startSubscription()
  // The answer to this ping shows that the desk has dealt with what the second client sent before
  // it, so the changes that follow go to that client's feed.
  await other.ping()
  for (const ch of [1, 2, 3]) desk.surfaceSet(`/ch/${ch}/fdr`, -7)
  await vi.waitFor(() => expect(contention).toEqual([true]), 5000)
  // This value was never pushed to the first driver: its heartbeat has found it, and such finds
  // are also what reveals the other client.
  expect(values.get('ch.3/fader')).toBe(-7)

  driver.startSubscription()
  await driver.ping()
  // Taking the feed back isn't enough to end the contention: a change that the desk pushes has to
  // show that the updates arrive again.
  desk.surfaceSet('/ch/1/fdr', -8)
  await vi.waitFor(() => expect(contention).toEqual([true, false]), 5000)
}, 20_000)
