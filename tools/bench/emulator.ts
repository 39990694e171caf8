import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { buildWingBindings } from '../../src/main/protocol/wing/bindings'
import { WING_DEFAULT_TOPOLOGY } from '../../src/main/protocol/wing/topology'
import { encodeOsc } from '../../src/main/transport/oscCodec'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atLeast, type BenchRow } from './figures'
import readStorm from './readStorm.cjs?raw'

const SECONDS = 5
const READS_PER_SECOND = 40_000

/** The driver's figures are the driver's only as long as the emulator is faster. */
export async function bench(): Promise<BenchRow[]> {
  const emulator = await startOnFreePorts()
  const requests = buildWingBindings(WING_DEFAULT_TOPOLOGY).map(({ address }) => encodeOsc({ address, args: [] }))
  // In a process of its own, so that the time that this one spends on a processor is the emulator's.
  const client = spawn(process.execPath, ['-e', readStorm], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    serialization: 'advanced',
  })
  client.send({ port: emulator.port, requests, open: 64 })
  await once(client, 'message')
  const rates: number[] = []
  for (let second = 0; second < SECONDS; second++) {
    const before = process.cpuUsage()
    const [answered = 0]: number[] = await once(client, 'message')
    const { user, system } = process.cpuUsage(before)
    rates.push((answered * 1_000_000) / (user + system))
  }
  client.kill()
  await emulator.stop()

  return [atLeast('reads answered on one core', Math.max(...rates), 'a second', READS_PER_SECOND)]
}
