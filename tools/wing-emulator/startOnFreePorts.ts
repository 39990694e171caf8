import { WING_DEFAULT_TOPOLOGY } from '../../src/main/protocol/wing/topology'
import type { ConsoleTopology } from '../../src/shared/domain/console'
import { WingEmulator, type WingEmulatorOptions } from './WingEmulator'

/** Small, so that reading it takes no time. */
export const SMALL_CONSOLE: ConsoleTopology = {
  ...WING_DEFAULT_TOPOLOGY,
  strips: { ch: 4, aux: 1, bus: 2, main: 1, mtx: 1, dca: 1 },
  fxSlots: 1,
}

/** For tests: a console of their own in this process. `port` and `nativePort` tell where; `stop` ends it. */
export async function startOnFreePorts(options: WingEmulatorOptions = {}): Promise<WingEmulator> {
  const emulator = new WingEmulator({ port: 0, ...options })
  await emulator.start()
  return emulator
}
