/*
 * Takes the update code through staging, refusal, installation and the whole way from feed to new
 * version, with real files in a temporary folder made anew for each test. The staging tests put
 * JSON text where a disk image would be and pass in simulated system tools, while the installing
 * tests start the real shell script and put small stubs first on its PATH. That script runs
 * detached, so a test learns what it did from the log, the calls that the stubs noted and the
 * folders. Those tests wait for the script to delete itself before they look at the result.
 */
import { spawn } from 'node:child_process'
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test as eachTest, expect, vi } from 'vitest'
import { UPDATE_SITE } from '../../shared/buildConstants'
import { nullLogger } from '../logging/Logger'
import { clearStaleStaged, macAppBundle, selfUpdateBlocker, stagedPath } from './appBundle'
import { launchHelper } from './launchHelper'
import { prepareUpdate } from './prepareUpdate'
import { defaultRun } from './runTool'
import { CORVANE, diskImage, type FakeApp, macTools, readApp, writeApp } from './testing/macTools'
import { UpdateService } from './UpdateService'
import { createUpdateDialogs } from './updateDialogs'
import { type Fetch, netDownload, netFetchJson } from './updateNet'

/** A PC has no shell that could run these programs. */
const test = eachTest.skipIf(process.platform === 'win32')

/**
 * Shares name, id and team with the installed copy and differs in the version alone, so it passes
 * every check. The refusal cases below spoil it in one respect each.
 */
const NEWER: FakeApp = { ...CORVANE, version: '0.16.0' }

/** A computer in a folder, with blanks in its paths as on many a Mac. */
let mac: string
let applications: string
let appPath: string
let logDir: string

// The temporary folder is made before TMPDIR is stubbed, so it lies in the system's own.
// Afterwards tmpdir() answers the inner tmp folder, where prepareUpdate makes its mount point, and
// a test can see whether one was left behind.
beforeEach(async () => {
  mac = await mkdtemp(join(tmpdir(), 'corvane mac '))
  applications = join(mac, 'Applications')
  logDir = join(mac, 'logs')
  // launchHelper writes its script here without creating the folder, so it has to exist.
  await mkdir(logDir)
  await mkdir(join(mac, 'tmp'))
  appPath = await writeApp(applications, CORVANE)
  vi.stubEnv('TMPDIR', join(mac, 'tmp'))
})
afterEach(async () => {
  // Puts back PATH as well as TMPDIR, so no stubbed program reaches the next test.
  vi.unstubAllEnvs()
  await rm(mac, { recursive: true })
})

/**
 * The file holds a JSON list of applications, which the simulated mounting tool writes out as
 * bundles. All of prepareUpdate's own code runs; only its tools are replaced.
 */
const prepare = async (image: string, tools = macTools()) => {
  const file = join(mac, 'Corvane.dmg')
  await writeFile(file, image)
  return prepareUpdate(file, { appPath, currentVersion: CORVANE.version }, tools.run)
}

// In the second row the simulated diskutil fails but still names /dev/disk4. mountImage has to
// eject that device before it tries hdiutil, which is why four steps are expected instead of two.
test.each<[string, ReturnType<typeof macTools>, string[]]>([
  ['diskutil', macTools(), ['diskutil attach', 'diskutil eject image']],
  [
    'hdiutil',
    macTools('hdiutil'),
    ['diskutil attach', 'diskutil eject /dev/disk4', 'hdiutil attach', 'hdiutil eject image'],
  ],
])('an update mounted with %s is staged beside the application, and its image ejected', async (_, tools, mounts) => {
  const staged = join(applications, '.Corvane.update.app')
  expect(await prepare(diskImage(NEWER), tools)).toEqual({ ok: true, appPath, staged, version: '0.16.0' })
  expect(await readApp(staged)).toEqual(NEWER)
  // Staging must leave the installed application as it was.
  expect(await readApp(appPath)).toEqual(CORVANE)
  expect(tools.mounts).toEqual(mounts)
  // The mount point is removed with rmdir, which refuses a folder with contents. An empty tmp
  // therefore shows that the image was ejected first.
  expect(await readdir(join(mac, 'tmp'))).toEqual([])

  await clearStaleStaged(appPath)
  expect(await readdir(applications)).toEqual(['Corvane.app'])
})

