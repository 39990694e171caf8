/*
 * Runs the profile service against real JSON files in a temporary folder that each test gets for
 * itself; the dialogs, the logger and the wall clock are replaced. A test usually stores profiles
 * through a repository of its own, starts a service on the same folder and then looks at both the
 * answers and the files. Starting a second service stands for the next start of the application,
 * since the two share nothing but the folder. Tests steer the replaced parts through a few
 * variables at the top, which the dialogs and the clock read at the moment they are called.
 */
import { mkdir, mkdtemp, readdir, readFile, rename, rm, rmdir, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createDefaultProfile } from '../../shared/defaults/profile'
import { withoutKnown } from '../../shared/domain/sentProfile'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { LayoutDocument } from '../../shared/schemas/layout'
import type { Profile, UserAccount } from '../../shared/schemas/profile'
import { nullLogger } from '../logging/Logger'
import { JsonFileStore } from '../persistence/JsonFileStore'
import { ProfileRepository } from '../persistence/ProfileRepository'
import { ProfileService } from './ProfileService'
import { hashPin, verifyPin } from './pinHash'
import { must, refusal } from './testing/answers'
import { turnsDuring } from './testing/turnsDuring'

// With spy the functions still do their real work, but one test can make writeFile fail. Without
// the mock, exports of a built-in module could not be replaced.
vi.mock('node:fs/promises', { spy: true })

let folder: string
/**
 * The service gets a function that reads this, so assigning to it moves the wall clock of a
 * service already running.
 */
let now: number
/**
 * Undefined acts as a cancelled dialog.
 */
let chosenFile: string | undefined
/**
 * Not reset between tests: a test has to export before it reads this.
 */
let saved: { name: string; contents: string } | undefined

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'profiles-'))
  now = 1000
  chosenFile = undefined
})
afterEach(() => rm(folder, { recursive: true }))

/**
 * A new one at each call, so that what a test reads comes from the disk and not from the memory of
 * the service's own repository.
 */
const repository = () =>
  new ProfileRepository(new JsonFileStore(nullLogger), join(folder, 'profiles'), join(folder, 'app-state.json'))

/** As the application starts. */
async function start(): Promise<ProfileService> {
  const dialogs = {
    openJson: async () => chosenFile,
    saveJson: async (_: string, name: string, contents: string) => {
      saved = { name, contents }
      return `/exports/${name}`
    },
  }
  const service = new ProfileService(repository(), dialogs, nullLogger, '1.2.3', () => now)
  await service.init()
  return service
}

/**
 * Full scope and no exceptions to the role, unless the changes say otherwise.
 */
const policy = (role: PermissionPolicy['role'], changes: Partial<PermissionPolicy> = {}): PermissionPolicy => ({
  role,
  grant: [],
  deny: [],
  scope: { strips: 'all', sendTargets: 'all', visibleKinds: 'all' },
  ...changes,
})
const admin: UserAccount = { id: 'admin', name: 'Ada', policy: policy('administrator') }
const engineer: UserAccount = { id: 'eng', name: 'Eve', policy: policy('engineer') }
const musician: UserAccount = { id: 'mus', name: 'Max', policy: policy('musician') }

/**
 * Made at time 1, well before the 1000 of the clock, so a later updatedAt shows that the service
 * has stored something.
 */
const profileWith = (changes: Partial<Profile>): Profile => ({ ...createDefaultProfile('p1', 'Show', 1), ...changes })

async function startWith(changes: Partial<Profile>): Promise<ProfileService> {
  // Both writes must be done before the start, because init reads the active id and its profile
  // once.
  await repository().save(profileWith(changes))
  await repository().setActiveId('p1')
  return start()
}

test('the first start makes a profile, and the next one finds it again', async () => {
  // With nothing stored, the service makes a default profile and writes it together with its id.
  // Were either left out, the second start would make another one with a different id.
  const first = (await start()).getActive()
  expect(first).toMatchObject({ name: 'Default', activeUserId: 'admin' })
  expect((await start()).getActive()).toEqual(first)
})

