/*
 * Runs the desktop shell for real and checks what a page, the main process and the dialogs see of
 * each other. One application and its window are shared by the tests from the first down to the
 * one about quitting, so these depend on their order: the first expects the untouched start-up
 * log, and the quitting test ends the application. The tests work on two sides, `page.evaluate`
 * for code in the page and `app.main` for code in the main process, and mostly compare the
 * fixture's log with what they caused. The last two tests launch applications of their own.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { launchApp, type RunningApp } from '../../tools/desktop-shell/driver.mjs'

// The bridge and the test hooks of tools/desktop-shell/fixture.
declare const fixture: {
  ask(value: unknown): Promise<[string, unknown]>
  fail(): Promise<void>
  missing(): Promise<void>
  steps(count: number): void
  meters(listener: (frame: Float32Array, notes: string[]) => void): void
  nested: { version: number }
  log: unknown[]
  open(hash: string): void
  holdExit: boolean
}

const appDir = fileURLToPath(new URL('../../tools/desktop-shell/fixture', import.meta.url))
let app: RunningApp
let page: Page

beforeAll(async () => {
  app = await launchApp({ appDir })
  page = await app.window('#/first')
})
afterAll(() => app.kill())

const log = () => app.main(() => fixture.log)
/**
 * Empties the array in place, so whoever holds it goes on writing to the same one; `void` keeps
 * the removed entries from being sent back.
 */
const clearLog = () => app.main(() => void fixture.log.splice(0))

test('a window is shown once its page has been painted', async () => {
  await vi.waitFor(async () => {
    expect(await log()).toEqual(['will-finish-launching', 'ready', 'ready-to-show', 'show'])
  })
  expect(await page.evaluate(() => [innerWidth, innerHeight])).toEqual([900, 600])
  expect(await app.main(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.getTitle())).toBe('Fixture #/first')
})

test('values cross the bridge as they are, and the page reaches nothing behind it', async () => {
  const seen = await page.evaluate(async () => {
    // NaN, -0, Infinity and an undefined property would be lost or changed by JSON, so they tell a
    // structured copy from a text one.
    const value = { numbers: [Number.NaN, -0, Number.POSITIVE_INFINITY], none: undefined, bytes: Float32Array.of(1.5) }
    const [url, answer] = (await fixture.ask(value)) as [string, typeof value]
    const refused = await Promise.allSettled([fixture.ask(() => 1), fixture.fail(), fixture.missing()])
    // Compared in the page, where the answer arrived: sent back as it is, it would be serialised a
    // second time, and the bridge could not be judged by the result.
    return {
      url,
      same:
        Object.is(answer.numbers[0], Number.NaN) && Object.is(answer.numbers[1], -0) && answer.numbers[2] === Infinity,
      keys: Object.keys(answer),
      bytes: answer.bytes instanceof Float32Array && answer.bytes[0],
      refused: refused.map((result) => result.status === 'rejected' && result.reason.message),
      frozen: Object.isFrozen(fixture) && Object.isFrozen(fixture.nested),
      behind: ['corvaneShell', 'corvaneShellDeliver', 'require', 'process'].filter((name) => name in window),
    }
  })
  expect(seen).toEqual({
    url: expect.stringMatching(/page\.html#\/first$/),
    same: true,
    keys: ['numbers', 'none', 'bytes'],
    bytes: 1.5,
    refused: [
      'An object could not be cloned.',
      "Error invoking remote method 'fail': Error: no console",
      "Error invoking remote method 'nobody': Error: No handler registered for 'nobody'",
    ],
    frozen: true,
    behind: [],
  })
})

test('requests and one-way messages of a page arrive in the order sent', async () => {
  await clearLog()
  await page.evaluate(() => fixture.steps(500))
  await vi.waitFor(async () => expect(await log()).toHaveLength(500))
  expect(await log()).toEqual(Array.from({ length: 500 }, (_, step) => step))
})

test('an error in one of the application’s listeners is shown, and costs no other message', async () => {
  await app.main(({ ipcMain }) => {
    // Throws for the first step alone. Step 0 is expected in the log all the same, so the
    // fixture's own recording must survive the error of another listener.
    ipcMain.once('step', () => {
      throw new Error('no such fader')
    })
  })
  await clearLog()
  await page.evaluate(() => fixture.steps(4))
  await vi.waitFor(async () => expect(await log()).toEqual([0, 1, 2, 3]))
  expect(await app.boxes()).toMatchObject([{ kind: 'error', options: { message: /no such fader/ } }])
})

test('a port brings typed arrays, in order with messages, and closes with its page', async () => {
  const frames = await page.evaluate(
    () =>
      new Promise((resolve) => {
        const frames: unknown[] = []
        fixture.meters((frame, notes) => {
          // The spread turns the samples into plain numbers, and the leading boolean keeps what
          // the copy to the test would not prove: that the page itself got a Float32Array.
          frames.push([frame instanceof Float32Array, ...frame])
          if (frames.length === 2) resolve([...frames, notes])
        })
      }),
  )
  expect(frames).toEqual([
    [true, -60, Number.NEGATIVE_INFINITY],
    [true, 0.5],
    ['before the port', 'port'],
  ])
  await clearLog()
  await app.main(async ({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows()
    // Leaving the page is what closes the port; the fixture page is loaded again because the next
    // tests use its link and button.
    await window?.loadURL('about:blank')
    await window?.loadFile('page.html', { hash: '/first' })
  })
  expect(await log()).toEqual(['port closed'])
})

test('a page stays where it is, opens no windows and gets the headers and permissions of the application', async () => {
  await clearLog()
  await page.evaluate(() => void window.open('https://example.com/opened'))
  // A busy browser drops the answer of a script that reloads its page, also when the reload is refused.
  await page.evaluate(() => location.reload()).catch(() => {})
  await page.click('a')
  await page.click('a', { modifiers: ['ControlOrMeta'] })
  await page.click('a', { button: 'middle' })
  // One `window.open`, one reload and three clicks make five entries. They are sorted before
  // comparing, so the test does not depend on their order.
  await vi.waitFor(async () => expect(await log()).toHaveLength(5))
  expect((await log()).toSorted()).toEqual([
    expect.stringMatching(/^refused file:.*page\.html$/),
    ...Array(3).fill('unopened https://example.com/'),
    'unopened https://example.com/opened',
  ])
  expect(app.windows()).toHaveLength(1)
  const refused = await page.evaluate(async () => {
    const { state } = await navigator.permissions.query({ name: 'notifications' })
    return [state, await fetch('data:,x').catch((error) => error.name)]
  })
  expect(refused).toEqual(['denied', 'TypeError'])
})

test('a page that somebody has used can refuse to close, and quitting goes on only when the user wants it', async () => {
  // Chromium heeds a `beforeunload` handler only on a page the user has interacted with, so
  // without this click the window would close unasked.
  await page.click('button')
  await page.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()))
  await clearLog()
  // Set before quitting, so the answer is there when the page refuses: 0 keeps the window open, 1
  // lets it close.
  await app.answer({ response: 0 })
  await app.main(({ app }) => app.quit())
  await vi.waitFor(async () => expect(await log()).toEqual(['before-quit', 'close', 'page refuses']))
  expect(app.windows()).toHaveLength(1)

  await clearLog()
  await app.answer({ response: 1 })
  // With the exit held, the expected line has `before-quit` and `will-quit` twice: a first round
  // that stops after `will-quit`, and a second one that reaches `quit`.
  await app.main(() => {
    fixture.holdExit = true
  })
  expect(await app.quit()).toBe(0)
  expect(app.output).toContain('log: before-quit close page refuses closed will-quit before-quit will-quit quit\n')
})

