/*
 * Checks which boxes the update dialogs show and what they do after each answer. A fake update
 * service gives fixed results, and each action adds its name to one list, so the tests can compare
 * the order of actions too. The boxes are collected instead of shown, and a number decides how
 * many of them are accepted.
 */
import { expect, test, vi } from 'vitest'
import type { UpdateStatus } from '../../shared/ipc/records'
import { createUpdateDialogs, type UpdateBox } from './updateDialogs'

/**
 * Has a url, so together with canInstall it takes the path on which the application installs the
 * update itself.
 */
const AVAILABLE: UpdateStatus = { state: 'available', current: '0.4.0', latest: '0.5.0', url: 'https://x/y.dmg' }

/** An engineer who `presses` the first button of so many boxes, and cancels the others. */
function desk({ found = AVAILABLE, prepared = AVAILABLE, canInstall = true, presses = 9 }) {
  const calls: string[] = []
  const call = (name: string) => () => void calls.push(name)
  const updates = {
    getStatus: () => found,
    check: async () => found,
    canInstall: () => canInstall,
    downloadAndPrepare: vi.fn(async () => prepared),
    openDownload: async () => calls.push('openDownload') > 0,
    requestRelaunch: call('requestRelaunch'),
  }
  const boxes: UpdateBox[] = []
  // push answers how many boxes there are by now. With presses 0 the first box gives 1 <= 0 and is
  // cancelled; with 9 the first nine are accepted.
  const ask = async (box: UpdateBox) => boxes.push(box) <= presses
  const revealFile = (path: string) => void calls.push(`reveal ${path}`)
  const dialogs = createUpdateDialogs({ updates, ask, revealFile, quit: call('quit') })
  return { ...dialogs, updates, calls, boxes }
}

test.each([
  ['restarts', { prepared: { ...AVAILABLE, state: 'ready' } }, ['Update ready'], ['requestRelaunch', 'quit']],
  ['waits for the next quit', { prepared: { ...AVAILABLE, state: 'ready' }, presses: 0 }, ['Update ready'], []],
  [
    'shows an installer that could not install itself',
    { prepared: { ...AVAILABLE, installError: 'Not signed', downloadedPath: '/D/x.dmg' } },
    ['Update downloaded'],
    ['reveal /D/x.dmg'],
  ],
  [
    'offers the page when the download failed',
    { prepared: { ...AVAILABLE, installError: 'HTTP 500' } },
    ['Download failed'],
    ['openDownload'],
  ],
  ['opens the browser where the application cannot install', { canInstall: false }, [], ['openDownload']],
  [
    'opens the browser when there is no installer for this computer',
    { found: { state: 'available', current: '0.4.0', latest: '0.5.0' } },
    [],
    ['openDownload'],
  ],
] as const)('an update %s', async (_, situation, titles, calls) => {
  const at = desk(situation)
  // In these cases the flow answers true exactly when it led to an action, such as a restart, a
  // revealed file or an opened page.
  expect(await at.runUpdateFlow()).toBe(calls.length > 0)
  expect(at.boxes.map(({ title }) => title)).toEqual(titles)
  expect(at.calls).toEqual(calls)
})

test('one update at a time, and another after one that failed', async () => {
  const { runUpdateFlow, updates, boxes } = desk({ prepared: { ...AVAILABLE, state: 'ready' } })
  updates.downloadAndPrepare.mockRejectedValueOnce(new Error('gone'))
  // Not awaited on purpose: the flow marks itself busy before its first wait, so the second call
  // is turned away at once.
  const first = runUpdateFlow()
  expect(await runUpdateFlow()).toBe(false)
  await expect(first).rejects.toThrow('gone')
  expect(await runUpdateFlow()).toBe(true)
  // Neither the failed flow nor the one turned away showed a box; the only one comes from the
  // third.
  expect(boxes).toHaveLength(1)
})

// The last column is the launch dialog's text, where undefined means that no box appears.
test.each([
  [{ state: 'current', current: '0.4.0', latest: '0.4.0' }, 'Running 0.4.0. Latest available: 0.4.0.', undefined],
  [{ state: 'error', current: '0.4.0', error: 'offline' }, 'Running 0.4.0.\n\nReason: offline', undefined],
  [
    AVAILABLE,
    'You are running 0.4.0. Download and install it now? It downloads in the background; you choose when to restart.',
    'You are running 0.4.0. Download and install it now? It downloads in the background; you choose when to restart.',
  ],
] as const)(
  'a check answers the engineer who asked, the one at launch only with an update',
  async (found, asked, atLaunch) => {
    // Cancelling every box keeps an available update from going on to the download.
    const menu = desk({ found, presses: 0 })
    await menu.checkForUpdatesManually()
    expect(menu.boxes.map(({ detail }) => detail)).toEqual([asked])
    const launch = desk({ found, presses: 0 })
    await launch.showLaunchUpdateDialog(found)
    expect(launch.boxes[0]?.detail).toBe(atLaunch)
  },
)
