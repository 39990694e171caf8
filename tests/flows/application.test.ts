/*
 * Runs the whole application and checks what survives crashes, second starts, failed writes and
 * quits. A test works in the pages through Playwright and in the main process through app.main,
 * then compares windows, files or a simulated console. Each test has a temporary folder of its
 * own, and the copies it starts are noted in a shared list, so that they are ended before the
 * folder is deleted. Tests that start the application again give it the same data folder, which is
 * how one copy finds what the last one left.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { launchApp, type RunningApp } from '../../tools/desktop-shell/driver.mjs'
import { SMALL_CONSOLE, startOnFreePorts } from '../../tools/wing-emulator/startOnFreePorts'
import { press } from '../hands'

/**
 * For the compiler only: this object exists in the application's pages. Functions given to
 * page.evaluate run there and can't see a test's variables, so values have to be handed over as
 * arguments.
 */
declare const corvane: CorvaneApi

let folder: string
let running: RunningApp[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-flow-'))
  running = []
})
afterEach(async () => {
  // In order, where that is still to do: a browser that is merely cut off goes on writing for a while.
  for (const app of running) await app.quit().catch(() => app.kill())
  // Only after the quits above, since a running copy could still write here. The retries help
  // where a file is still held for a moment.
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

/**
 * Plain starts within one test share the "system" folder. The copy is noted before its window is
 * awaited, so that one whose window doesn't come is ended all the same.
 */
async function start(options: Parameters<typeof launchApp>[0] = {}) {
  const app = await launchApp({ dataDir: join(folder, 'system'), ...options })
  running.push(app)
  return { app, page: await app.window() }
}

/** A busy computer takes its time. */
const soon = (check: () => Promise<void>) => vi.waitFor(check, 15_000)

/** A copy that works on data of its own. */
const startOn = (data: string, options: Parameters<typeof launchApp>[0] = {}) =>
  start({ ...options, env: { CORVANE_USER_DATA: join(folder, data), ...options.env } })

/**
 * Gives false where the call is refused, so that a comparison with the expected fields fails.
 */
const infoOf = (page: Page) =>
  page.evaluate(async () => {
    const info = await corvane.app.getInfo()
    return info.ok && info.value
  })

test('the first page gets its answers, and stays among the application’s own pages', async () => {
  const { app, page } = await start()
  expect(await infoOf(page)).toMatchObject({ name: 'Corvane', setAsideFiles: [] })

  // The page tries to leave in several ways within one call. Had the first line taken it to
  // another address, the call would have broken off and given no result.
  const opened = await page.evaluate(async () => {
    location.href = 'https://example.com/'
    for (const address of ['https://tessmoor.example/software/', 'http://tessmoor.example/', 'https://example.com/'])
      window.open(address)
    const { state } = await navigator.permissions.query({ name: 'notifications' })
    // The page is a file itself, so that the browser takes every other file for one of its own.
    const addresses = ['https://example.com/', location.pathname]
    return [state, ...(await Promise.all(addresses.map((each) => fetch(each).catch((error) => error.name))))]
  })
  // A fetch that is refused rejects with a TypeError, and its name stands in for the answer. One
  // from the web and one from the disk are both refused.
  expect(opened).toEqual(['denied', 'TypeError', 'TypeError'])
  await soon(async () => {
    // Of the three addresses, just one is handed on to be opened outside: the same host without
    // https is dropped, and so is the other site.
    expect(await app.main((_, controls) => controls.opened)).toEqual(['https://tessmoor.example/software/'])
  })
  expect(page.context().pages()).toHaveLength(1) // also none that is empty

  // The button on a page that has failed.
  await Promise.all([page.waitForEvent('load'), page.evaluate(() => location.reload())])
  expect(await infoOf(page)).toMatchObject({ name: 'Corvane' })
})

test('a page that has crashed comes back by itself, and one that crashes again does not hold up the quit', async () => {
  const { app, page } = await start()
  // Otherwise the end of the first load could be taken for the return after the crash.
  await page.waitForLoadState('load')
  // An address other than the first one shows that the page comes back to where it was.
  await page.evaluate(() => {
    location.hash = '#/scenes'
  })
  const crash = async () => {
    const [shown] = app.windows()
    const session = await shown?.context().newCDPSession(shown)
    session?.send('Page.crash').catch(() => {}) // nobody is left to answer
  }
  // Asked for before the crash and awaited after it, so that a quick reload isn't missed.
  const isBack = app.main(
    ({ BrowserWindow }) =>
      new Promise<string>((resolve) => {
        const [window] = BrowserWindow.getAllWindows()
        window?.webContents.once('did-finish-load', () => resolve(window.webContents.getURL()))
      }),
  )
  await crash()
  expect(await isBack).toContain('#/scenes')
  await crash()
  expect(await app.quit()).toBe(0)
})

test('a second start brings the first to the front', async () => {
  const { app, page } = await start()
  // Takes the window's place in the list of all windows: 0 is the main window, 1 the panel. With
  // no window in front the search gives -1, and the check is tried again.
  const isInFront = (window: number) =>
    soon(async () => {
      const focused = await app.main(({ BrowserWindow }) =>
        BrowserWindow.getAllWindows().findIndex((each) => each.isFocused()),
      )
      expect(focused).toBe(window)
    })
  await isInFront(0)
  await page.evaluate(() => corvane.window.openPanel('eq', 'ch.1'))
  await isInFront(1)

  // This start fails inside launchApp, so it adds nothing to the list of running copies.
  await expect(start()).rejects.toThrow('Corvane is already open')
  await isInFront(0)
})

test('a panel hears which strip is selected, and shows another when it is asked for again', async () => {
  const { app, page } = await start()
  await page.evaluate(() => corvane.window.openPanel('eq', 'ch.2'))
  const panel = await app.window('#/panel/eq?strip=ch.2')
  // The list is put on the page's global object because a later evaluate call can reach only what
  // the page itself holds. Both windows must listen before a strip is selected.
  const listen = (window: Page) =>
    window.evaluate(() => {
      const heard: string[] = []
      corvane.window.onSelectedStrip((strip) => heard.push(`selected ${strip}`))
      corvane.window.onPanelStrip((strip) => heard.push(`show ${strip}`))
      Object.assign(globalThis, { heard })
    })
  const heardBy = (window: Page) => window.evaluate(() => Reflect.get(globalThis, 'heard'))
  await Promise.all([listen(page), listen(panel)])

  const refused = await page.evaluate(async () => {
    // Of these four, one message arrives: the repeated strip is told once, and the two malformed
    // ones are dropped.
    for (const strip of ['ch.7', 'ch.7', 'CH.8', 'ch.1234']) corvane.window.selectStrip(strip)
    await corvane.window.openPanel('eq', 'ch.3')
    return corvane.window.openPanel('eq', 'ch3')
  })
  expect(refused).toMatchObject({ ok: false, error: { code: 'VALIDATION' } })
  // The panel that was open for ch.2 is told to show ch.3. The window count below confirms that no
  // further panel opened.
  await soon(async () => expect(await heardBy(panel)).toEqual(['selected ch.7', 'show ch.3']))
  expect(await heardBy(page)).not.toContain('selected ch.7') // its own word
  expect(app.windows()).toHaveLength(2)

  await app.main(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.close())
  expect(await app.exited).toBe(0) // the panel goes with it
})

test('two copies run side by side, and each tells which of its documents it could not read', async () => {
  mkdirSync(join(folder, 'monitors'))
  // JSON that breaks off in the middle, as after an interrupted write. Only this copy may report
  // it.
  writeFileSync(join(folder, 'monitors/window-state.json'), '{ "schemaVersion": 1, "windows": ')
  const [foh, monitors] = await Promise.all([startOn('foh'), startOn('monitors')])
  expect(await infoOf(foh.page)).toMatchObject({ userDataPath: join(folder, 'foh'), setAsideFiles: [] })
  expect(await infoOf(monitors.page)).toMatchObject({ setAsideFiles: ['window-state.json'] })
  // The unreadable document is kept under another name, so its content isn't lost.
  expect(readdirSync(join(folder, 'monitors'))).toContainEqual(expect.stringMatching(/^window-state\.json\.corrupt-/))
})

test('where the last profile can’t be opened, no tablet becomes the administrator of the new one', async () => {
  // Three files set the scene before the start: a profile that breaks off, a state that names it
  // as the last one used, and tablets turned on.
  mkdirSync(join(folder, 'data/profiles'), { recursive: true })
  writeFileSync(join(folder, 'data/profiles/show.json'), '{ "schemaVersion": 1, "users": ')
  writeFileSync(join(folder, 'data/app-state.json'), '{ "activeProfileId": "show" }')
  writeFileSync(join(folder, 'data/remote.json'), '{ "schemaVersion": 1, "enabled": true }')
  const { page } = await startOn('data')
  await page.getByText(/^Corvane started with the profile “Default”.*Tablets .* are turned off/).waitFor()
  expect(await page.evaluate(() => corvane.remote.get())).toMatchObject({ value: { enabled: false, running: false } })
  // The file is read as well, to show that the setting was saved as off and not just held back in
  // this run.
  expect(readFileSync(join(folder, 'data/remote.json'), 'utf8')).toContain('"enabled": false')
})

test('where nothing can be saved, the application works all the same and says so', async () => {
  // A plain file at this path makes it impossible to create anything below it. TMPDIR points into
  // the test's folder, so that whatever goes to the temporary directory is deleted with it.
  writeFileSync(join(folder, 'data'), 'a file where the folder should be')
  const { page } = await startOn('data', { env: { TMPDIR: folder } })
  await page.getByText(/^Corvane can’t write to its folder .*data\. It goes on/).waitFor()
})

test('a start that fails says why, also to who reads the log later', () => {
  // Node loads an --import module before the program itself, so the replaced function is in place
  // when start-up calls it, and the start fails with a known message.
  const mistake = 'data:text/javascript,crypto.getRandomValues = () => { throw new Error("No luck") }'
  const shell = fileURLToPath(new URL('../../tools/desktop-shell/bin/corvane-shell', import.meta.url))
  const project = fileURLToPath(new URL('../..', import.meta.url))
  // Started directly, since there will be no window to drive. If the time runs out, the process is
  // killed and status is null, which fails the check for 1.
  const { status, stderr } = spawnSync(process.execPath, ['--import', mistake, shell, '--headless', project], {
    env: { ...process.env, CORVANE_USER_DATA: folder },
    encoding: 'utf8',
    timeout: 20_000,
  })
  expect(status).toBe(1)
  expect(stderr).toMatch(/Corvane could not start\nNo luck/)
  expect(readFileSync(join(folder, 'logs/corvane.log'), 'utf8')).toContain('Start-up failed')
})

test('an unattended run shows nothing, and nobody is asked where to save a file', async () => {
  const { app, page } = await startOn('data', { env: { CORVANE_BACKGROUND: '1' } })
  // The page must really have painted, or a count of no windows shown would prove little.
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0)
  // Clicking a link with a download name makes the browser save a file, which would normally ask
  // where to put it.
  await page.evaluate(() => {
    const link = Object.assign(document.createElement('a'), { href: 'data:,theme', download: 'theme.json' })
    link.click()
  })
  await soon(async () => expect(app.output).toContain('File dialog not shown'))
  expect(await app.main(() => Reflect.get(globalThis, 'corvaneShownWhileHidden')())).toBe(0)
  expect(await app.boxes()).toEqual([])
})

test('windows come back where they were, unless their screen has gone', async () => {
  // Side by side, the first screen ends at x = 1512, so the panel placed at x = 1700 lies on the
  // second.
  const displays = [
    { width: 1512, height: 920 },
    { width: 2560, height: 1415 },
  ]
  const places = (app: RunningApp) =>
    app.main(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows().map((window) => [window.getNormalBounds(), window.isFullScreen()]),
    )
  const openPanel = async ({ app, page }: Awaited<ReturnType<typeof startOn>>) => {
    await page.evaluate(() => corvane.window.openPanel('eq', 'ch.2'))
    await app.window('#/panel/eq?strip=ch.2')
  }

  const first = await startOn('data', { displays })
  await openPanel(first)
  await first.app.main(({ BrowserWindow }, controls) => {
    const [main, panel] = BrowserWindow.getAllWindows()
    if (main) controls.moveWindow(main as never, { x: 100, y: 50, width: 1100, height: 700 })
    if (panel) controls.moveWindow(panel as never, { x: 1700, y: 100, width: 900, height: 600 })
  })
  await first.page.evaluate(() => corvane.window.setFullScreen(true))
  // Normal bounds are those outside full screen, so the main window keeps its size here although
  // it now fills the screen.
  const left = [
    [{ x: 100, y: 50, width: 1100, height: 700 }, true],
    [{ x: 1700, y: 100, width: 900, height: 600 }, false],
  ]
  await soon(async () => expect(await places(first.app)).toEqual(left))
  await first.app.quit()

  const second = await startOn('data', { displays })
  await openPanel(second)
  await soon(async () => expect(await places(second.app)).toEqual(left))
  await second.app.quit()

  // With the first screen alone, the panel's old place is gone. It gets 1000 by 660 in the middle:
  // (1512 - 1000) / 2 = 256 and (920 - 660) / 2 = 130.
  const third = await startOn('data', { displays: displays.slice(0, 1) })
  await openPanel(third)
  expect((await places(third.app))[1]).toEqual([{ x: 256, y: 130, width: 1000, height: 660 }, false])
})

test('a quit that is called off leaves the console connected, and one that goes through keeps its state', async () => {
  const desk = await startOnFreePorts()
  onTestFinished(() => desk.stop())
  const { app, page } = await startOn('data')
  const rename = (name: string) => page.evaluate((value) => corvane.params.set([{ key: 'ch.1/name', value }]), name)
  await page.evaluate((target) => corvane.connection.connect(target), {
    host: '127.0.0.1',
    port: desk.port,
    nativePort: desk.nativePort,
  })

  // As the layout designer does with unsaved work. A page that nobody has touched is not asked.
  await page.mouse.click(800, 600)
  await page.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()))
  // The number is the place of the pressed button in the box.
  const [discard, keepEditing] = [{ response: 0 }, { response: 1 }]
  // Asks for the quit without waiting for the end, since the box holds it up until it is answered.
  await app.main((electron) => electron.app.quit())
  await soon(async () => expect(await app.boxes()).toHaveLength(1))
  expect(await rename('Kick')).toMatchObject({ ok: true }) // the box holds up nobody
  await app.answer(keepEditing)

  // Given ahead of the quit, because that call waits until the application has ended.
  await app.answer(discard)
  expect(await app.quit()).toBe(0)
  // Read after the exit. The name was changed while the first quit was waiting, so it shows that
  // the connection still worked then and that the last state was written.
  const copy = JSON.parse(readFileSync(join(folder, 'data/cache/EMU-0001.json'), 'utf8'))
  expect(copy.values['ch.1/name']).toBe('Kick')
})

