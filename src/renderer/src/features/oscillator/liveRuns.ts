import { useMemo } from 'react'
import { deskReading } from '../../../../shared/domain/connection'
import { type EntityId, ioId, type StripId } from '../../../../shared/domain/entities'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { isLeftAnywhere } from '../../state/leftDesks'
import { useParams } from '../../state/selectors'
import { carrierOscillator, liveCarriers } from '../../utils/carriers'
import {
  type OscillatorRun,
  type OutputRun,
  type Runs,
  useLeftOscillators,
  useOscillatorStore,
} from './oscillatorStore'

type Values = Readonly<ParamValues>

export const playsOscillator = (values: Values, output: EntityId): boolean =>
  values[paramKey(output, P.outputSourceGroup)] === 'OSC'

/** Stop gives it its own feed back. That goes for one that was dropped, too, while the console hasn't taken it. */
export const isEndedBy = (run: OutputRun | undefined, output: EntityId): boolean =>
  run !== undefined && paramKey(output, P.outputSourceGroup) in run.saved

/** A scene, or a hand at the desk, may have taken the oscillator off since. */
const IS_LIVE = {
  run: (values: Values, { run }: Runs) => run !== undefined && carrierOscillator(values, run.carrier) !== undefined,
  outputRun: (values: Values, { outputRun }: Runs) =>
    outputRun?.outputs.some((output) => playsOscillator(values, output)) ?? false,
}

export const isDeskRead = (): boolean => deskReading(useConnectionStore.getState().connection) === 'complete'

export type RunKind = keyof typeof IS_LIVE

/** The oscillator has been taken off elsewhere, so what was saved for this run is out of date. */
export function hasLeft(kind: RunKind): boolean {
  const runs = useOscillatorStore.getState()
  return runs[kind] !== undefined && isDeskRead() && !IS_LIVE[kind](useConsoleStore.getState().values, runs)
}

/** Somebody else's tone was the first on the carrier, so nobody here knows how that one was. */
export function isTakenOver(carrier: StripId): boolean {
  const { run } = useOscillatorStore.getState()
  if (run?.carrier === carrier && !hasLeft('run')) return run.isTakenOver ?? false
  return carrierOscillator(useConsoleStore.getState().values, carrier) !== undefined
}

export function useLiveRun(): OscillatorRun | undefined {
  const runs = useOscillatorStore()
  return useConsoleStore(({ values }) => IS_LIVE.run(values, runs)) ? runs.run : undefined
}

export function useLiveOutputRun(): OutputRun | undefined {
  const runs = useOscillatorStore()
  return useConsoleStore(({ values }) => IS_LIVE.outputRun(values, runs)) ? runs.outputRun : undefined
}

/** Also one that a scene has brought, or that goes on at a desk that control has left. */
export function useIsOscillatorOn(): boolean {
  const isCarried = useConsoleStore(({ values }) => liveCarriers(values).length > 0)
  const isStraight = useStraightOutputs().length > 0
  const isLeftOn = useLeftOscillators(isLeftAnywhere)
  return isLeftOn || isCarried || isStraight
}

/** The outputs that play an oscillator, whoever sent it there: this window, a tablet, a scene or a hand at the desk. */
export function useStraightOutputs(): readonly EntityId[] {
  const sizes = useConsoleStore(({ topology }) => topology?.outputGroups)
  const outputs = useMemo(
    () =>
      Object.entries(sizes ?? {}).flatMap(([group, count]) =>
        Array.from({ length: count }, (_, at) => ioId('out', group, at + 1)),
      ),
    [sizes],
  )
  const sources = useParams(useMemo(() => outputs.map((output) => paramKey(output, P.outputSourceGroup)), [outputs]))
  return useMemo(() => outputs.filter((_, at) => sources[at] === 'OSC'), [outputs, sources])
}
