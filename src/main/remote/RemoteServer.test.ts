/*
 * Runs the tablet server on a local port and talks to it as tablets would, then checks what they
 * get back and what reaches the console, the settings and the log. A test sets up an office, lets
 * tablets greet with the name they are paired under, and speaks through them: call waits for the
 * answer to its own message, say sends and waits for nothing. Messages that no call has claimed
 * gather in heard, so an empty heard at the end proves that nothing else came. The office sits in
 * one variable that the hook after each test closes, so these tests cannot run side by side.
 */
import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../../shared/defaults/profile'
import type { LogEntry } from '../../shared/domain/logs'
import { FULL_SCENE_SCOPE } from '../../shared/domain/scenes'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { fail, ok } from '../../shared/ipc/results'
import type { Profile } from '../../shared/schemas/profile'
import { hashPin } from '../services/pinHash'
import { turnsDuring } from '../services/testing/turnsDuring'
import { Tablet } from './testing/tablet'
import { type OfficeOptions, type TabletOffice, tabletOffice, userWith } from './testing/tabletOffice'

let office: TabletOffice

/**
 * The office is stored before the server starts. If the start fails, the hook after the test still
 * finds this office and closes it, not the one of the test before.
 */
async function openOffice(options?: OfficeOptions) {
  office = await tabletOffice(options)
  await office.server.start()
  return office
}
// The real clock comes back first. Several tests stop setTimeout or setInterval, and a wait inside
// close would otherwise hang on a clock that nobody moves on.
afterEach(async () => {
  vi.useRealTimers()
  await office.close()
})

const fader = (value: number) => ({ key: 'ch.1/fader', value }) as const
/**
 * No strips and a single send target: of the three keys in the first test, this user can reach
 * 'ch.1/send.bus.1.level' and neither the fader nor the send to bus 2.
 */
const musician = userWith('max', {
  role: 'musician',
  scope: { strips: [], sendTargets: ['bus.1'], visibleKinds: 'all' },
})

