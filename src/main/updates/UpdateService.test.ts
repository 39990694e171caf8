/*
 * Drives UpdateService with a pretend site, installer and browser, under a fake clock that lets an
 * hour of polling pass at once. Tests build a service with computer(), change what the site
 * answers between calls, and then look at the status. Order matters: a download starts only from
 * the status that a successful check left behind, and a pending install exists only after a
 * download was prepared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { UPDATE_HOST, UPDATE_SITE } from '../../shared/buildConstants'
import { nullLogger } from '../logging/Logger'
import type { Prepared } from './prepareUpdate'
import { type UpdateDeps, UpdateService } from './UpdateService'
import { isSiteUrl } from './updateSite'

// The relaunch window is measured with performance.now(), so the fake clock has to move that as
// well as the timers.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const PAGE = `${UPDATE_SITE}/software/`
const file = (filename: string) => ({ filename, url: `${UPDATE_SITE}/files/${filename}` })
const ALL = { windows: file('x64.exe'), 'macos-arm': file('arm.dmg'), 'macos-intel': file('intel.dmg') }

const STAGED: Prepared = { ok: true, appPath: '/A/Corvane.app', staged: '/A/.Corvane.update.app', version: '0.5.0' }

/** An Apple Silicon Mac with version 0.4.0, and a site that offers 0.5.0. */
function computer(changes: Partial<UpdateDeps> = {}) {
  const site = { answer: async (): Promise<unknown> => ({ success: true, data: { version: '0.5.0', platforms: ALL } }) }
  // The download puts the name it was given into its path, which lets a test see what name the
  // service chose.
  const installer = {
    download: vi.fn(async (_url: string, name: string, _onProgress: (share: number) => void) => `/Downloads/${name}`),
    prepare: vi.fn(async (_file: string): Promise<Prepared> => STAGED),
  }
  const openExternal = vi.fn(async () => {})
  const updates = new UpdateService({
    version: '0.4.0',
    platform: 'darwin',
    arch: 'arm64',
    // Looks up site.answer at each call, so a test can replace the answer after the service was
    // built.
    fetchJson: () => site.answer(),
    openExternal,
    installer,
    log: nullLogger,
    ...changes,
  })
  // Replaces the whole answer: platforms are gone unless data brings them, while the version stays
  // 0.5.0 unless data overrides it.
  const offer = (data: object) => {
    site.answer = async () => ({ success: true, data: { version: '0.5.0', ...data } })
  }
  return { updates, site, installer, openExternal, offer }
}

// Windows has one installer for both processors. An Intel Mac is never given the Apple Silicon
// file, nor the single old download address, whereas an empty entry for Apple Silicon falls back
// to the general macOS one.
test.each<[string, string, string | undefined, object]>([
  ['darwin', 'arm64', 'arm.dmg', { platforms: ALL }],
  ['darwin', 'x64', 'intel.dmg', { platforms: ALL }],
  ['win32', 'arm64', 'x64.exe', { platforms: ALL }],
  ['linux', 'x64', undefined, { platforms: ALL }],
  ['darwin', 'x64', undefined, { platforms: { 'macos-arm': file('arm.dmg') } }],
  ['darwin', 'arm64', 'any.dmg', { platforms: { 'macos-arm': null, macos: { ...file('any.dmg'), version: '' } } }],
  ['darwin', 'arm64', 'old.dmg', { platforms: [], download: file('old.dmg').url }],
  ['darwin', 'x64', undefined, { platforms: [], download: file('old.dmg').url }],
])('the installer for %s with %s: %s', async (platform, arch, installer, data) => {
  const { updates, offer } = computer({ platform, arch })
  offer(data)
  const status = await updates.check()
  // Holds for the rows without an installer too: a newer version is still announced, and the page
  // is what remains to be opened.
  expect(status).toMatchObject({ state: 'available', latest: '0.5.0', page: PAGE })
  expect(status.url).toBe(installer && `${UPDATE_SITE}/files/${installer}`)
})

// Scheme, host and port must all match. Text before an @ is only a user name, so that address
// leads to the host behind it.
test.each([
  [`${UPDATE_SITE}/files/x.dmg`, true],
  [`http://${UPDATE_HOST}/files/x.dmg`, false],
  [`https://${UPDATE_HOST}.evil.example/`, false],
  [`https://${UPDATE_HOST}@evil.example/`, false],
  [`https://${UPDATE_HOST}:8443/`, false],
  ['not an address', false],
])('%s is on the update site: %s', async (url, isOnSite) => {
  expect(isSiteUrl(url)).toBe(isOnSite)
  const { updates, offer, openExternal } = computer()
  // The same address serves as page and as installer, so both are filtered; when it is refused,
  // openDownload falls back to the built-in page.
  offer({ page: url, platforms: { macos: { url } } })
  const status = await updates.check()
  expect(status.url).toBe(isOnSite ? url : undefined)
  expect(await updates.openDownload()).toBe(true)
  expect(openExternal).toHaveBeenCalledWith(isOnSite ? url : PAGE)
})