test.each<[string, FakeApp[]]>([
  ['The disk image does not contain exactly one app', []],
  ['The disk image does not contain exactly one app', [NEWER, { ...NEWER, name: 'Other.app' }]],
  ['The update failed its code-signature check', [{ ...NEWER, intact: false }]],
  ['The update is not signed by the same developer as this copy of Corvane', [{ ...NEWER, team: 'OTHER67890' }]],
  ['macOS Gatekeeper did not accept the update (not notarised?)', [{ ...NEWER, accepted: false }]],
  ['The download is a different app', [{ ...NEWER, id: 'com.example.other' }]],
  ['The download is version 0.15.0, not newer than 0.15.0', [CORVANE]],
])('refused and ejected: %s', async (reason, apps) => {
  expect(await prepare(diskImage(...apps))).toEqual({ ok: false, reason })
  // A refused update leaves no hidden staged copy behind.
  expect(await readdir(applications)).toEqual(['Corvane.app'])
  expect(await readdir(join(mac, 'tmp'))).toEqual([])
})

test('an image that no tool can open, and a copy that is not signed, are refused', async () => {
  expect(await prepare(diskImage(NEWER), macTools('none'))).toMatchObject({
    reason: 'Could not open the downloaded disk image',
  })
  // Overwrites the installed copy's details. With an empty team the simulated codesign reports
  // "not set", which teamOf does not take for a team, so the refusal comes before a mount point is
  // made.
  await writeApp(applications, { ...CORVANE, team: '' })
  expect(await prepare(diskImage(NEWER))).toMatchObject({
    reason: 'This copy of Corvane is not signed, so it cannot check the update',
  })
  expect(await readdir(join(mac, 'tmp'))).toEqual([])
})

test('only an application in a folder of its own user can replace itself', async () => {
  // A helper inside the application has to lead to the outer bundle, so the match ends at the
  // first ".app" that closes a path component.
  const bundle = macAppBundle(`${appPath}/Contents/Frameworks/Helper.app/Contents/MacOS/Helper`)
  expect(bundle).toBe(appPath)
  expect(await selfUpdateBlocker(bundle)).toBeUndefined()
  // Here ".app" is followed by "le", so it is no bundle and the path comes out empty.
  expect(await selfUpdateBlocker(macAppBundle('/usr/bin/electron.apple'))).toMatch('not running from an app bundle')
  expect(await selfUpdateBlocker('/private/AppTranslocation/1/Corvane.app')).toMatch('quarantined')
  expect(await selfUpdateBlocker('/Volumes/Corvane/Corvane.app')).toMatch('disk image')
  // A missing folder counts as one that cannot be written to. In the next case the folder is there
  // and only the bundle is missing, which reaches the second check.
  expect(await selfUpdateBlocker(join(mac, 'gone/Corvane.app'))).toBe(`This Mac account can't write to ${mac}/gone`)
  expect(await selfUpdateBlocker(join(applications, 'Gone.app'))).toBe(
    `This Mac account can't replace ${applications}/Gone.app`,
  )
})

test('a program that fails, or is missing, has a code', async () => {
  expect(await defaultRun('/bin/sh', ['-c', 'echo out; echo err >&2; exit 3'])).toEqual({
    code: 3,
    stdout: 'out\n',
    stderr: 'err\n',
  })
  // For a missing program the error carries a text instead of an exit code, and defaultRun turns
  // that into 1.
  expect(await defaultRun('/no/such/tool', [])).toMatchObject({ code: 1 })
})

/** Puts programs in front of the system's own; each notes how it was called. */
async function stubTools(tools: Record<string, string>) {
  const bin = join(mac, 'bin')
  await mkdir(bin)
  for (const [name, script] of Object.entries(tools)) {
    // The call is noted before the given script runs, so failing stubs are recorded too. An empty
    // script succeeds.
    await writeFile(join(bin, name), `#!/bin/bash\necho "${name} $*" >>"${join(mac, 'calls')}"\n${script}\n`)
    await chmod(join(bin, name), 0o755)
  }
  // launchHelper hands on process.env, so the detached script finds these programs first.
  vi.stubEnv('PATH', `${bin}:${process.env.PATH}`)
}

/**
 * The file exists only once a stub has been called; until then there are no calls.
 */
const calls = () => readFile(join(mac, 'calls'), 'utf8').catch(() => '')
const log = () => readFile(join(logDir, 'qova-update.log'), 'utf8')
/** The script deletes itself when it has done its work. */
const scriptEnds = () => vi.waitFor(async () => expect(await readdir(logDir)).toEqual(['qova-update.log']), 15_000)