describe('rights', () => {
  test('a musician changes the sends to his own mix and nothing else, whatever his browser sends', async () => {
    const sends = { 'ch.1/send.bus.1.level': -20, 'ch.1/send.bus.2.level': -20 }
    const { desk, known, profiles } = await openOffice({
      profile: { users: [userWith('admin'), musician] },
      paired: ['iPad'],
      console: { 'ch.1/fader': -10, ...sends },
    })
    const tablet = await known('iPad')
    await tablet.call(IPC_CHANNELS.switchUser, 'max')
    // One batch holds a change that is allowed and two that are not. The answer is a failure, yet
    // the allowed part is carried out: the send to bus 1 ends at 0, while the fader stays at -10
    // and the send to bus 2 at -20.
    const everything = ['ch.1/fader', ...Object.keys(sends)].map((key) => ({ key, value: 0 }))

    expect(await tablet.call(IPC_CHANNELS.setParams, everything)).toMatchObject({ ok: false })
    // The same batch goes out again as a message without an answer, and so does an attempt to turn
    // tablets off. A refusal can't be read here, so the console's values at the end of the test
    // have to show that this way in is guarded by the same rights.
    tablet.say({ t: 'send', ch: IPC_CHANNELS.setParams, args: [everything] })
    tablet.say({ t: 'send', ch: IPC_CHANNELS.setRemoteConfig, args: [{ enabled: false, port: 8223 }] })
    // 'toString' is no channel, but every plain object inherits a property of that name, so a
    // careless lookup in a table of channels would find a function. The channel is compared along
    // with the answer so that a failing row says which one it was.
    for (const [ch, ...args] of [
      [IPC_CHANNELS.saveProfile, { ...profiles.getActive(), users: [userWith('max')] }],
      [IPC_CHANNELS.setUserPin, 'admin', null],
      [IPC_CHANNELS.setRemoteConfig, { enabled: false, port: 8223 }],
      [IPC_CHANNELS.openLogFolder],
      ['toString'],
    ] as const) {
      const refusal = fail('PERMISSION_DENIED', 'Not available on a tablet: use the Mac')
      expect([ch, await tablet.call(ch, ...args)]).toEqual([ch, refusal])
    }
    expect(await tablet.call(IPC_CHANNELS.connect, { host: '10.0.0.1', port: 2223 })).toMatchObject({ ok: false })

    expect(Object.fromEntries(desk.values)).toEqual({ 'ch.1/fader': -10, ...sends, 'ch.1/send.bus.1.level': 0 })
    // The tablet has switched to the musician, but that is its own affair: the computer's active
    // user is still the administrator.
    expect(profiles.activePolicy().role).toBe('administrator')
  })

  test('where everyone has a PIN, a tablet sees and does nothing before it signs in', async () => {
    const user = { ...userWith('eve'), pinHash: await hashPin('1234') }
    const { cache, known, profiles } = await openOffice({
      profile: { users: [user], activeUserId: 'eve' },
      paired: ['iPad'],
      console: { 'ch.1/fader': -10 },
    })
    const tablet = await known('iPad')
    // The profile says that eve is active, and the tablet gets it with an empty user instead. It
    // needs the list of users to sign in, so this call is answered, while the snapshot is refused.
    expect(await tablet.call(IPC_CHANNELS.getActiveProfile)).toMatchObject({ value: { activeUserId: '' } })
    expect(await tablet.call(IPC_CHANNELS.getSnapshot)).toEqual(fail('PERMISSION_DENIED', 'Sign in first'))
    // Three things a tablet without a user must not get: a change to the fader, the meters and
    // news from the console. The snapshot after the sign-in shows -3, not the 0 sent here, and
    // both lists of received messages are still empty by then, so nothing was kept back and
    // delivered later either.
    tablet.say({ t: 'send', ch: IPC_CHANNELS.setParams, args: [[fader(0)]] })
    tablet.say({ t: 'meters', on: true })
    cache.apply([fader(-3)], 'console')
    cache.flush()

    const wrong = await tablet.call(IPC_CHANNELS.switchUser, 'eve', '0000')
    expect(wrong).toEqual(fail('PERMISSION_DENIED', 'Incorrect PIN'))
    // In place of the hash the tablet gets the word 'set', which tells it that a PIN is needed and
    // nothing about the PIN.
    expect(await tablet.call(IPC_CHANNELS.switchUser, 'eve', '1234')).toMatchObject({
      value: { activeUserId: 'eve', users: [{ id: 'eve', pinHash: 'set' }] },
    })
    expect(await tablet.call(IPC_CHANNELS.getSnapshot)).toMatchObject({ value: { values: { 'ch.1/fader': -3 } } })
    expect([tablet.heard, tablet.frames]).toEqual([[], []])

    // The computer's own count of wrong PINs is another one.
    for (let tries = 0; tries < 5; tries++) await tablet.call(IPC_CHANNELS.switchUser, 'eve', '0000')
    // This PIN is the right one and is refused all the same: after five wrong ones in a row the
    // tablet has to wait, whatever it sends.
    expect(await tablet.call(IPC_CHANNELS.switchUser, 'eve', '1234')).toMatchObject({
      error: { message: 'Too many wrong PINs; try again in 30 s' },
    })
    expect(await profiles.switchUser('eve', '1234')).toMatchObject({ ok: true })
  }, 20_000)

  test('a tablet stays who it was, whoever the computer is', async () => {
    const { known, profiles, server } = await openOffice({
      profile: { users: [userWith('admin'), musician] },
      paired: ['iPad'],
    })
    const tablet = await known('iPad')
    await profiles.switchUser('max')
    // The news of a changed profile is made out for each receiver: the computer is now max, but
    // this tablet reads its own user, admin, as the active one.
    expect(await tablet.hears('ev')).toMatchObject({ ch: IPC_CHANNELS.profileChanged, p: { activeUserId: 'admin' } })
    tablet.ws.close()
    await tablet.closed
    // The server has to notice the end of the old link first. Otherwise the status checked after
    // the new greeting could still be that of the old one.
    await vi.waitFor(() => expect(server.getStatus().devices).toMatchObject([{ connected: false }]))
    await known('iPad')
    expect(server.getStatus().devices).toMatchObject([{ connected: true, userName: 'ADMIN', address: '127.0.0.1' }])
  })

  // The profile that is open at first has the guest's users and the musician. 'copy' has exactly
  // the same users, 'renamed' has the same ids but calls max by another name, and 'guest' lacks
  // him. Signed in as max at the start, the old tablet is max again in the copy and nobody in the
  // other two until it signs in.
  test('who a tablet is in one profile, it is in a copy, and in no other', async () => {
    const guest = createDefaultProfile('guest', 'Guest', 1)
    const users = [...guest.users, musician]
    const { known, profiles, repository } = await openOffice({ profile: { users }, paired: ['Old', 'New'] })
    await repository.save(guest)
    await repository.save({ ...guest, id: 'copy', users })
    await repository.save({ ...guest, id: 'renamed', users: [...guest.users, { ...musician, name: 'Kai' }] })
    // Asks over a new link each time, because a switch of profile can end the old one, and the
    // user is settled anew for the link that greets next.
    const connect = async (name: string) => (await known(name)).call(IPC_CHANNELS.getActiveProfile)
    await (await known('Old')).call(IPC_CHANNELS.switchUser, 'max')

    await profiles.activate('renamed')
    const asked = await known('Old')
    expect(await asked.call(IPC_CHANNELS.getActiveProfile)).toMatchObject({ value: { activeUserId: '' } })
    await profiles.activate('copy')
    expect((await asked.hears('denied')).reason).toMatch(/switched to another profile/)
    expect(await connect('Old')).toMatchObject({ value: { activeUserId: 'max' } })

    await profiles.activate('guest')
    expect(await connect('Old')).toMatchObject({ value: { activeUserId: '' } })
    await (await known('Old')).call(IPC_CHANNELS.switchUser, 'admin')
    // This tablet has not connected before, so it has no user to lose and starts as admin, who has
    // no PIN. The old tablet, known as max elsewhere, started here as nobody.
    expect(await connect('New')).toMatchObject({ value: { activeUserId: 'admin' } })

    await profiles.activate('p1')
    expect(await connect('Old')).toMatchObject({ value: { activeUserId: 'max' } })
    // The first profile contains the very admin entry that the new tablet used in 'guest', and
    // still it is not signed in. A single user that matches is not enough to carry a tablet over
    // to another profile.
    expect(await connect('New')).toMatchObject({ value: { activeUserId: '' } })
  })

  // Three ways to take admin away from the tablet: another profile, a PIN that he did not have
  // before, and a list of users without him. The computer itself is boss throughout, so the
  // tablet's own user is what counts. Each time the refusal is the next thing the tablet hears,
  // with no changed profile before it.
  test.each([
    ['switched to another profile', (profiles: TabletOffice['profiles']) => profiles.activate('p2')],
    ['has a PIN now', (profiles: TabletOffice['profiles']) => profiles.setUserPin('admin', '1234')],
    [
      'changed',
      (profiles: TabletOffice['profiles']) => profiles.save({ ...profiles.getActive(), users: [userWith('boss')] }),
    ],
  ] as const)('who loses the user has to sign in again (%s)', async (_, change) => {
    const { known, profiles, repository } = await openOffice({
      profile: { users: [userWith('admin'), userWith('boss')], activeUserId: 'boss' },
      paired: ['iPad'],
    })
    // Its first user has the same id as that of every other profile.
    await repository.save(createDefaultProfile('p2', 'Other', 1))
    const tablet = await known('iPad')
    await tablet.call(IPC_CHANNELS.switchUser, 'admin')
    expect(await change(profiles)).toMatchObject({ ok: true })
    expect((await tablet.hears('denied')).reason).toMatch(/^(The Mac switched|Your user was changed).*Sign in again\.$/)
    expect(tablet.heard).toEqual([])
    expect(await tablet.closed).toBe(4001)
  })
})

