import { create } from 'zustand'
import { type ConnectionState, liveSerial } from '../../../../shared/domain/connection'
import { isEmulatorTarget } from '../../../../shared/domain/console'
import type { EntityId, StripId } from '../../../../shared/domain/entities'
import type { ParamValues } from '../../../../shared/domain/params'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { liveCarriers, playsStraight } from '../../utils/carriers'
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
  /** Its name. Absent for the emulator, which nobody hears. */
  name?: string | undefined
  waiting: Record<string, LeftDesk>
}

interface LeftDesk extends Partial<Pick<Runs, 'run' | 'outputRun'>> {
  /** The name of the desk, until somebody has closed the warning that an oscillator was left on there. */
  name?: string | undefined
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

/** Also one that this window hasn't sent: as the link to the desk ended, an oscillator was on there. */
let wasOn = false

/** Another desk must never get the settings of this one: its records wait until it is back. */
function follow(connection: ConnectionState): void {
  const serial = liveSerial(connection)
  if (!serial) return
  const { identity, target } = connection
  const name = isEmulatorTarget(target) ? undefined : identity?.name || target?.host
  if (serial === desks.current && name === desks.name) return
  const waiting = { ...desks.waiting }
  const { run, outputRun } = useOscillatorStore.getState()
  if (desks.current && serial !== desks.current) {
    if (run || outputRun || wasOn) waiting[desks.current] = { run, outputRun, name: desks.name }
    const own = waiting[serial]
    delete waiting[serial]
    void record({ run: own?.run, outputRun: own?.outputRun })
  }
  keepDesks({ current: serial, name, waiting })
}
void sureStorage.restore([RUN, OUTPUT_RUN, DESKS]).then(() => {
  useOscillatorStore.setState(readKept())
  follow(useConnectionStore.getState().connection)
  useConnectionStore.subscribe(({ connection }, { connection: before }) => {
    // Not later: the values of the next desk come before its serial number.
    if (liveSerial(before)) wasOn = !liveSerial(connection) && isOscillatorOn()
    follow(connection)
  })
})

function isOscillatorOn(): boolean {
  const { values } = useConsoleStore.getState()
  return liveCarriers(values).length > 0 || playsStraight(values)
}

/** Somebody knows of the oscillator that was left on there, or has turned it off at the desk itself. */
export function closeWarning(serial: string): void {
  const waiting = { ...desks.waiting, [serial]: { ...desks.waiting[serial], name: undefined } }
  keepDesks({ ...desks, waiting })
}

function keepDesks(next: Desks): void {
  desks = next
  void keep(DESKS, desks)
  useOscillatorStore.setState({ waiting: desks.waiting })
}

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
