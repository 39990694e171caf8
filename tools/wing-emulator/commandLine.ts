import { WingEmulator } from './WingEmulator'

const { WING_EMULATOR_PORT, WING_EMULATOR_HOST, WING_EMULATOR_LATENCY } = process.env
const host = WING_EMULATOR_HOST || '127.0.0.1'
const emulator = new WingEmulator({
  port: Number(WING_EMULATOR_PORT || 2223),
  host,
  latencyMs: Number(WING_EMULATOR_LATENCY || 0),
})

await emulator.start()
console.log(`WING emulator: OSC udp ${host}:${emulator.port}, native (meters) tcp ${host}:${emulator.nativePort}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await emulator.stop()
    process.exit(0)
  })
}
