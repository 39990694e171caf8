import { EventEmitter } from 'node:events'
import type { App, Dialog } from 'electron'
import { afterEach, expect, test, vi } from 'vitest'
import { quietNativeDialogs, runsInBackground, watchForShownWindows } from './outOfSight'

// Without this, a stubbed variable would carry over into the tests that follow.
afterEach(() => vi.unstubAllEnvs())

test.each([
  ['1', '/tmp/data', true],
  ['1', '', false], // the copy that somebody works with
  ['yes', '/tmp/data', false],
])('CORVANE_BACKGROUND=%s with the data in "%s": %s', (background, data, hidden) => {
  vi.stubEnv('CORVANE_BACKGROUND', background)
  vi.stubEnv('CORVANE_USER_DATA', data)
  expect(runsInBackground()).toBe(hidden)
})

test('boxes that nobody sees get the most cautious answer, and are noted', async () => {
  const notes: unknown[] = []
  const dialog = {} as Dialog
  quietNativeDialogs(dialog, (message, context) => notes.push([message, context]))
  const window = {} as never

  const question = { message: 'Allow?', buttons: ['Allow', 'Don’t Allow'], defaultId: 0, cancelId: 1 }
  // The parent window comes first but has no `message`, so the options are found in second place,
  // and cancelId 1 wins over defaultId 0.
  expect(await dialog.showMessageBox(window, question)).toEqual({ response: 1, checkboxChecked: false })
  expect(dialog.showMessageBoxSync({ message: 'Sure?', defaultId: 2 })).toBe(2)
  // A cancelId of 0 counts as given: `??` keeps it, where `||` would fall through to 2.
  expect(dialog.showMessageBoxSync({ message: 'Sure?', defaultId: 2, cancelId: 0 })).toBe(0)
  expect(await dialog.showOpenDialog({})).toEqual({ canceled: true, filePaths: [] })
  expect(await dialog.showSaveDialog({})).toEqual({ canceled: true, filePath: '' })
  dialog.showErrorBox('Corvane could not start', 'no disk')
  // One note for each of the six calls above, the error box included.
  expect(notes).toHaveLength(6)
  expect(notes[0]).toEqual(['Dialog not shown (running out of sight)', { message: 'Allow?', answer: 1 }])
})

test('a driver outside can read how many windows appeared all the same', () => {
  const app = new EventEmitter()
  watchForShownWindows(app as App, () => {})
  const [shown, hidden] = [new EventEmitter(), new EventEmitter()].map((w) =>
    Object.assign(w, { getTitle: () => 'EQ' }),
  )
  app.emit('browser-window-created', {}, shown)
  app.emit('browser-window-created', {}, hidden)
  shown?.emit('show')
  shown?.emit('show')
  // Show events are counted, not windows: the same one was shown twice, the other never. The count
  // belongs to the module and is not reset between tests.
  expect(Reflect.get(globalThis, 'corvaneShownWhileHidden')()).toBe(2)
})
