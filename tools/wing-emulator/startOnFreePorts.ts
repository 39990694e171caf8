import { WingEmulator, type WingEmulatorOptions } from './WingEmulator'

/** For tests: a console of their own in this process. `port` and `nativePort` tell where; `stop` ends it. */
export async function startOnFreePorts(options: WingEmulatorOptions = {}): Promise<WingEmulator> {
  const emulator = new WingEmulator({ port: 0, ...options })
  await emulator.start()
  return emulator
}