test('a lost active profile falls back to the first by name, as a user without a PIN', async () => {
  // Stored before Évora, and É has a higher character code than T, so neither the order of writing
  // nor a plain comparison of codes would put Évora first.
  await repository().save(profileWith({ id: 'b', name: 'Tour' }))
  await repository().save(
    profileWith({ id: 'a', name: 'Évora', users: [{ ...admin, pinHash: 'scrypt$00$00' }, musician] }),
  )
  await repository().setActiveId('gone')
  // Copied by hand, with the id of the original: whoever deletes one must not lose the other.
  await writeFile(join(folder, 'profiles', 'b copy.json'), JSON.stringify(profileWith({ id: 'b', name: '0' })))
  const service = await start()
  // The stored active user is Ada, but she has a PIN, so the start goes to Max, the first user
  // without one.
  expect(service.getActive()).toMatchObject({ id: 'a', activeUserId: 'mus' })
  expect(must(await service.list()).map(({ name }) => name)).toEqual(['Évora', 'Tour'])
  // The replacement is written down as well, so the next start no longer looks for the lost id.
  expect(await repository().getActiveId()).toBe('a')
})

test('an active profile that can’t be read today is the active one again tomorrow', async () => {
  await repository().save(profileWith({ id: 'other', name: 'A' }))
  await startWith({})
  // A folder under the file's name makes reading fail in another way than a missing file does. The
  // fallback must then leave the remembered id alone, or the second start would open the other
  // profile although p1 is readable again.
  const file = join(folder, 'profiles', 'p1.json')
  await rename(file, `${file}.away`)
  await mkdir(file)
  expect((await start()).getActive().id).toBe('other')
  await rmdir(file)
  await rename(`${file}.away`, file)
  expect((await start()).getActive().id).toBe('p1')
})

test('a full disk stops neither the first start nor a change of profile or user', async () => {
  const full = Object.assign(new Error('ENOSPC'), { code: 'ENOSPC' })
  const write = vi.mocked(writeFile).mockRejectedValue(full)
  // Runs even when the test fails; otherwise every later test would be unable to write.
  onTestFinished(() => void write.mockReset())
  const service = await start()
  expect(service.getActive().name).toBe('Default')

  // Brings the real writeFile back for a moment, since the profile to activate has to exist on the
  // disk.
  write.mockReset()
  await repository().save(profileWith({ id: 'gig', users: [admin, musician] }))
  write.mockRejectedValue(full)
  // Activating and switching users log a failed write and go on in memory. An ordinary save would
  // reject here.
  expect(must(await service.activate('gig')).id).toBe('gig')
  expect(must(await service.switchUser('mus')).activeUserId).toBe('mus')
})

test('a window gets no hash, and saving what it got keeps the PINs', async () => {
  const service = await startWith({ users: [admin, musician] })
  // Too long to turn up in a hash by chance.
  const pin = '246813579024'
  const { users } = must(await service.setUserPin('mus', pin))
  // The answer inside the main process still has the real hash; only forRenderer replaces it.
  const hash = users[1]?.pinHash as string
  expect(await verifyPin(pin, hash)).toBe(true)
  expect(await readFile(join(folder, 'profiles', 'p1.json'), 'utf8')).not.toContain(pin)

  // Makes Max the active user, so the save below runs with a musician's few rights.
  must(await service.switchUser('mus', pin))
  const shown = service.forRenderer(service.getActive())
  // The marker tells a window that there is a PIN. Ada has none, so her field stays undefined.
  expect(shown.users.map(({ pinHash }) => pinHash)).toEqual([undefined, 'set'])
  // Users count as unchanged, so that a musician may save.
  const preferences = { ...shown.preferences, mixerBankSize: 8 as const }
  // A made-up hash for both users. The service takes hashes from its stored users by id, so Max
  // keeps his and Ada still has none.
  const planted = shown.users.map((user) => ({ ...user, pinHash: 'scrypt$00$00' }))
  const kept = must(await service.save({ ...shown, users: planted, preferences }))
  expect(kept.users.map(({ pinHash }) => pinHash)).toEqual([undefined, hash])
})

