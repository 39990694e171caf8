/*
 * Checks the emulator from outside, as an OSC client on the loopback address, and compares the
 * answers with the values in its tree. `connect` gives each client a `say` function that sends one
 * message and returns what was heard up to a closing identity request, so silence can be tested
 * without waiting for a timeout. The first group starts a fresh console for each test; the last
 * two tests need options of their own. Whatever is opened registers its own ending in `ended`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { OscUdpTransport } from '../../src/main/transport/OscUdpTransport'
import { oscf, oscs } from '../../src/main/transport/oscCodec'
import { startOnFreePorts } from './startOnFreePorts'
import { WingEmulator, type WingEmulatorOptions } from './WingEmulator'

/**
 * The answer to `/?`, which `say` uses as its end mark.
 */
const IDENTITY = ['/*', 'WING,127.0.0.1,Emulator,wing-emulator,EMU-0001,3.0.6-emu']

const ended: (() => Promise<void>)[] = []
afterEach(async () => {
  vi.useRealTimers()
  // `splice(0)` empties the list as it hands it over, so nothing is ended twice.
  for (const end of ended.splice(0)) await end()
})

async function start(options?: WingEmulatorOptions): Promise<WingEmulator> {
  const emulator = await startOnFreePorts(options)
  ended.push(() => emulator.stop())
  return emulator
}

/** A client whose `say` gives everything that the console told it up to and including the answer. */
async function connect({ port }: WingEmulator) {
  const transport = new OscUdpTransport()
  await transport.open({ host: '127.0.0.1', port })
  ended.push(() => transport.close())
  let heard: unknown[][] = []
  transport.onMessage(({ address, args }) => heard.push([address, ...args.map(({ value }) => value)]))
  return async (address: string, ...values: (string | number)[]) => {
    heard = []
    // Every number travels as a float, also for switches and whole numbers.
    transport.send({ address, args: values.map((value) => (typeof value === 'string' ? oscs(value) : oscf(value))) })
    // Messages keep their order on this computer, so the identity comes after any answer.
    transport.send({ address: '/?', args: [] })
    // Rejects when the identity does not arrive in time, which the outage test relies on.
    await vi.waitFor(() => expect(heard).toContainEqual(IDENTITY), { interval: 1 })
    // Leaves out the identity, which is the last message heard.
    return heard.slice(0, -1)
  }
}

/**
 * OSC floats have 32 bits, so 0.675 does not come back exactly.
 */
const close = (db: number) => expect.closeTo(db, 4)