test('a microphone that a tablet opens while the computer sleeps stays closed when it wakes', async () => {
  // Only the date and the intervals stand still; setTimeout stays real because the connection and
  // the waiting depend on it. Setting the date 30 seconds ahead fires no interval, which is just
  // how a computer that has slept looks to the program: much time gone and none of its regular
  // work done.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const { desk, known } = await openOffice({ paired: ['iPad'], console: { 'ch.1/mute': true } })
  const tablet = await known('iPad')
  const open = () => tablet.call(IPC_CHANNELS.setParams, [{ key: 'ch.1/mute', value: false }])
  vi.setSystemTime(Date.now() + 30_000)
  expect(await open()).toEqual(fail('TIMEOUT', 'The Mac heard this too late. Nothing was changed.'))
  expect(desk.writes).toEqual([])
  // The tablet has to hear that it was late before it tries again. The same press then goes
  // through, so the refusal concerned the old message and not the tablet's rights.
  await tablet.hears('late')
  expect(await open()).toMatchObject({ ok: true })
})

test('a press that was held up by the network mutes a microphone, but opens none, in whatever steps', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const console = { 'ch.1/mute': true, 'ch.2/mute': false, 'sys/talk.A.on': true }
  const { cache, desk, known } = await openOffice({ paired: ['iPad'], console })
  const tablet = await known('iPad')
  await tablet.call(IPC_CHANNELS.compareScene, 'sunday', FULL_SCENE_SCOPE)
  cache.apply([{ key: 'ch.2/mute', value: false }], 'console')
  // The tablet stops reading but can still send. For 1.5 seconds of the stopped clock it takes in
  // nothing from the computer, and the presses that follow are made without knowing what happened
  // meanwhile.
  tablet.ws.pause()
  vi.advanceTimersByTime(1500)
  const press = (value: boolean, key = 'ch.1/mute') => tablet.call(IPC_CHANNELS.setParams, [{ key, value }])
  const talk = 'sys/talk.A.on'
  const pressed = Promise.all([
    press(false),
    press(true),
    tablet.call(IPC_CHANNELS.pressButton, talk, true, false),
    tablet.call(IPC_CHANNELS.switchUser, 'admin'),
    // By mistake, and back.
    press(true, 'ch.2/mute'),
    press(false, 'ch.2/mute'),
  ])
  tablet.ws.resume()
  const [no, yes] = [{ ok: false }, { ok: true }]
  // In the order of the presses: opening channel 1 is refused, muting it is allowed, talkback on
  // is refused, and so is the change of user. Channel 2 was open before the delay, so muting it
  // and opening it again only restores what was there, and both are allowed.
  expect(await pressed).toMatchObject([no, yes, no, no, yes, yes])
  expect(cache.get('ch.2/mute')).toBe(false)
  // It was opened by a tap before the network went.
  expect(desk.writes.flatMap(({ changes }) => changes)).toContainEqual({ key: talk, value: false })
  await tablet.hears('late')
  expect(await press(false)).toMatchObject({ ok: true })
  const recall = { ch: IPC_CHANNELS.recallScene, args: [{ id: 'sunday', confirmed: true }] }
  // The two recalls differ only in id and after. The one that names 1 is refused; the one that
  // names 20, whose answer the tablet has just heard, is carried out. So the number decides here,
  // not the scene or the confirmation.
  tablet.say({ t: 'call', id: 20, after: 1, ...recall })
  expect((await tablet.hears('res')).r).toMatchObject(no)
  tablet.say({ t: 'call', id: 22, after: 20, ...recall })
  expect((await tablet.hears('res')).r).toMatchObject(yes)
})