// Each row holds the changed part, the active user, the change and the refusal to expect, where
// undefined means that the save goes through. Rights to the separate parts are checked before the
// users, and the active user comes last.
test.each<[string, UserAccount, (profile: Profile) => Partial<Profile>, string | undefined]>([
  ['the bank size', musician, (p) => ({ preferences: { ...p.preferences, mixerBankSize: 24 } }), undefined],
  [
    'another preference',
    musician,
    (p) => ({ preferences: { ...p.preferences, showLatency: false } }),
    'PERMISSION_DENIED Not permitted for the current user',
  ],
  [
    'the mixer buttons',
    engineer,
    () => ({ mixerButtons: [{ action: { kind: 'tap', slot: 1 } }] }),
    'PERMISSION_DENIED Not permitted for the current user',
  ],
  ['the theme', engineer, () => ({ activeThemeId: 'builtin-light' }), undefined],
  ['the name', engineer, () => ({ name: 'Mine' }), 'PERMISSION_DENIED Not permitted for the current user'],
  [
    'their own rights',
    engineer,
    (p) => ({ users: p.users.map((user) => ({ ...user, policy: policy('administrator') })) }),
    'PERMISSION_DENIED Only administrators can change users and permissions',
  ],
  ['another profile', engineer, () => ({ id: 'copy' }), 'PERMISSION_DENIED Not permitted for the current user'],
  [
    'the last administrator',
    admin,
    () => ({ users: [{ ...admin, policy: policy('administrator', { deny: ['users.manage'] }) }] }),
    'VALIDATION At least one administrator who can manage users must remain',
  ],
  ['the active user', admin, () => ({ activeUserId: 'mus' }), 'VALIDATION Use switchUser to change the active user'],
])('saving a change of %s', async (_, user, change, expected) => {
  // The user of the row is stored as the active one, and init keeps the active user of a profile
  // that it can load.
  const service = await startWith({ users: [admin, engineer, musician], activeUserId: user.id })
  const before = service.getActive()
  // Makes the stamp tell the outcome: a refused save leaves 1, an accepted one gives the larger of
  // 5000 and 1 + 1.
  now = 5000
  const result = await service.save({ ...before, ...change(before) })
  expect(refusal(result)).toBe(expected)
  expect(service.getActive().updatedAt).toBe(expected ? 1 : 5000)
})

test('changes made at once all survive', async () => {
  const service = await startWith({ users: [admin, musician] })
  const shown = service.getActive()
  // The calls queue in this order, and each starts from the profile the one before has left. Their
  // stamps are 1000, 1001 and 1002, so the last save, which still carries 1, is refused.
  const results = await Promise.all([
    service.save({ ...shown, name: 'Tour' }),
    service.setUserPin('admin', '1234'),
    service.switchUser('mus'),
    // This window still believes that the administrator is at the desk.
    service.save({ ...shown, name: 'Mine' }),
  ])
  expect(results.map(({ ok }) => ok)).toEqual([true, true, true, false])
  expect(service.getActive()).toMatchObject({ name: 'Tour', activeUserId: 'mus' })
  expect(service.getActive().users[0]?.pinHash).toMatch(/^scrypt\$/)
  // Memory and file must agree after the burst, not only the answers.
  expect((await start()).getActive()).toEqual(service.getActive())
})

test('of two windows that save at once the second hears that it knows an old profile', async () => {
  const service = await startWith({})
  const shown = service.getActive()
  // Both carry the stamp 1. The first save raises it to 1000, so the second no longer matches.
  const saves = await Promise.all([
    service.save({ ...shown, name: 'Tour' }),
    service.save({ ...shown, activeThemeId: 'builtin-light' }),
  ])
  expect(saves.map(refusal)).toEqual([undefined, 'CONFLICT The profile has been changed meanwhile; try again'])
  // The shortened form, which leaves out what the service should know already, must not slip past
  // the same check.
  const stale = withoutKnown({ ...shown, activeThemeId: 'builtin-light' }, shown)
  expect(refusal(await service.save(stale))).toMatch(/^CONFLICT/)
  // Started from the current profile, the same change goes through and the new name stays.
  must(await service.save({ ...service.getActive(), activeThemeId: 'builtin-light' }))
  expect(service.getActive()).toMatchObject({ name: 'Tour', activeThemeId: 'builtin-light' })
})

