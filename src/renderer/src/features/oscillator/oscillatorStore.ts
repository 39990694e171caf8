import { create } from 'zustand'
import type { EntityId, StripId } from '../../../../shared/domain/entities'
import type { ParamValues } from '../../../../shared/domain/params'
import { createLeftDesks } from '../../state/leftDesks'
import { liveCarriers, playsStraight } from '../../utils/carriers'
import { isRecord, keptRecords } from '../../utils/keptRecords'
import { sureStorage } from '../../utils/sureStorage'

/** A bus, a main or a matrix. */
export type OscDestination = StripId

/** An oscillator on its way through a channel that carries it. */
export interface OscillatorRun {
  carrier: StripId
  osc: number
  destinations: OscDestination[]
  /** The carrier as it was. */
  saved: ParamValues
  /** What the console had loaded then, for `isLoadedSince`. */
  loads?: string | undefined
  /** From somebody else's tone: what is saved is not how the carrier was before that one. */
  isTakenOver?: boolean | undefined
}

/** An oscillator straight on physical outputs. */
export interface OutputRun {
  osc: number
  outputs: EntityId[]
  /** What fed the outputs before. */
  saved: ParamValues
}

export interface Runs {
  readonly run: OscillatorRun | undefined
  readonly outputRun: OutputRun | undefined
  /** The console hasn't said yet that it has taken what was sent. */
  readonly isStarting: boolean
}

const RUN = 'corvane.oscillator-run'
const OUTPUT_RUN = 'corvane.oscillator-outputs'

const readKept = (): Pick<Runs, 'run' | 'outputRun'> => ({
  run: keptRecords.read(RUN, isRun),
  outputRun: keptRecords.read(OUTPUT_RUN, isRun),
})

/** What this window has running on the desk in control. Kept over restarts, since only it can undo what it changed. */
export const useOscillatorStore = create<Runs>()(() => ({ ...readKept(), isStarting: false }))

/** Done once it is safe, also from a crash: nobody else knows what an output played before the tone. */
export async function record(runs: Partial<Runs>): Promise<void> {
  useOscillatorStore.setState(runs)
  const { run, outputRun } = useOscillatorStore.getState()
  await Promise.all([keptRecords.write(RUN, run), keptRecords.write(OUTPUT_RUN, outputRun)])
}

/** Another desk must never get the settings of this one: its records wait until it is back. */
export const useLeftOscillators = createLeftDesks<Pick<Runs, 'run' | 'outputRun'>>({
  storageKey: 'corvane.oscillator-desks',
  isOn: (values) => liveCarriers(values).length > 0 || playsStraight(values),
  async restore() {
    await sureStorage.restore([RUN, OUTPUT_RUN])
    useOscillatorStore.setState(readKept())
  },
  exchange(own) {
    const { run, outputRun } = useOscillatorStore.getState()
    void record({ run: own?.run, outputRun: own?.outputRun })
    return run || outputRun ? { run, outputRun } : undefined
  },
})

function isRun({ saved, osc, outputs, destinations, carrier }: Record<string, unknown>): boolean {
  if (!isRecord(saved) || typeof osc !== 'number') return false
  return Array.isArray(outputs) || (Array.isArray(destinations) && typeof carrier === 'string')
}
