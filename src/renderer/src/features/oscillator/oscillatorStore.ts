import { create } from 'zustand'
import { liveSerial } from '../../../../shared/domain/connection'
import type { EntityId, StripId } from '../../../../shared/domain/entities'
import type { ParamValues } from '../../../../shared/domain/params'
import { useConnectionStore } from '../../state/connectionStore'
import { sureStorage } from '../../utils/sureStorage'
import { windowStorage } from '../../utils/textStorage'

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
  /** What was left on at other desks, by their serial number. */
  readonly waiting: Desks['waiting']
}

const RUN = 'corvane.oscillator-run'
const OUTPUT_RUN = 'corvane.oscillator-outputs'
/** Which desk these two belong to, and the records of others that wait for them to come back. */
const DESKS = 'corvane.oscillator-desks'

interface Desks {
  /** Absent while no serial number was known. */
  current?: string
  waiting: Record<string, Pick<Runs, 'run' | 'outputRun'>>
}

let desks: Desks = { waiting: {} }

function readKept(): Omit<Runs, 'isStarting'> {
  desks = parse<Desks>(windowStorage.read(DESKS), (value) => isRecord(value) && isRecord(value.waiting)) ?? desks
  return {
    run: parse<OscillatorRun>(windowStorage.read(RUN), isRun),
    outputRun: parse<OutputRun>(windowStorage.read(OUTPUT_RUN), isRun),
    waiting: desks.waiting,
  }
}

/** What this window has running on the desk in control. Kept over restarts, since only it can undo what it changed. */
export const useOscillatorStore = create<Runs>()(() => ({ ...readKept(), isStarting: false }))

/** Done once it is safe, also from a crash: nobody else knows what an output played before the tone. */
export async function record(runs: Partial<Runs>): Promise<void> {
  useOscillatorStore.setState(runs)
  const { run, outputRun } = useOscillatorStore.getState()
  await Promise.all([keep(RUN, run), keep(OUTPUT_RUN, outputRun)])
}

/** Another desk must never get the settings of this one: its records wait until it is back. */
function follow(serial: string | undefined): void {
  if (!serial || serial === desks.current) return
  const waiting = { ...desks.waiting }
  const { run, outputRun } = useOscillatorStore.getState()
  if (desks.current) {
    if (run || outputRun) waiting[desks.current] = { run, outputRun }
    const own = waiting[serial]
    delete waiting[serial]
    void record({ run: own?.run, outputRun: own?.outputRun })
  }
  desks = { current: serial, waiting }
  void keep(DESKS, desks)
  useOscillatorStore.setState({ waiting })
}
void sureStorage.restore([RUN, OUTPUT_RUN, DESKS]).then(() => {
  useOscillatorStore.setState(readKept())
  follow(liveSerial(useConnectionStore.getState().connection))
  useConnectionStore.subscribe(({ connection }) => follow(liveSerial(connection)))
})

const keep = (key: string, value: object | undefined) => sureStorage.write(key, value && JSON.stringify(value))

function parse<T>(text: string | undefined, isSound: (value: unknown) => boolean): T | undefined {
  try {
    const value: unknown = JSON.parse(text ?? 'null')
    return isSound(value) ? (value as T) : undefined
  } catch {
    return undefined
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

function isRun(value: unknown): boolean {
  if (!isRecord(value) || !isRecord(value.saved) || typeof value.osc !== 'number') return false
  return Array.isArray(value.outputs) || (Array.isArray(value.destinations) && typeof value.carrier === 'string')
}