test('layouts by the hundred are saved in between faders, and the file reads as usual', async () => {
  const service = await startWith({})
  // 50 widgets in each of 300 layouts make 15,000, enough for a save in one piece to hold up
  // everything else.
  const widgets = Array.from({ length: 50 }, (_, at) => ({
    id: `${at}`,
    type: 'spacer',
    rect: { x: at, y: 0, w: 1, h: 1 },
  }))
  const layouts = Array.from({ length: 300 }, (_, at) => ({
    schemaVersion: 1,
    id: `l${at}`,
    name: 'Mine',
    pages: [{ id: 'p', name: 'One', widgets }],
    createdAt: 1,
    updatedAt: 1,
  }))
  // A save that never let go of the event loop would give other work no turns while it runs.
  expect(await turnsDuring(service.save({ ...service.getActive(), layouts }))).toBeGreaterThan(10)
  const text = await readFile(join(folder, 'profiles', 'p1.json'), 'utf8')
  // However the text is put together, it must equal what a single JSON.stringify with two spaces
  // gives, to the last character.
  expect(text).toBe(JSON.stringify(service.getActive(), null, 2))
  expect((await start()).getActive()).toEqual(service.getActive())

  // The clone shares no object with the service, so the layouts left out below can't be found
  // again by comparing references.
  const shown = structuredClone(service.getActive())
  // Drops l0, so the list now starts at l1 and index 5 is l6.
  const [, ...others] = shown.layouts
  const edited = { ...others[5], name: 'Edited' } as LayoutDocument
  const sent = withoutKnown({ ...shown, layouts: others.with(5, edited) }, shown)
  // Only the edited layout is sent, yet the service must give back all 299 in order. It has to
  // tell the removed l0 from those that were merely left out.
  expect(sent.layouts).toEqual([edited])
  expect(must(await service.save(sent)).layouts).toEqual(others.with(5, edited))
})

test('a profile starts as someone without a PIN, or with one', async () => {
  const service = await startWith({})
  const heard: string[] = []
  service.onChanged(({ id }) => heard.push(id))
  const locked = { ...admin, pinHash: await hashPin('2468') }
  // The three profiles differ in who could start them: Max without a PIN in the first, only Ada
  // with hers in the second, and in the third nobody who could manage users.
  await repository().save(profileWith({ id: 'open', users: [locked, musician] }))
  await repository().save(profileWith({ id: 'shut', users: [locked] }))
  await repository().save(profileWith({ id: 'trap', users: [musician] }))
  // Looked at before any PIN: whoever started this profile could not leave it again.
  expect(refusal(await service.activate('trap'))).toMatch(/^VALIDATION That profile has no administrator/)
  expect(refusal(await service.activate('shut'))).toMatch(/^PERMISSION_DENIED Every user/)
  // An id that leads out of the folder gets the same answer as an unknown one.
  expect(refusal(await service.activate('../p1'))).toBe('NOT_FOUND Profile not found')
  expect(must(await service.activate('open')).activeUserId).toBe('mus')
  // Refused attempts announce nothing.
  expect(heard).toEqual(['open'])
  expect(await repository().getActiveId()).toBe('open')
  // Max is active now and may not manage profiles, so the right is missing before it matters which
  // profile is meant.
  expect(refusal(await service.delete('p1'))).toMatch(/^PERMISSION_DENIED/)

  const other = await start()
  // Activating needs the right to manage profiles, which Ada has and Max lacks.
  must(await other.switchUser('admin', '2468'))
  // The first failure counted for this profile. The three wrong ones below bring it to four, the
  // last that costs no wait.
  expect(refusal(await other.activate('shut', '1357'))).toBe('PERMISSION_DENIED Incorrect PIN')
  // Nobody gets more guesses at a PIN by asking for the one that he knows.
  for (const pin of ['1', '2', '3', '2468']) await other.findStartUser('shut', pin)
  expect(must(await other.findStartUser('shut', '2468'))).toBe('admin')
  expect(other.getActive().id).toBe('open')
  // The fifth failure. It is still answered as a wrong PIN, but it starts a lock of 30 seconds, so
  // the right PIN is refused next.
  expect(refusal(await other.findStartUser('shut', '4'))).toBe('PERMISSION_DENIED Incorrect PIN')
  expect(refusal(await other.activate('shut', '2468'))).toMatch(/^PERMISSION_DENIED Too many wrong PINs/)

  // A new service has counted no failures yet, and it opens the last profile with Ada still
  // active, so she has the right to go on.
  const third = await start()
  expect(must(await third.activate('shut', '2468'))).toMatchObject({ id: 'shut', activeUserId: 'admin' })
})

