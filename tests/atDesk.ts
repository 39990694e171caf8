// An engineer at a desk: a simulated console and the application in front of it. Both end with the test.
import { onTestFinished } from 'vitest'
import { readConsole } from '../tools/commands/readConsole.mjs'
import { launchApp } from '../tools/desktop-shell/driver.mjs'
import { SMALL_CONSOLE, startOnFreePorts } from '../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator, WingEmulatorOptions } from '../tools/wing-emulator/WingEmulator'

export async function startDesk(options?: WingEmulatorOptions) {
  const desk = await startOnFreePorts({ topology: SMALL_CONSOLE, ...options })
  onTestFinished(() => desk.stop())
  return desk
}

export async function startApp(options?: Parameters<typeof launchApp>[0]) {
  const app = await launchApp(options)
  onTestFinished(() => app.kill())
  const page = await app.window()
  page.setDefaultTimeout(60_000)
  return { app, page }
}

/** The application once it has read all of the console. */
export async function openAtDesk({ port, nativePort }: WingEmulator) {
  const opened = await startApp()
  await readConsole(opened.page, { host: '127.0.0.1', port, nativePort })
  return opened
}
