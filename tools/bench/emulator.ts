import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { buildWingBindings } from '../../src/main/protocol/wing/bindings'
import { WING_DEFAULT_TOPOLOGY } from '../../src/main/protocol/wing/topology'
import { encodeOsc } from '../../src/main/transport/oscCodec'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import type { BenchRow } from './benchRow'
import readStorm from './readStorm.cjs?raw'

const READS_PER_SECOND = 40_000

/** The driver's figures are the driver's only as long as the emulator is faster. */
export async function bench(): Promise<BenchRow[]> {
  const emulator = await startOnFreePorts()
  const requests = buildWingBindings(WING_DEFAULT_TOPOLOGY).map(({ address }) => encodeOsc({ address, args: [] }))
  const client = new Worker(readStorm, {
    eval: true,
    workerData: { port: emulator.port, requests, open: 64, seconds: 2 },
  })
  const [value]: number[] = await once(client, 'message')
  await emulator.stop()
  return [
    {
      name: 'reads answered',
      value: value ?? 0,
      unit: '/s',
      limit: READS_PER_SECOND,
      ok: (value ?? 0) >= READS_PER_SECOND,
    },
  ]
}
