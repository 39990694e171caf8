import { EMULATOR_TARGET, isEmulatorTarget } from '../../src/shared/domain/console'
import { WingEmulator } from './WingEmulator'

const { WING_EMULATOR_PORT, WING_EMULATOR_HOST, WING_EMULATOR_LATENCY } = process.env
const host = WING_EMULATOR_HOST || EMULATOR_TARGET.host
const port = Number(WING_EMULATOR_PORT || EMULATOR_TARGET.port)
const emulator = new WingEmulator({
  port,
  host,
  latencyMs: Number(WING_EMULATOR_LATENCY || 0),
  // Two with the same serial number count as one console, which can't be linked to itself.
  // A port of 0 stands for any that is free.
  ...(!isEmulatorTarget({ host, port }) && { serial: `EMU-${host}-${port || process.pid}`.replaceAll('.', '-') }),
  // Nor could anybody tell them apart in a list.
  ...(!isEmulatorTarget({ host, port }) && port !== 0 && { name: `Emulator ${port}` }),
})

emulator.start().then(
  () =>
    console.log(`WING emulator: OSC udp ${host}:${emulator.port}, native (meters) tcp ${host}:${emulator.nativePort}`),
  ({ code, message }: NodeJS.ErrnoException) => {
    const hint = 'Another emulator is probably running. WING_EMULATOR_PORT=0 takes free ports.'
    console.error(`The WING emulator could not start: ${message}.${code === 'EADDRINUSE' ? ` ${hint}` : ''}`)
    process.exit(1)
  },
)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await emulator.stop()
    process.exit(0)
  })
}
