import { ConsoleStateCache } from '../../src/main/services/ConsoleStateCache'
import type { ParamChange, ParamChangeBatch, ParamKey } from '../../src/shared/domain/params'
import { atMost, type BenchRow, median } from './figures'

const CHANGES = 10_000
const RUNS = 50

/** What a fader ride, a scene recall or a read costs until the listeners have its changes. */
export async function bench(): Promise<BenchRow[]> {
  const cache = new ConsoleStateCache()
  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))

  const runs = Array.from({ length: RUNS }, (_, run) => {
    const changes = changesOf(run)
    batches.length = 0
    const startedAt = performance.now()
    cache.apply(changes, 'console')
    cache.flush()
    return { us: ((performance.now() - startedAt) * 1000) / CHANGES, batches: batches.length, sent: sentIn(batches) }
  })

  const us = median(runs.map((run) => run.us))
  const mostBatches = Math.max(...runs.map((run) => run.batches))
  const complete = runs.every((run) => run.sent === CHANGES)
  return [
    atMost('apply and batch a change', us, 'µs', 1),
    {
      ...atMost(`batches for ${CHANGES.toLocaleString('en')} changes`, mostBatches, 'batches', 1),
      ok: mostBatches === 1 && complete,
    },
  ]
}

const KEYS = Array.from(
  { length: CHANGES },
  (_, i): ParamKey => `ch.${(i % 40) + 1}/eq.band.${Math.floor(i / 40)}.gain`,
)

const changesOf = (run: number): ParamChange[] => KEYS.map((key, i) => ({ key, value: run + i / CHANGES }))

const sentIn = (batches: readonly ParamChangeBatch[]) => batches.reduce((sum, batch) => sum + batch.changes.length, 0)