test('only a check that the engineer asked for tells of its failure', async () => {
  const { updates, site } = computer()
  const found = await updates.check('launch')
  site.answer = async () => ({ success: false })
  // Compares identity: a failed poll hands back the very same status object, with the update found
  // at launch still in it.
  expect(await updates.check('poll')).toBe(found)
  expect(await updates.check()).toMatchObject({
    state: 'error',
    trigger: 'manual',
    error: `Could not reach ${UPDATE_HOST} (The website did not list Corvane)`,
  })
})

test('checks run after the start and from time to time, until they are stopped', async () => {
  const { updates } = computer()
  const check = vi.spyOn(updates, 'check')
  const onLaunchResult = vi.fn()
  const stop = updates.start(onLaunchResult)
  await vi.advanceTimersByTimeAsync(60 * 60_000)
  // The launch check runs after 20 seconds, the polls at 30 and 60 minutes.
  expect(check.mock.calls).toEqual([['launch'], ['poll'], ['poll']])
  expect(onLaunchResult).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ latest: '0.5.0' }))
  stop()
  await vi.advanceTimersByTimeAsync(60 * 60_000)
  expect(check).toHaveBeenCalledTimes(3)
})

test.each([
  ['answer', () => ({ success: true, data: { version: '0.6.0' } })],
  ['failure', () => Promise.reject(new Error('offline'))],
])('the late %s of a check does not disturb a download', async (_, answer) => {
  const { updates, site, installer } = computer()
  await updates.check()
  let answerNow = () => {}
  site.answer = async () => {
    await new Promise<void>((resolve) => {
      answerNow = resolve
    })
    return answer()
  }
  // Passes the first look at the state, which is still 'available', and then hangs at the site. By
  // the time the answer comes the download has begun, so only the second look can hold it back.
  const check = updates.check('poll')
  installer.download.mockImplementation(async (_url, name, onProgress) => {
    onProgress(0.5)
    answerNow()
    expect(await check).toMatchObject({ state: 'downloading', progress: 0.5 })
    // Progress is announced per whole percent: 0.501 rounds down to 50, like 0.5, and so is
    // missing from the states below.
    onProgress(0.501) // the same percentage
    onProgress(1)
    return name
  })
  const states: unknown[] = []
  updates.onStatus(({ state, progress }) => states.push([state, progress]))
  // Both calls share one promise; a second run would add its own states to the list.
  await Promise.all([updates.downloadAndPrepare(), updates.downloadAndPrepare()])
  expect(states).toEqual([
    ['downloading', 0],
    ['downloading', 0.5],
    ['downloading', 1],
    ['ready', undefined],
  ])
  // Once an update is ready, check returns before asking the site, so the 0.6.0 of the first row
  // can't replace it.
  expect(await updates.check()).toMatchObject({ state: 'ready', latest: '0.5.0' })
})

test('what went wrong with an update is told, and the next attempt starts afresh', async () => {
  const { updates, installer, offer } = computer()
  // Only the part after the last slash counts. Here that is '..', which would name a folder, so
  // the fixed name QOVA-update.dmg takes its place.
  offer({ platforms: { macos: { ...file('x.dmg'), filename: 'files/..' } } })
  await updates.check()
  installer.prepare.mockResolvedValueOnce({ ok: false, reason: 'The download is a different app' })
  expect(await updates.downloadAndPrepare()).toMatchObject({
    state: 'available',
    installError: 'The download is a different app',
    downloadedPath: '/Downloads/QOVA-update.dmg',
  })
  // Possible without another check, because a failed attempt puts the state back to 'available'.
  installer.download.mockRejectedValueOnce(new Error('HTTP 500'))
  const failed = await updates.downloadAndPrepare()
  expect(failed).toMatchObject({ state: 'available', installError: 'The download failed (HTTP 500)' })
  // A key that holds undefined would still count as a property, so clearing a field has to remove
  // its key.
  expect(failed).not.toHaveProperty('downloadedPath')
  expect(failed).not.toHaveProperty('progress')
  expect(await updates.downloadAndPrepare()).not.toHaveProperty('installError')
})

// The window is ten minutes. Past it the update is still handed over for installing; only the
// reopening is dropped.
test.each([
  [9, true],
  [11, false],
])('a quit %i minutes after a restart was asked for opens the application again: %s', async (minutes, relaunch) => {
  const { updates } = computer()
  await updates.check()
  await updates.downloadAndPrepare()
  updates.requestRelaunch()
  await vi.advanceTimersByTimeAsync(minutes * 60_000)
  expect(updates.takePendingInstall()).toEqual({ prepared: STAGED, relaunch })
  // Taking the update clears it, so a second call can't install it again.
  expect(updates.takePendingInstall()).toBeUndefined()
})