describe('a denied tablet is not heard any more, though it doesn’t know yet', () => {
  test('when it was removed', async () => {
    const { desk, known, server } = await openOffice({ paired: ['iPad', 'Phone'], console: { 'ch.1/fader': -10 } })
    const tablet = await known('iPad')
    // The pause keeps the refusal from being read, so the tablet goes on sending in good faith.
    // Both kinds of message must be dropped, which the empty list of writes shows at the end.
    tablet.ws.pause()
    await server.revoke('device-0')
    tablet.say({ t: 'send', ch: IPC_CHANNELS.setParams, args: [[fader(0)]] })
    tablet.say({ t: 'call', id: 1, ch: IPC_CHANNELS.setParams, args: [[fader(0)]] })
    tablet.ws.resume()
    expect(await tablet.hears('denied')).toMatchObject({ reason: 'This tablet was removed on the Mac.', forget: true })
    expect(await tablet.closed).toBe(4001)
    expect(desk.writes).toEqual([])
    await expect(known('iPad')).rejects.toThrow('Closed without "ready"')
    await known('Phone')
  })

  test('when tablets were turned off, which waits for nobody', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { desk, known, logged, open, port, server } = await openOffice({
      paired: ['iPad', 'Phone'],
      console: { 'ch.1/fader': -10 },
    })
    // One tablet at work, one connected but not yet greeted, and one that never reads again. The
    // greeting of the second comes after the turning off and must not be accepted, hence a single
    // 'Tablet connected' in the log.
    const [atWork, greeting, asleep] = [await known('iPad'), await open(), await open()]
    for (const { ws } of [atWork, greeting, asleep]) ws.pause()
    // Not awaited, because the promise may still be waiting for sockets to close. The server has
    // to report that it is off before that, with all three tablets still paused.
    const off = server.setConfig({ enabled: false, port })
    await vi.waitFor(() => expect(server.getStatus().running).toBe(false))
    atWork.say({ t: 'send', ch: IPC_CHANNELS.setParams, args: [[fader(0)]] })
    greeting.say({ t: 'hello', token: 'Phone' })
    for (const tablet of [atWork, greeting]) {
      tablet.ws.resume()
      expect(await tablet.closed).toBe(4001)
      expect(tablet.heard).toEqual([{ t: 'denied', reason: 'Tablets were turned off on the Mac' }])
    }
    expect(desk.writes).toEqual([])
    expect(logged('Tablet connected')).toHaveLength(1)
    // The third tablet is still paused and takes no part in the closing. Moving the stopped clock
    // on by two seconds ends the wait for it, so the promise can resolve.
    vi.advanceTimersByTime(2000)
    await off
  })
})