test('an import never replaces a stored profile', async () => {
  // The longest name allowed, so that the suffix of the import has to take its room from the name.
  const service = await startWith({ name: 'N'.repeat(64) })
  must(await service.exportToFile('p1'))
  expect(saved?.name).toBe(`${'N'.repeat(64)}.corvaneprofile.json`)
  chosenFile = saved?.contents
  // The id p1 is taken, so the import gets a new one. 53 characters and the 11 of the suffix make
  // 64 again.
  expect(must(await service.importFromFile())).toMatchObject({ name: `${'N'.repeat(53)} (imported)` })

  // Written by a newer release, so it can't be read and is in no list.
  const newer = join(folder, 'profiles', 'newer.json')
  await writeFile(newer, JSON.stringify({ ...profileWith({ id: 'newer' }), schemaVersion: 2 }))
  chosenFile = JSON.stringify(profileWith({ id: 'newer' }))
  // A file that exists but can't be read doesn't count as free, so the import moves to another id
  // and the file stays as it was.
  expect(must(await service.importFromFile())?.id).not.toBe('newer')
  expect(JSON.parse(await readFile(newer, 'utf8')).schemaVersion).toBe(2)

  chosenFile = JSON.stringify(profileWith({ id: '../../escape' }))
  // This one rejects instead of answering with a refusal, unlike the unusable files below.
  await expect(service.importFromFile()).rejects.toThrow('Invalid profile id')
  chosenFile = 'not json'
  expect(refusal(await service.importFromFile())).toBe('VALIDATION The file is not valid JSON')
  chosenFile = '{}'
  expect(refusal(await service.importFromFile())).toBe('VALIDATION The file is not a Corvane profile')
  // A million wrong entries must end in the same short answer, not in a complaint about each.
  for (const wrong of [{ users: Array(1e6).fill('x') }, { connections: Array(1e6).fill({}) }]) {
    chosenFile = JSON.stringify({ ...profileWith({}), ...wrong })
    expect(refusal(await service.importFromFile())).toBe('VALIDATION The file is not a Corvane profile')
  }
  const guest = { ...musician, policy: { ...musician.policy, role: 'guest' } }
  // The wrapped form that names its format; the bare profiles above are taken too. Here the answer
  // says where the unknown role stands.
  chosenFile = JSON.stringify({ format: 'corvane-profile', profile: { ...profileWith({}), users: [guest] } })
  expect(refusal(await service.importFromFile())).toMatch(
    /^VALIDATION The profile can’t be read: users\.0\.policy\.role: /,
  )
  // Refused before anything is written, since nobody could manage users once the profile was
  // active.
  for (const users of [[musician], [{ ...admin, pinHash: '' }, musician]]) {
    chosenFile = JSON.stringify(profileWith({ id: 'trap', users }))
    expect(refusal(await service.importFromFile())).toMatch(/^VALIDATION That profile has no administrator/)
  }
  chosenFile = undefined
  expect(must(await service.importFromFile())).toBeNull()
  // The original, the unreadable file and one import for each of them. None of the refused files
  // has left anything behind.
  expect(await readdir(join(folder, 'profiles'))).toHaveLength(4)
})

test('an import says what it had to leave out of a newer release’s profile', async () => {
  const service = await start()
  const place = { id: 'w', rect: { x: 0, y: 0, w: 1, h: 1 } }
  // The first widget is known. The other two are left out, one for its type and one for its
  // action, and count together as layout controls.
  const widgets = [
    { ...place, type: 'spacer' },
    { ...place, type: 'hologram' },
    { ...place, type: 'button', label: 'Fog', action: { kind: 'fog' } },
  ]
  const page = { id: 'p', name: 'One', widgets }
  const layouts = [{ schemaVersion: 1, id: 'l', name: 'Mine', pages: [page], createdAt: 1, updatedAt: 1 }]
  // Nine buttons, of which one is reported as left out, so eight fit.
  const mixerButtons = Array(9).fill({ action: { kind: 'tap', slot: 1 } })
  chosenFile = JSON.stringify({ ...profileWith({ mixerButtons }), layouts })
  // No stored profile has this id or name, so both stay as they are in the file.
  expect(must(await service.importFromFile())).toEqual({
    id: 'p1',
    name: 'Show',
    leftOut: ['2 layout controls', '1 mixer button'],
  })
})

test('a profile with a date in its name is exported to a file that every computer takes', async () => {
  // A slash would divide the name into folders, and Windows takes no colon in a file name.
  const service = await startWith({ name: 'Arena: 12/05' })
  must(await service.exportToFile('p1'))
  expect(saved?.name).toBe('Arena- 12-05.corvaneprofile.json')
})

test('a copied profile keeps its users under an id of its own', async () => {
  const service = await startWith({ users: [admin, musician] })
  const copy = must(await service.create(' Second ', 'p1'))
  // Users come from the source, but createdAt is the clock's 1000 and not the source's 1.
  expect(copy).toMatchObject({ name: 'Second', createdAt: 1000, users: [admin, musician] })
  expect(service.getActive().id).toBe('p1')
  expect(refusal(await service.create('Third', 'gone'))).toBe('NOT_FOUND Source profile not found')
  expect(refusal(await service.delete('p1'))).toBe('CONFLICT Cannot delete the active profile')
  must(await service.delete(copy.id))
  expect(must(await service.list())).toHaveLength(1)
})