describe('one console', () => {
  let emulator: WingEmulator
  let say: Awaited<ReturnType<typeof connect>>
  beforeEach(async () => {
    emulator = await start()
    say = await connect(emulator)
  })

  // Reads the tree directly, so it shows what was stored whether or not anybody was told.
  const valuesAt = (...addresses: string[]) => addresses.map((address) => emulator.getValue(address))

  // A numeric parameter answers with its text, its position from 0 to 1 and its value: a fader at
  // 0 dB stands at 0.75. A text parameter answers with the text alone, and a node with the names
  // of its children.
  test.each<[address: string, ...answer: unknown[]]>([
    ['/ch/1/fdr', '-oo', 0, -144],
    ['/main/1/fdr', '0.0', 0.75, 0],
    ['/io/in/LCL/1/g', '20.0', 1, 20],
    ['/ch/1/eq/2f', '600.0', 1, 600],
    ['/ch/9/in/conn/grp', 'A'],
    ['/ch/9/in/conn/in', '1', 1, 0],
    ['/ch/1/col', '1', 1, 0],
    ['/ch/1/mute', '0', 0, 0],
    ['/ch/1/$name', 'CH 1'],
    ['/fx/1/mdl', 'HALL'],
    ['/fx/4', 'mdl', 'fxmix', '$esrc', '$emode', '$a_chn', '$a_pos'],
    ['/io/out', 'LCL', 'AUX', 'A', 'B', 'C', 'SC', 'USB', 'CRD', 'MOD', 'REC', 'AES'],
    ['/io/out/LCL/3/grp', 'BUS'],
    ['/$ctl/lib/$actshow', 'I:DEMO'],
  ])('a read of %s', async (address, ...answer) => {
    expect(await say(address)).toEqual([[address, ...answer]])
  })

  test('what the console does not have gets no answer', async () => {
    const requests: [address: string, ...values: number[]][] = [
      ['/nope'],
      ['/*s~'],
      ['/fx/4', 1],
      ['/'],
      ['/$ctl/lib'],
      ['/*s'],
    ]
    // An empty list means that the identity did arrive and nothing came before it. This includes
    // the subscription, which is carried out without a reply.
    for (const request of requests) expect(await say(...request)).toEqual([])
  })

  test('the library describes itself in lines that are joined by NUL', async () => {
    expect(await say('/$ctl/lib', '?')).toEqual([
      [
        '/$ctl/lib',
        '  $scenes        list [Soundcheck, Verse, Chorus, Bridge, Outro]',
        '  $actidx        r/o int [0 .. 5]',
        '  $active        r/o string',
        '  $actshow       r/o string',
        '  $action        list [IDLE, GOPREV, GONEXT, GO, PREV, NEXT, GOTAG]',
        '  $actionidx     int [0 .. 16384]',
      ],
    ])
  })

  test('a single write rounds switches, and a name takes any value as text', async () => {
    await say('/ch/1/mute', 0.6)
    await say('/ch/1/name', 8)
    await say('/ch/2/name', 'Song 1')
    await say('/ch/1/col', 'no number')
    expect(valuesAt('/ch/1/mute', '/ch/1/name', '/ch/2/name')).toEqual([1, '8', 'Song 1'])
    // Only checks that the parameter still gives one answer after text that is not a number; the
    // value is left open.
    expect(await say('/ch/1/col')).toHaveLength(1)
  })

  // Items apply from left to right, and those before an error stay written: -1 is stored although
  // `/ch.99.fdr` is not found, while the mute behind it is not reached. A name without a leading
  // slash belongs to the node of the item before it, so `mute=1` alone finds nothing. Unlike a
  // single write, a packed one keeps 0.6 for a switch, and it drops the space in "Song 1".
  test.each([
    ['/ch.1.fdr=-1,mute=0.6', 'OK', [-1, 0.6, 'CH 1']],
    ['/ch.1.name=Song 1', 'OK', [-144, 0, 'Song1']],
    ['/ch.1.name=', 'OK', [-144, 0, '']],
    ['/ch.1.fdr=-1,', 'INCOMPLETE DATA', [-1, 0, 'CH 1']],
    ['/ch.1.fdr', 'INCOMPLETE DATA', [-144, 0, 'CH 1']],
    ['/ch.1.fdr=-1,/ch.99.fdr=0,/ch.1.mute=1', 'NODE NOT FOUND', [-1, 0, 'CH 1']],
    ['mute=1', 'NODE NOT FOUND', [-144, 0, 'CH 1']],
  ])('the packed write "%s"', async (text, answer, values) => {
    expect(await say('/', text)).toEqual([['/*', answer]])
    expect(valuesAt('/ch/1/fdr', '/ch/1/mute', '/ch/1/name')).toEqual(values)
  })

  test('only the latest subscriber is told of changes, its own included, for 10 s', async () => {
    vi.useFakeTimers({ toFake: ['performance'] })
    const sayToo = await connect(emulator)
    await sayToo('/*s')
    // Takes the place of the first client, as the emulator keeps a single subscriber.
    await say('/*s')
    expect(await say('/ch/1/fdr', -3)).toEqual([['/ch/1/fdr', '-3.0', close(0.675), -3]])
    emulator.surfaceSet('/ch/2/mute', 1)
    emulator.silentSet('/ch/3/mute', 1)
    // This client hears its answer and nothing about channel 2, whose change went to the other
    // one. The silent change was stored all the same.
    expect(await sayToo('/ch/3/mute')).toEqual([['/ch/3/mute', '1', 1, 1]])
    expect(await say('/ch/4/mute')).toEqual([['/ch/4/mute', '0', 0, 0]])

    // The subscription ends at exactly 10 s, as `hasSubscriber` compares with `<`.
    vi.advanceTimersByTime(10_000)
    expect(emulator.hasSubscriber()).toBe(false)
    expect(await say('/ch/1/fdr', -6)).toEqual([])
  })

  test('an effect model is told as written, and then reads as the console spells it', async () => {
    await say('/*s')
    // One message only, in the spelling that was sent; the tree takes on 'ST-DL' without telling
    // it.
    expect(await say('/fx/2/mdl', 'st-dl')).toEqual([['/fx/2/mdl', 'st-dl']])
    expect(valuesAt('/fx/2/mdl', '/fx/2/time', '/fx/2/size', '/fx/2/fxmix')).toEqual(['ST-DL', 1500.5, undefined, 100])
    await say('/fx/2/mdl', 'WHAT')
    // An unknown model leaves the slot at 'NONE' and takes away the children of the model before.
    expect(valuesAt('/fx/2/mdl', '/fx/2/time')).toEqual(['NONE', undefined])
  })

  test('a processor model brings its own children and keeps mix and gain', async () => {
    await say('/ch/1/gate/gain', 3)
    await say('/ch/1/gate/mdl', 'ds902')
    expect(await say('/ch/1/gate')).toEqual([['/ch/1/gate', 'on', 'mdl', 'mix', 'gain', 'f', 'range', 'mode']])
    expect(valuesAt('/ch/1/gate/gain', '/ch/1/gate/mode', '/ch/1/gate/thr')).toEqual([3, 'FULL', undefined])

    await say('/ch/1/gate/mdl', 'WHAT')
    // Only the four common children remain. In contrast to an effect slot, the unknown name is
    // kept as written.
    expect(await say('/ch/1/gate')).toEqual([['/ch/1/gate', 'on', 'mdl', 'mix', 'gain']])
    expect(valuesAt('/ch/1/gate/mdl')).toEqual(['WHAT'])

    await say('/bus/1/eq/mdl', 'STD')
    const [eq] = await say('/bus/1/eq')
    expect(eq?.slice(-5)).toEqual(['hg', 'hf', 'hq', 'heq', 'tilt'])
    expect(valuesAt('/bus/1/eq/heq', '/ch/1/dyn/ratio', '/ch/1/dyn/rel')).toEqual(['SHV', 3, 153])
  })

  test('an effect slot reports the strip whose insert took it last', async () => {
    const host = () => valuesAt('/fx/2/$a_chn', '/fx/2/$a_pos')
    await say('/ch/3/postins/ins', 'FX2')
    // Strips are numbered across the kinds, so channel 3 is 3 and bus 1 is 49. The second value is
    // 1 for the insert `postins` and 0 for `preins`.
    expect(host()).toEqual([3, 1])
    await say('/bus/1/preins/ins', 'FX2')
    expect(host()).toEqual([49, 0])
    await say('/bus/1/preins/ins', 'FX99')
    // Once the bus lets go, the slot reports nobody, even though channel 3 still names it.
    expect(host()).toEqual([0, 0])
  })

  test('a linked channel shows the name of its source, and tells so only for changes at the desk', async () => {
    await say('/*s')
    await say('/io/in/LCL/1/name', 'Lead Vox')
    emulator.surfaceSet('/ch/1/clink', 1)
    // The first two are notifications, for the link and the name that follows from it; the third
    // is the answer to the read.
    expect(await say('/ch/1/$name')).toEqual([
      ['/ch/1/clink', '1', 1, 1],
      ['/ch/1/$name', 'Lead Vox'],
      ['/ch/1/$name', 'Lead Vox'],
    ])
    // Written from afar, the link alone is told, although the shown name changes back too.
    expect(await say('/ch/1/clink', 0)).toEqual([['/ch/1/clink', '0', 0, 0]])
    expect(valuesAt('/ch/1/$name')).toEqual(['CH 1'])
  })

  test('the solo light is lit while any strip is soloed', async () => {
    await say('/*s')
    expect(await say('/ch/3/$solo', 1)).toContainEqual(['/$stat/solo', '1', 1, 1])
    // A single message is the solo itself: the light was already lit, and `derive` tells nothing
    // when the value stays the same.
    expect(await say('/dca/2/$solo', 1)).toHaveLength(1)
    expect(await say('/ch/3/$solo', 0)).toHaveLength(1)
    expect(await say('/dca/2/$solo', 0)).toContainEqual(['/$stat/solo', '0', 0, 0])
  })

  test('a channel is stereo when its source is', async () => {
    await say('/ch/1/in/conn/grp', 'A')
    await say('/ch/1/in/conn/in', 13)
    await say('/io/in/A/13/mode', 'ST')
    expect(valuesAt('/ch/1/in/set/$mode')).toEqual(['ST'])
    await say('/ch/1/in/conn/grp', 'BUS')
    // With another source group, the stereo mode of input A 13 no longer counts.
    expect(valuesAt('/ch/1/in/set/$mode')).toEqual(['M'])
  })

  test('the show library loads scenes, each with a mix of its own', async () => {
    const loaded = () => valuesAt('/$ctl/lib/$actidx', '/ch/1/name', '/ch/2/fdr')
    await say('/$ctl/lib/$actionidx', 3)
    await say('/$ctl/lib/$action', 'GO')
    expect(loaded()).toEqual([3, 'Chorus Kick', 0])
    expect(valuesAt('/$ctl/lib/$active', '/$ctl/lib/$action')).toEqual(['I:DEMO/Chorus.snap', 'IDLE'])
    // From scene 3 the three steps lead to 4, 5 and 5 again.
    for (const action of ['GONEXT', 'GONEXT', 'GONEXT']) await say('/$ctl/lib/$action', action)
    expect(loaded()).toEqual([5, 'Outro Kick', -6])

    emulator.setShow(null)
    await say('/$ctl/lib/$action', 'GOPREV')
    // Closing the show resets the index to 0 but leaves the mix, and the action that follows loads
    // nothing.
    expect(loaded()).toEqual([0, 'Outro Kick', -6])
    expect(emulator.libraryActions).toEqual(['GO', 'GONEXT', 'GONEXT', 'GONEXT', 'GOPREV'])
  })

  test('writes can get lost, single ones and packed ones', async () => {
    emulator.dropNextWrites('/ch/2/name')
    emulator.dropNextWrites('/ch.2.fdr=')
    await say('/ch/2/name', 'Lost')
    // The rule matches the second item, yet the whole message is lost: channel 1 keeps its fader
    // and no answer comes.
    expect(await say('/', '/ch.1.fdr=-1,/ch.2.fdr=-1')).toEqual([])
    expect(valuesAt('/ch/2/name', '/ch/1/fdr')).toEqual(['CH 2', -144])
    // Arrives, since each rule was good for one write.
    await say('/ch/2/name', 'Kick')
    expect(valuesAt('/ch/2/name')).toEqual(['Kick'])
  })

  test('nothing gets through an outage, and nothing is made up for after it', async () => {
    await say('/*s')
    emulator.setPaused(true)
    // Kept at the desk, but the subscriber is not told, neither now nor when the outage ends.
    emulator.surfaceSet('/ch/1/fdr', -3)
    await expect(say('/ch/1/name', 'Lost')).rejects.toThrow()
    emulator.setPaused(false)
    expect(await say('/ch/1/name')).toEqual([['/ch/1/name', 'CH 1']])
    expect(valuesAt('/ch/1/fdr')).toEqual([-3])
  })
})

test('a port that is taken fails the start and leaves no socket open', async () => {
  const first = await start()
  // In the first case the OSC port is taken. In the second that socket opens and the native port
  // fails, so `start` has to close what it had opened already.
  for (const options of [{ port: first.port }, { port: 0, nativePort: first.nativePort }]) {
    const second = new WingEmulator(options)
    await expect(second.start()).rejects.toMatchObject({ code: 'EADDRINUSE' })
    expect([second.port, second.nativePort]).toEqual([0, 0])
  }
})

test('a latency holds back every answer', async () => {
  const say = await connect(await start({ latencyMs: 50 }))
  const asked = performance.now()
  await say('/ch/1/fdr')
  // The answer and the identity are each held back from their own request, so the delays do not
  // add up. The millisecond of slack allows for timers that fire slightly early by this clock.
  expect(performance.now() - asked).toBeGreaterThanOrEqual(49)
})