describe('settings', () => {
  test('nobody can connect, and nothing is written, before tablets are turned on', async () => {
    const { port, saves, server } = await openOffice()
    expect(server.getStatus()).toEqual({ enabled: false, port: 8223, running: false, urls: [], devices: [] })
    await expect(Tablet.open(port)).rejects.toThrow('ECONNREFUSED')
    expect(saves).toEqual([])
  })

  test('tablets turned on before the start keep every pairing, and the start adds nothing', async () => {
    // Taken directly, without openOffice, because the setting has to be changed before the start.
    // The two then overlap, and the very first status must already list the pairing: an empty list
    // there would mean that the settings were used before they were read.
    office = await tabletOffice({ paired: ['iPad'] })
    const { known, port, server } = office
    const statuses: string[][] = []
    server.onStatus(({ devices }) => statuses.push(devices.map(({ name }) => name)))
    const isOn = server.setConfig({ enabled: true, port })
    await Promise.all([isOn, server.start()])
    expect(statuses[0]).toEqual(['iPad'])
    expect(server.getStatus()).toEqual({
      enabled: true,
      port,
      running: true,
      urls: [`http://10.0.0.5:${port}`],
      devices: [{ id: 'device-0', name: 'iPad', pairedAt: 0, connected: false }],
    })
    await known('iPad')
  })

  test('a taken port is reported, and tried again when asked', async () => {
    const { port, server } = await openOffice()
    const other = createServer().listen(port, '127.0.0.1')
    await once(other, 'listening')
    const error = `Port ${port} is already in use on this Mac: choose another`
    expect(await server.setConfig({ enabled: true, port })).toMatchObject({ running: false, error })
    await new Promise((resolve) => other.close(resolve))
    // The settings are the same as in the failed attempt, and the server must still try the port
    // again and not take them for no change.
    expect(await server.setConfig({ enabled: true, port })).not.toHaveProperty('error')
    expect(server.getStatus().running).toBe(true)
  })

  test('the last word counts, and after the end nothing starts', async () => {
    const { port, server } = await openOffice()
    // Not awaited on purpose: turning on is still under way when turning off is asked for, and the
    // later wish wins. Below, the end comes just as early, and a start after it must not bring the
    // server back.
    server.setConfig({ enabled: true, port })
    expect(await server.setConfig({ enabled: false, port })).toMatchObject({ running: false, urls: [] })
    server.setConfig({ enabled: true, port })
    await server.dispose()
    await server.start()
    expect(server.getStatus().running).toBe(false)
    await expect(Tablet.open(port)).rejects.toThrow('ECONNREFUSED')
  })

  test('what can’t be saved changes nothing', async () => {
    const full = async () => {
      throw new Error('disk full')
    }
    const { known, port, server } = await openOffice({ paired: ['iPad'], saveConfig: full })
    const tablet = await known('iPad')
    await expect(server.setConfig({ enabled: false, port })).rejects.toThrow('disk full')
    await expect(server.revoke('device-0')).rejects.toThrow('disk full')
    expect(server.getStatus()).toMatchObject({ enabled: true, running: true, devices: [{ connected: true }] })
    expect(await tablet.call(IPC_CHANNELS.getSnapshot)).toMatchObject({ ok: true })
  })

  test('turning tablets off writes twice, however many are connected', async () => {
    const { known, port, saves, server } = await openOffice({ paired: ['iPad', 'Phone'], now: () => 5000 })
    const tablets = await Promise.all(['iPad', 'iPad', 'Phone'].map(known))
    // Connecting writes to the settings too. Those writes have to be done before the list is
    // emptied, or they would be counted below. The list is emptied in place because the office
    // goes on adding to this same array.
    await vi.waitFor(() => expect(saves.at(-1)?.devices.every(({ lastUserId }) => lastUserId)).toBe(true))
    saves.length = 0
    await server.setConfig({ enabled: false, port })
    for (const { heard } of tablets) expect(heard.at(-1)).toMatchObject({ t: 'denied' })
    expect(saves).toHaveLength(2)
    // Three links belong to two devices. The second write holds the time for both of them, so
    // there is not one write for each link that closes.
    expect(saves[1]?.devices.map(({ lastSeenAt }) => lastSeenAt)).toEqual([5000, 5000])
  })
})

describe('the door', () => {
  // The second row has the right address but the wrong port, and the third an empty origin. In the
  // fourth, origin and host agree with each other, so comparing just those two would let it in:
  // the host has to be one of the computer's own. The reason in the log tells which check refused.
  test.each([
    [{ origin: 'http://evil.example' }, 'origin'],
    [{ origin: 'http://127.0.0.1:80' }, 'origin'],
    [{ origin: '' }, 'origin'],
    [{ origin: 'http://evil.example', headers: { Host: 'evil.example' } }, 'host'],
    [{ path: '/ws/../other' }, 'path'],
  ])('keeps out a socket with %j', async (options, reason) => {
    const { logged, port } = await openOffice({ paired: ['iPad'] })
    await expect(Tablet.open(port, options)).rejects.toThrow('403')
    expect(logged('Tablet connection refused')).toMatchObject([{ reason }])
  })

  test('lets in our own page under the computer’s name', async () => {
    const { port } = await openOffice({ paired: ['iPad'] })
    const host = `Stage-Mac.local:${port}`
    await Tablet.open(port, { origin: `http://${host}`, headers: { Host: host } })
  })

  test('who says nothing, or the wrong thing, has to leave', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const { open } = await openOffice({ paired: ['iPad'] })
    const [silent, guessing] = [await open(), await open()]
    // A call before the greeting gets no answer at all. The wrong token is then answered with
    // forget, while mere silence is refused without it after ten seconds, so a paired tablet that
    // was only slow is not told to drop its pairing.
    guessing.say({ t: 'call', id: 1, ch: IPC_CHANNELS.getSnapshot, args: [] })
    guessing.say({ t: 'hello', token: 'a guess' })
    expect(await guessing.hears('denied')).toEqual({
      t: 'denied',
      reason: 'This tablet is not paired with Stage Mac. Pair it again.',
      forget: true,
    })
    expect(guessing.heard).toEqual([])
    vi.advanceTimersByTime(10_000)
    expect(await silent.hears('denied')).toEqual({ t: 'denied', reason: 'No greeting' })
    expect(await silent.closed).toBe(4001)
  })

  test('nonsense is ignored, and what is far too large ends that connection only', async () => {
    const { known, open } = await openOffice({ paired: ['iPad', 'Phone'] })
    const tablet = await known('iPad')
    for (const text of ['', 'null', '[]', '{"t":7}', '{"t":"sing"}', '{"t":"call"', '{"t":"send","ch":{},"args":7}']) {
      tablet.ws.send(text)
    }
    // The text is a valid message, but it comes as binary data and must not count. Had it been
    // obeyed, the tablet would have lost its pairing, and the last call of this test would fail.
    tablet.ws.send(Buffer.from('{"t":"unpair"}'), { binary: true })
    tablet.say({ t: 'hello', token: 'iPad' })
    const phone = await known('Phone')
    phone.ws.send('x'.repeat(4 * 1024 * 1024 + 1))
    await phone.closed
    // A message that never ends would stay in the memory, and anybody on the network could send hundreds of them.
    const stranger = await open()
    // Five pieces of 1024 characters, none marked as the last, make 5120. A connection that has
    // not greeted is cut off at about that size, far below the four megabytes that a paired tablet
    // has to exceed.
    for (let sent = 0; sent <= 4096; sent += 1024) stranger.ws.send('x'.repeat(1024), { fin: false })
    await stranger.closed
    expect(await tablet.call(IPC_CHANNELS.listProfiles)).toEqual({ ok: true, value: [] })
    expect(tablet.heard).toEqual([])
  })
})

