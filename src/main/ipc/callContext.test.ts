import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { callerLife, logSource, policyForCall, runFor, runForSync } from './callContext'
import { Lifetime } from './Lifetime'

const policy = policyForCall(() => ADMIN_POLICY)
const who = () => [policy().role, logSource(), callerLife().aborted]
const MUSICIAN: PermissionPolicy = { ...ADMIN_POLICY, role: 'musician' }
const computer = ['administrator', 'renderer', false]
/** Its page has gone already. */
const tablet = (name: string) => ({
  life: AbortSignal.abort(),
  hand: new Lifetime(),
  policy: () => MUSICIAN,
  tablet: name,
})

test('each call keeps its own user through every step, and what it leaves behind is the computer’s', async () => {
  let later: Promise<unknown[]> | undefined
  const call = (device: string, ms: number) =>
    runFor(tablet(device), async () => {
      later = sleep(60).then(who)
      await sleep(ms)
      return who()
    })
  const calls = Promise.all([call('Drums', 20), call('Keys', 10)])
  expect(who()).toEqual(computer)
  expect(await calls).toEqual([
    ['musician', 'tablet Drums', true],
    ['musician', 'tablet Keys', true],
  ])
  expect(await later).toEqual(computer)
})

test('a one-way message counts as the tablet’s until it first waits', async () => {
  let later: Promise<unknown[]> | undefined
  const now = runForSync(tablet('Stage iPad'), () => {
    later = sleep(1).then(who)
    return who()
  })
  expect(now).toEqual(['musician', 'tablet Stage iPad', true])
  expect(await later).toEqual(computer)
})

test('a call that fails ends its rights too, and its failure arrives', async () => {
  let later: Promise<unknown[]> | undefined
  const call = runFor(tablet('Drums'), async () => {
    later = sleep(1).then(who)
    throw new Error('no console')
  })
  await expect(call).rejects.toThrow('no console')
  expect(await later).toEqual(computer)
})