test('what pages store and the application encrypts is there after a restart, which a second copy has to wait for', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'desktop-shell-test-'))
  const first = await launchApp({ appDir, dataDir })
  const stored = await first.window()
  await stored.evaluate(() => localStorage.setItem('kept', 'yes'))
  const secret = await first.main(async ({ safeStorage }) =>
    (await safeStorage.encryptStringAsync('my key')).toString('base64'),
  )
  expect(Buffer.from(secret, 'base64').includes('my key')).toBe(false)

  await expect(launchApp({ appDir, dataDir })).rejects.toThrow('The application has ended')
  await vi.waitFor(async () => expect(await first.main(() => fixture.log)).toContain('second-instance'))
  // Must end before the next launch, which would otherwise be turned away like the one above.
  await first.quit()

  const second = await launchApp({ appDir, dataDir })
  expect(await (await second.window()).evaluate(() => localStorage.getItem('kept'))).toBe('yes')
  const decrypted = () =>
    second.main(
      async ({ safeStorage }, text) => (await safeStorage.decryptStringAsync(Buffer.from(text, 'base64'))).result,
      secret,
    )
  expect(await decrypted()).toBe('my key')
  // With another key in the secure storage the old bytes must no longer decrypt, which shows that
  // the result depends on that key.
  await second.main((_electron, controls) => controls.secureStorage('other key'))
  await expect(decrypted()).rejects.toThrow()
  await second.quit()
  rmSync(dataDir, { recursive: true })
})

test('a download is saved where the user says, and a child process gets and sends values', async () => {
  const other = await launchApp({ appDir })
  const file = join(tmpdir(), `desktop-shell-${process.pid}.txt`)
  await (await other.window()).evaluate(() => {
    const link = document.createElement('a')
    link.href = URL.createObjectURL(new Blob(['saved']))
    link.download = 'patch list.txt'
    link.click()
  })
  await vi.waitFor(async () => expect((await other.boxes())[0]?.options.defaultPath).toMatch(/patch list\.txt$/))
  await other.answer({ filePath: file })
  // Reading throws until the file exists, and `waitFor` takes that as a reason to try again.
  await vi.waitFor(() => expect(readFileSync(file, 'utf8')).toBe('saved'))
  rmSync(file)

  const heard = await other.main(
    ({ utilityProcess }, path) => {
      const child = utilityProcess.fork(path)
      child.postMessage({ levels: Float32Array.of(1, Number.NaN) })
      return new Promise<unknown[]>((resolve) => {
        const heard: unknown[] = []
        child.on('message', (message) => {
          heard.push(message)
          // The reply to the first message asks the child to end, so `heard` holds one echo and
          // then the exit code: two entries.
          child.postMessage('end')
        })
        child.on('exit', (code) => resolve([...heard, code]))
      })
    },
    join(appDir, 'echo.mjs'),
  )
  expect(heard).toEqual([{ levels: Float32Array.of(1, Number.NaN) }, 7])
  await other.quit()
})