test('a crowd from the network leaves the computer its files and its log', async () => {
  const { known, logged, port } = await openOffice({ paired: ['iPad'] })
  const tablet = await known('iPad')
  const refused = Array.from({ length: 30 }, () => Tablet.open(port, { origin: 'http://evil.example' }))
  await Promise.allSettled(refused)
  expect(logged('Tablet connection refused')).toHaveLength(20)

  // These connections say nothing. They are set to flow because a socket that isn't read does not
  // notice that the other side has ended it, and the count of closed ones would stay at zero.
  const crowd = Array.from({ length: 520 }, () => connect(port, '127.0.0.1').resume())
  await vi.waitFor(() => expect(crowd.filter(({ closed }) => closed).length).toBeGreaterThan(200), 5000)
  for (const each of [tablet, await known('iPad')]) {
    expect(await each.call(IPC_CHANNELS.listProfiles)).toMatchObject({ ok: true })
  }
  for (const each of crowd) each.destroy()
})

test('a tablet that asks without end gets its answers, and leaves the others their log and the computer its files', async () => {
  const user = { ...userWith('eve'), pinHash: await hashPin('1234') }
  const { entries, known, server } = await openOffice({
    profile: { users: [userWith('admin'), user] },
    paired: ['iPad'],
  })
  const tablet = await known('iPad')
  const [atWork, most] = [new Set(), { atOnce: 0 }]
  // Stands in for the program behind the server. It notes which calls are running and holds each
  // for 20 ms so that they overlap. The highest number must be exactly 20: of 300 calls, as many
  // as allowed run together and the rest wait, and each still gets the answer to its own id.
  const invoke = async (_: string, [id]: readonly unknown[]) => {
    atWork.add(id)
    most.atOnce = Math.max(most.atOnce, atWork.size)
    await sleep(20)
    atWork.delete(id)
    return ok(id)
  }
  server.attachRouter({ invoke, send: () => {}, onBroadcast: () => () => {} })
  const ids = Array.from({ length: 300 }, (_, id) => id)
  const answers = await Promise.all(ids.map((id) => tablet.call(IPC_CHANNELS.listPatchLists, id)))
  expect(answers).toEqual(ids.map((id) => ok(id)))
  expect(most.atOnce).toBe(20)

  await Promise.all(ids.map(() => tablet.call(IPC_CHANNELS.switchUser, 'eve', '0000')))
  expect(entries.length).toBeLessThan(150)
}, 20_000)

test('a tablet that connects again and again loses its oldest links, not the others their places or the log', async () => {
  const { entries, known, server } = await openOffice({ paired: ['iPad', 'Phone'] })
  const phone = await known('Phone')
  const first = await known('iPad')
  for (let times = 0; times < 10; times++) await known('iPad')
  expect(await first.hears('denied')).toMatchObject({ reason: 'This tablet is connected too many times.' })
  expect(await phone.call(IPC_CHANNELS.listProfiles)).toMatchObject({ ok: true })
  expect(server.getStatus().devices).toMatchObject([{ connected: true }, { connected: true }])
  // With these the test has made 112 greetings. Two entries for each, one for coming and one for
  // going, would be well over the 150 that the log may hold here.
  for (let times = 0; times < 100; times++) await known('iPad')
  expect(entries.length).toBeLessThan(150)
})

test('between the messages of a tablet that talks without end, everybody else has his turn', async () => {
  const { known } = await openOffice({ paired: ['iPad'] })
  const tablet = await known('iPad')
  for (let said = 0; said < 500; said++) tablet.ws.send('nonsense')
  // All 500 messages are sent before the call, so its answer has to wait behind them. At least 500
  // turns in that time means one for every message on average, and not a single long stretch of
  // work.
  expect(await turnsDuring(tablet.call(IPC_CHANNELS.listProfiles))).toBeGreaterThanOrEqual(500)
})

