import { afterEach, expect, test } from 'vitest'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { fail } from '../../shared/ipc/results'
import { type OfficeOptions, type TabletOffice, tabletOffice, userWith } from './testing/tabletOffice'

let office: TabletOffice

async function openOffice(options?: OfficeOptions) {
  office = await tabletOffice(options)
  await office.server.start()
  return office
}
afterEach(() => office.close())

const forbidden = fail('PERMISSION_DENIED', 'Not available on a tablet: use the Mac')

test('a musician changes the sends to his own mix and nothing else, whatever his browser sends', async () => {
  const sends = { 'ch.1/send.bus.1.level': -20, 'ch.1/send.bus.2.level': -20 }
  const musician = userWith('max', {
    role: 'musician',
    scope: { strips: [], sendTargets: ['bus.1'], visibleKinds: 'all' },
  })
  const { desk, known, profiles } = await openOffice({
    profile: { users: [userWith('admin'), musician] },
    paired: ['iPad'],
    console: { 'ch.1/fader': -10, ...sends },
  })
  const tablet = await known('iPad')
  await tablet.call(IPC_CHANNELS.switchUser, 'max')
  const everything = ['ch.1/fader', ...Object.keys(sends)].map((key) => ({ key, value: 0 }))

  expect(await tablet.call(IPC_CHANNELS.setParams, everything)).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  tablet.say({ t: 'send', ch: IPC_CHANNELS.setParams, args: [everything] })
  tablet.say({ t: 'send', ch: IPC_CHANNELS.setRemoteConfig, args: [{ enabled: false, port: 8223 }] })
  for (const { ch, args } of [
    { ch: IPC_CHANNELS.saveProfile, args: [{ ...profiles.getActive(), users: [userWith('max')] }] },
    { ch: IPC_CHANNELS.setUserPin, args: ['admin', null] },
    { ch: IPC_CHANNELS.setRemoteConfig, args: [{ enabled: false, port: 8223 }] },
    { ch: IPC_CHANNELS.openLogFolder, args: [] },
    { ch: 'toString', args: [] },
  ]) {
    expect([ch, await tablet.call(ch, ...args)]).toEqual([ch, forbidden])
  }
  expect(await tablet.call(IPC_CHANNELS.connect, { host: '10.0.0.1', port: 2223 })).toMatchObject({ ok: false })

  expect(Object.fromEntries(desk.values)).toEqual({ 'ch.1/fader': -10, ...sends, 'ch.1/send.bus.1.level': 0 })
  expect(profiles.activePolicy().role).toBe('administrator')
})