test('a power cut leaves what was being worked on, until somebody discards just that', async () => {
  const openAt = async (address: string) => {
    const { app, page } = await startOn('data')
    await goTo(page, address)
    return { app, page }
  }
  const goTo = (page: Page, address: string) => page.evaluate((hash) => location.assign(hash), address)
  // Counts the files of unsaved work. Waiting for them matters before a kill, which leaves no time
  // to write anything more.
  const areKept = (files: number) =>
    soon(async () =>
      expect(readdirSync(join(folder, 'data')).filter((name) => /^unsaved-.*json$/.test(name))).toHaveLength(files),
    )

  const first = await openAt('#/designer')
  await press(first.page, 'Create layout')
  await first.page.getByLabel('Layout name').fill('Stage')
  await press(first.page, 'Create')
  await press(first.page, 'Add Text')
  await areKept(1)
  await first.app.kill()

  const second = await openAt('#/scenes?tab=patch')
  await press(second.page, 'New list')
  await second.page.getByLabel('Input 1 name').fill('Kick')
  // Two, because the layout from the first copy is still kept beside the new list.
  await areKept(2)
  // Discarding here concerns the list being edited. The layout must outlast it, as the third start
  // shows.
  await second.app.answer({ response: 0 }) // "Discard changes and close"
  await second.app.quit()

  const { page } = await openAt('#/scenes?tab=patch')
  await press(page, 'New list') // no dialog covers it
  expect(await page.getByLabel('Input 1 name').inputValue()).toBe('')
  await press(page, 'Cancel')
  await goTo(page, '#/designer')
  await page.getByText('Your changes to “Stage” weren’t saved.').waitFor()
  await press(page, 'Discard')
  await areKept(0)
})

test('a loudspeaker gets its own feed back with Stop, also after a crash right after the tone began', async () => {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  onTestFinished(() => desk.stop())
  // Noted before anything is changed, as this is the feed that must come back.
  const fed = desk.getValue('/io/out/LCL/1/grp')
  const open = async () => {
    const { app, page } = await start()
    await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
    await page.getByRole('link', { name: 'Oscillator' }).click()
    return { app, page }
  }
  const { app, page } = await open()
  for (const button of ['Add', 'Send OSC 1 to outputs', 'Send']) await press(page, button)
  await soon(async () => expect(desk.getValue('/io/out/LCL/1/grp')).toBe('OSC'))
  // Ends the main process at once, with none of the steps of a quit. The call gets no answer, so
  // its failure is ignored.
  app.main(() => process.exit(9)).catch(() => {})
  // The next copy uses the same data folder and may start only when this one has gone.
  await app.exited

  // This copy didn't send the tone itself, so it can restore the feed only from what outlived the
  // first one.
  await press((await open()).page, 'Stop outputs')
  await soon(async () => expect(desk.getValue('/io/out/LCL/1/grp')).toBe(fed))
})