test('tablets that open together share one copy of the console, until there is news', async () => {
  const { cache, known } = await openOffice({ paired: ['iPad', 'Phone'] })
  const tablets = await Promise.all(['iPad', 'Phone'].map(known))
  // Watched only from here on, so copies made while connecting don't count. Two rounds with two
  // tablets are four answers from two copies: one before the news and one after it.
  const copies = vi.spyOn(cache, 'snapshot')
  const read = () => Promise.all(tablets.map((tablet) => tablet.call(IPC_CHANNELS.getSnapshot)))
  await read()
  cache.apply([fader(-3)], 'console')
  cache.flush()
  expect(await read()).toMatchObject(tablets.map(() => ({ value: { values: { 'ch.1/fader': -3 } } })))
  expect(copies).toHaveBeenCalledTimes(2)
})

describe('a slow link', () => {
  /** Larger than all that may wait for a tablet. */
  const pictures = (): Partial<Profile> => ({
    layouts: [
      {
        schemaVersion: 1,
        id: 'l1',
        name: 'Stage',
        createdAt: 1,
        updatedAt: 1,
        pages: [
          {
            id: 'p1',
            name: 'Plot',
            columns: 48,
            rows: 27,
            widgets: [
              {
                ...{ id: 'w1', type: 'image', fit: 'contain', assetId: 'x'.repeat(9_000_000) },
                ...{ rect: { x: 0, y: 0, w: 9, h: 9 }, z: 0, locked: false, hidden: false, style: {} },
              },
            ],
          },
        ],
      },
    ],
  })

  test('a profile full of pictures gets through, the latest once, and holds up no fader', async () => {
    const { cache, known, profiles } = await openOffice({ profile: pictures(), paired: ['iPad'] })
    const tablet = await known('iPad')
    let arrive = () => {}
    // The tablet can't fetch anything large until arrive is called, as if the link were slow. The
    // executor runs at once, so arrive is already the real function on the next line.
    tablet.mayFetch = new Promise<void>((resolve) => (arrive = resolve))
    tablet.say({ t: 'call', id: 1, ch: IPC_CHANNELS.getActiveProfile, args: [] })
    for (const name of ['Second', 'Third']) await profiles.save({ ...profiles.getActive(), name })
    cache.apply([fader(-3)], 'console')
    cache.flush()
    // The first event to get through is the fader, though the profile was asked for and saved
    // twice before it. Large messages wait apart and don't hold up small ones.
    expect(await tablet.hears('ev')).toMatchObject({ ch: IPC_CHANNELS.paramChanges })

    arrive()
    const latest = { name: 'Third', activeUserId: 'admin', layouts: [{ id: 'l1' }] }
    // The question was asked before either save, but the answer is put together late and already
    // has the name 'Third'. The changed profile follows once, and 'Second' is never sent.
    expect(await tablet.hears('res')).toMatchObject({ r: { ok: true, value: latest } })
    expect(await tablet.hears('ev')).toMatchObject({ ch: IPC_CHANNELS.profileChanged, p: latest })
    // A round trip before the last check: whatever the server had sent earlier has arrived by the
    // time this answer does.
    await tablet.call(IPC_CHANNELS.listProfiles)
    expect(tablet.heard).toEqual([])
  }, 20_000)

  test('what a tablet has yet to fetch is for nobody else, and for nobody once the tablet is removed', async () => {
    const { known, port, server } = await openOffice({ paired: ['iPad'] })
    const tablet = await known('iPad')
    // This promise never resolves, so the tablet learns the addresses but fetches nothing. The
    // test can then ask for them itself, and removing the tablet has to withdraw both, the one
    // already read and the one never touched.
    tablet.mayFetch = new Promise(() => {})
    const statusOf = async (url: URL | string) => {
      const response = await fetch(url)
      await response.text()
      return response.status
    }
    for (const id of [1, 2]) tablet.say({ t: 'call', id, ch: IPC_CHANNELS.getActiveProfile, args: [] })
    await vi.waitFor(() => expect(tablet.addresses).toHaveLength(2))
    const [first = '', second = ''] = tablet.addresses
    expect(await statusOf(`http://127.0.0.1:${port}/messages/a-guess.json`)).toBe(404)
    expect(await statusOf(first)).toBe(200)
    // It may have been lost on its way.
    expect(await statusOf(first)).toBe(200)
    await server.revoke('device-0')
    expect(await statusOf(first)).toBe(404)
    expect(await statusOf(second)).toBe(404)
  })

  test('who takes nothing in is cut off, and the others miss nothing', async () => {
    const { known, logged, server } = await openOffice({ paired: ['iPad', 'Phone'] })
    const [dead, alive] = [await known('iPad'), await known('Phone')]
    dead.ws.pause()
    // With 31 entries of 30,000 characters, a round is about 930,000 characters, and 25 rounds are
    // more than 23 million. The paused tablet falls behind by all of it, while the other reads
    // along because each round waits for it.
    const entry: LogEntry = { seq: 1, ts: 0, level: 'info', category: 'app', message: 'x'.repeat(30_000) }
    for (let seq = 0; seq < 25; seq++) {
      server.broadcastLogs([...Array(30).fill(entry), { ...entry, seq }])
      await alive.hears('ev', ({ p }) => (p as LogEntry).seq === seq)
    }
    expect(logged('Tablet too far behind; disconnecting it')).toHaveLength(1)
    expect(server.getStatus().devices.map(({ connected }) => connected)).toEqual([false, true])
  })
})

