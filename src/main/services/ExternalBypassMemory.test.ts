/*
 * Presses are noted through one memory and read back through another one on the same JSON file, so
 * that those checks cover what was stored and not just the lists an instance keeps loaded. Each
 * test has a temporary folder of its own. `desk` plays the connected console and the caller's
 * rights, and tests change it between calls, because the memory asks for both anew at each call.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ParamKey } from '../../shared/domain/params'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from '../persistence/JsonFileStore'
import { ExternalBypassMemory } from './ExternalBypassMemory'

let folder: string
let file: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-bypass-'))
  file = join(folder, 'external-bypass.json')
})
afterEach(() => rm(folder, { recursive: true }))

const VOCALS = 'ch.27/insert.pre.on'
const BAND = 'bus.9/insert.pre.on'
const CHOIR = 'ch.30/insert.pre.on'

/** A start of the application: a new one reads what the last one wrote. */
function application(serial?: string, policy: PermissionPolicy = ADMIN_POLICY) {
  // A key without an entry in `switchedAt` counts as unchanged since time 0, so it is off for as
  // long as it is missing from `on`.
  const desk = { serial, on: new Set<ParamKey>(), switchedAt: new Map<ParamKey, number>(), policy }
  const memory = new ExternalBypassMemory(
    new JsonFileStore(nullLogger),
    file,
    () => desk.serial,
    (key, since) => !desk.on.has(key) && (desk.switchedAt.get(key) ?? 0) <= since,
    () => desk.policy,
  )
  return { desk, memory }
}

test('remembers each insert once, without those that were switched on again by hand', async () => {
  const { desk, memory } = application('A')
  await memory.add([VOCALS, BAND, CHOIR, VOCALS])
  expect(await application('A').memory.get()).toEqual([VOCALS, BAND, CHOIR])
  desk.on = new Set([VOCALS, BAND])
  await memory.add([VOCALS])
  // BAND is dropped because it is on. VOCALS is on as well, but belongs to this press and so comes
  // back at the end, behind CHOIR.
  expect(await application('A').memory.get()).toEqual([CHOIR, VOCALS])

  // One scene has it on, and the next one off.
  desk.on = new Set()
  // CHOIR is off again, but was switched after the last `add`, so it no longer counts as turned
  // off by a press.
  desk.switchedAt.set(CHOIR, performance.now())
  await memory.add([BAND])
  expect(await memory.get()).toEqual([VOCALS, BAND])
})

test('each console has its own list, the last eight in the order of their changes', async () => {
  const { desk, memory } = application()
  // Nine consoles for eight places: '900' falls out when 'F' comes. In an object the numeric names
  // would move to the front, whatever their age.
  const serials = ['900', 'B', '100', 'A', '5', 'C', 'D', 'E', 'F']
  for (const serial of serials) {
    desk.serial = serial
    await memory.add([VOCALS])
  }
  desk.serial = 'B'
  await memory.add([BAND])
  desk.serial = 'A'
  // The second call finds no list for this console and still succeeds.
  expect([await memory.clear(), await memory.clear()]).toEqual([{ ok: true }, { ok: true }])
  const stored = JSON.parse(await readFile(file, 'utf8'))
  expect(stored.desks.map((each: { serial: string }) => each.serial)).toEqual(['100', '5', 'C', 'D', 'E', 'F', 'B'])
  expect(await application('B').memory.get()).toEqual([VOCALS, BAND])
  expect(await application('A').memory.get()).toEqual([])
})

test('needs a console, and the right to switch those inserts', async () => {
  const { desk, memory } = application('A')
  await memory.add([VOCALS])
  desk.policy = { ...ADMIN_POLICY, role: 'musician' }
  expect(await memory.add([BAND])).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  expect(await memory.clear()).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  // Reading needs no right, and the two refused calls have left the list as it was.
  expect(await memory.get()).toEqual([VOCALS])

  desk.policy = ADMIN_POLICY
  desk.serial = undefined
  expect(await memory.add([BAND])).toMatchObject({ error: { code: 'NOT_CONNECTED' } })
  expect(await memory.get()).toEqual([])
})

test('no list grows beyond what can be read again', async () => {
  const { memory } = application('A')
  const keys = Array.from({ length: 800 }, (_, i): ParamKey => `ch.${i}/insert.pre.on`)
  await memory.add(keys.slice(0, 400))
  await memory.add(keys.slice(400))
  // The first 400 are still off and would be kept, but of the 800 together only the last 400 stay.
  expect(await application('A').memory.get()).toEqual(keys.slice(400))
})

test.each([
  ['of the first release', { schemaVersion: 1, serial: 'A', keys: [VOCALS] }, [VOCALS]],
  ['with an object of consoles', { schemaVersion: 2, desks: { A: [VOCALS], B: [BAND] } }, [VOCALS]],
  ['of a later release', { schemaVersion: 3, desks: [] }, []],
])('a file %s is read or left as it is', async (_, stored, keys) => {
  const text = JSON.stringify(stored)
  await writeFile(file, text)
  expect(await application('A').memory.get()).toEqual(keys)
  // Reading does not convert an older layout; that waits for the next `add` or `clear`.
  expect(await readFile(file, 'utf8')).toBe(text)
})