test('layouts with a button for a scene are found in every profile, by whichever kind of button', async () => {
  const layout = (name: string, widget: object) => {
    const widgets = [{ id: 'w', rect: { x: 0, y: 0, w: 1, h: 1 }, ...widget }]
    return { schemaVersion: 1, id: name, name, pages: [{ id: 'p', name: 'One', widgets }], createdAt: 1, updatedAt: 1 }
  }
  // The same scene by two kinds of widget: one of its own type, the other a general button whose
  // action recalls it.
  const sunday = layout('Sunday', { type: 'sceneButton', sceneId: 'service' })
  const choir = layout('Choir', { type: 'button', label: 'Start', action: { kind: 'recallScene', sceneId: 'service' } })
  const youth = layout('Youth', { type: 'sceneButton', sceneId: 'band' })
  const service = await startWith({ layouts: [sunday, youth] as unknown as LayoutDocument[] })
  await repository().save(profileWith({ id: 'p2', name: 'Wedding', layouts: [choir] as unknown as LayoutDocument[] }))
  await repository().save(profileWith({ id: 'p3', name: 'Tour' }))
  // The active profile is listed without its name. Tour has no such layout, so it doesn't appear
  // at all.
  const here = { layouts: ['Sunday'] }
  expect(must(await service.getLayoutsWith('service'))).toEqual([here, { profile: 'Wedding', layouts: ['Choir'] }])
})

test('wrong PINs lock for growing periods, tablets apart from the computer', async () => {
  // Locks are measured with performance.now(), so only that clock is faked. It stands still until
  // the test moves it, which makes the waits exact.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const service = await startWith({ users: [admin, musician] })
  must(await service.setUserPin('mus', '2468'))
  // Tablets count under a key of their own and wait at most 60 seconds; the computer counts under
  // the bare user id, without that limit.
  const tablet = (pin: string) => service.checkUser('mus', pin, 'tablets:mus', 60_000)

  // Sent at once, the right one last.
  const burst = await Promise.all(['1', '2', '3', '4', '5', '6', '7', '2468'].map(tablet))
  // Four failures are free and the fifth starts the 30 seconds. The remaining three, the right PIN
  // among them, are refused unchecked and don't add to the count.
  expect(burst.map(refusal)).toEqual([
    ...Array(5).fill('PERMISSION_DENIED Incorrect PIN'),
    ...Array(3).fill('PERMISSION_DENIED Too many wrong PINs; try again in 30 s'),
  ])
  const waits: string[] = []
  // Each round waits out the lock, fails once more and then reads the new wait. Failures 6, 7 and
  // 8 would give 60, 120 and 240 seconds, and the limit cuts the last two to 60.
  for (let wrong = 6; wrong <= 8; wrong++) {
    vi.advanceTimersByTime(61_000)
    await tablet('')
    waits.push(refusal(await tablet('2468')) ?? 'accepted')
  }
  expect(waits.map((wait) => wait.replace(/.*again in /, ''))).toEqual(['60 s', '60 s', '60 s'])

  // Works while the tablets are still locked, because their failures count under another key.
  must(await service.switchUser('mus', '2468'))
  vi.advanceTimersByTime(61_000)
  now -= 1e12 // the computer corrects its clock
  // Success clears the count. Otherwise the wrong PIN in the next line would be the ninth failure
  // and lock the right one out again.
  must(await tablet('2468'))
  expect(refusal(await tablet('1'))).toBe('PERMISSION_DENIED Incorrect PIN')
  must(await tablet('2468'))
  expect(refusal(await service.checkUser('nobody', '1'))).toBe('NOT_FOUND User not found')
  // Max has been active since the switch above, and even clearing his own PIN takes the right to
  // manage users.
  expect(refusal(await service.setUserPin('mus', null))).toBe('PERMISSION_DENIED Only administrators can change PINs')
})

test.each(['set', '', 'scrypt$00', 'scrypt$$', 'scrypt$0$0', 'scrypt$zz$zz'])(
  'no PIN fits the damaged hash "%s"',
  async (stored) => {
    // It must answer false and not throw, because a PIN is tried on one user after another and an
    // error at one hash would end the search. The marker that windows get is among these values.
    expect(await verifyPin('1234', stored)).toBe(false)
  },
)