test('meters: the layout, then the newest frame at a pace that a network can take', async () => {
  const { known, meters } = await openOffice({ paired: ['iPad'] })
  const tablet = await known('iPad')
  const layout = { version: 3, slots: [] }
  const frames: ((values: Float32Array) => void)[] = []
  const source = {
    ...{ supported: true, layout, setRate: () => {}, stop: () => {} },
    start: (_: number, onFrame: (values: Float32Array) => void) => void frames.push(onFrame),
  }
  meters.setRate(60)
  meters.attachDriver({ createMeterSource: () => source })
  tablet.say({ t: 'meters', on: true })
  // Asking twice must not start the meters twice. The layout is taken from the messages once, and
  // the check for an empty list at the end would find a second one.
  tablet.say({ t: 'meters', on: true })
  expect(await tablet.hears('meter')).toEqual({ t: 'meter', msg: { type: 'layout', layout, supported: true } })

  const startedAt = performance.now()
  const feeding = setInterval(() => frames[0]?.(Float32Array.of(-10, -20.5)), 5)
  await vi.waitFor(() => expect(tablet.frames.length).toBeGreaterThan(5), 5000)
  tablet.say({ t: 'meters', on: false })
  // Once this answer is here, the turning off has been handled and every frame sent before it has
  // arrived. The source goes on feeding for another 100 ms, and the number of frames must not
  // grow.
  await tablet.call(IPC_CHANNELS.listProfiles)
  const { length } = tablet.frames
  // The source delivers every 5 ms, the tablet gets at most one frame in 50 ms. The first may come
  // at once, so it is taken off: six frames need at least 250 ms.
  expect(length - 1).toBeLessThanOrEqual((performance.now() - startedAt) / 50)
  await sleep(100)
  clearInterval(feeding)
  expect(tablet.frames[0]).toMatchObject({ layoutVersion: 3, values: Float32Array.of(-10, -20.5) })
  expect(tablet.frames).toHaveLength(length)
  expect(tablet.heard).toEqual([])
  meters.dispose()
})

test('a tablet that is renamed goes by its new name at once, and never by that of another', async () => {
  const { entries, known, server } = await openOffice({ paired: ['iPad', 'Drums'] })
  const tablet = await known('Drums')
  // The space and the line break are cut off, which leaves 'iPad'. That name is taken by the first
  // device, so the number 2 is added.
  await server.rename('device-1', ' iPad\n')
  expect(server.getStatus().devices).toMatchObject([{ name: 'iPad' }, { name: 'iPad 2', connected: true }])
  tablet.say({ t: 'send', ch: IPC_CHANNELS.writeLog, args: [{ level: 'info', category: 'user', message: 'hi' }] })
  await vi.waitFor(() => expect(entries.at(-1)).toMatchObject({ message: 'hi', data: { from: 'tablet iPad 2' } }))
  // A device's own name must not count as taken, or this would turn 'iPad 2' into another name
  // each time it is saved unchanged.
  await server.rename('device-1', 'iPad 2')
  expect(server.getStatus().devices[1]?.name).toBe('iPad 2')
})

test('what a tablet hears of the computer and tells the log', async () => {
  const { entries, known } = await openOffice({ paired: ['Stage iPad'] })
  const tablet = await known('Stage iPad')
  const remote = { deviceId: 'device-0', deviceName: 'Stage iPad', macName: 'Stage Mac', host: 'Mac' }
  // The tablet learns which device it is and which computer it talks to, but the folder of the
  // computer's data and the list of files set aside arrive empty.
  expect(await tablet.call(IPC_CHANNELS.getAppInfo)).toMatchObject({
    value: { name: 'Corvane', userDataPath: '', setAsideFiles: [], remote },
  })
  expect(await tablet.call(IPC_CHANNELS.getUpdateStatus)).toEqual({
    ok: true,
    value: { state: 'idle', current: '1.2.3' },
  })
  tablet.say({ t: 'send', ch: IPC_CHANNELS.writeLog, args: [{ level: 'info', category: 'user', message: 'hi' }] })
  // The tablet sent no origin with its entry. The server adds it from the link, so the log shows
  // which tablet wrote it whatever the message says.
  await vi.waitFor(() => expect(entries.at(-1)).toMatchObject({ message: 'hi', data: { from: 'tablet Stage iPad' } }))
})