test('an update is installed once the application has closed, and the application opened again', async () => {
  await stubTools({ open: '', xattr: '' })
  const staged = await writeApp(applications, { ...NEWER, name: '.Corvane.update.app' })
  // Takes the place of the running application, as a process that the test can end when it likes.
  const running = spawn('sleep', ['60'])
  const update = { ok: true, appPath, staged, version: '0.16.0' } as const
  expect(launchHelper(update, { relaunch: true, logDir, pid: running.pid ?? 0 })).toBe(true)

  // Ending the process before the script is seen waiting would not show that it waits at all.
  await vi.waitFor(async () => expect(await log()).toMatch(`waiting for the app (pid ${running.pid}) to close`))
  expect(await readApp(appPath)).toEqual(CORVANE)
  running.kill()
  await scriptEnds()
  expect(await readApp(appPath)).toMatchObject({ version: '0.16.0' })
  expect(await readdir(applications)).toEqual(['Corvane.app'])
  // The order counts: the quarantine mark is taken off before the application is opened.
  expect(await calls()).toBe(`xattr -dr com.apple.quarantine ${appPath}\nopen ${appPath}\n`)
  expect(await log()).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d Corvane update installed$/m)
})

/**
 * Higher than the process ids that macOS and Linux give out, so the script finds nothing to wait
 * for.
 */
const GONE = 2 ** 30

test.each([
  ['staged update missing', true, false],
  ['staged update missing', false, false],
  ['swap failed; putting the previous version back', true, true],
])(
  'not installed (%s): the application stays as it was, and opens if wanted: %s',
  async (reason, relaunch, isStaged) => {
    // Moving the staged update fails, while other moves go to the real program, so the old version
    // can be put back. The full path keeps the stub from calling itself.
    await stubTools({ open: '', mv: 'case "$1" in *.update.app) exit 1 ;; *) exec /bin/mv "$@" ;; esac' })
    const staged = stagedPath(appPath)
    if (isStaged) await writeApp(applications, { ...NEWER, name: '.Corvane.update.app' })
    launchHelper({ ok: true, appPath, staged, version: '0.16.0' }, { relaunch, logDir, pid: GONE })
    await scriptEnds()
    expect(await log()).toMatch(reason)
    expect(await readApp(appPath)).toEqual(CORVANE)
    expect(/^open/m.test(await calls())).toBe(relaunch)
  },
)

test('from the feed to the new version: found, downloaded, checked, and installed with a restart', async () => {
  await stubTools({ open: '', xattr: '' })
  const feed = {
    version: '0.16.0',
    platforms: { 'macos-arm': { url: `${UPDATE_SITE}/files/Corvane.dmg`, filename: 'files/Corvane.dmg' } },
  }
  const site = createServer(({ url = '' }, response) => {
    response.end(url.startsWith('/files/') ? diskImage(NEWER) : JSON.stringify({ success: true, data: feed }))
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve))
  const { port } = site.address() as AddressInfo
  // The service works with the real site's addresses; only the request itself goes to the local
  // server.
  const fetchLocally: Fetch = (url, options) => fetch(url.replace(UPDATE_SITE, `http://127.0.0.1:${port}`), options)

  const updates = new UpdateService({
    version: CORVANE.version,
    platform: 'darwin',
    arch: 'arm64',
    fetchJson: (url, timeoutMs) => netFetchJson(fetchLocally, url, timeoutMs),
    openExternal: async () => {},
    installer: {
      download: async (url, name, onProgress) => {
        await netDownload(fetchLocally, url, join(mac, name), onProgress)
        return join(mac, name)
      },
      prepare: (file) => prepareUpdate(file, { appPath, currentVersion: CORVANE.version }, macTools().run),
    },
    log: nullLogger,
  })
  const states: string[] = []
  updates.onStatus(({ state, progress = '' }) => states.push(`${state} ${progress}`.trim()))
  const boxes: string[] = []
  const dialogs = createUpdateDialogs({
    updates,
    // push answers the new length, which is above 0, so the first button is pressed in every box.
    ask: async ({ message }) => boxes.push(message) > 0,
    revealFile: () => {},
    // Does what quitting the application would: takes the pending installation and starts the
    // script. The test itself keeps running, so the script gets a process id that is not in use.
    quit() {
      const pending = updates.takePendingInstall()
      if (pending) launchHelper(pending.prepared, { relaunch: pending.relaunch, logDir, pid: GONE })
    },
  })

  await dialogs.checkForUpdatesManually()
  site.close()
  expect(boxes).toEqual(['Corvane 0.16.0 is available', 'Corvane 0.16.0 is ready to install.'])
  expect(states).toEqual(['checking', 'available', 'downloading 0', 'downloading 1', 'ready'])
  await scriptEnds()
  expect(await readApp(appPath)).toEqual(NEWER)
  expect(await calls()).toMatch(`open ${appPath}`)
})
