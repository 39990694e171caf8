import type { StripId } from '../../../shared/domain/entities'
import { P, type ParamValue, type ParamValues, paramKey } from '../../../shared/domain/params'
import { stripFromIndex76 } from '../../../shared/fx/host'
import { useConsoleStore } from './consoleStore'

/** The console has one analyser for its meters. */
export const RTA_KEYS = {
  /** The number of the strip; 0 follows the selection at the desk. */
  source: paramKey('sys', P.rtaSource),
  /** The strip that is analysed now, also while the selection decides. */
  sourceActive: paramKey('sys', P.rtaSourceActive),
  tap: paramKey('sys', P.rtaTap),
  decay: paramKey('sys', P.rtaDecay),
  detector: paramKey('sys', P.rtaDetector),
  gain: paramKey('sys', P.rtaGain),
  auto: paramKey('sys', P.rtaAuto),
} as const

export const rtaSource = (values: Readonly<ParamValues>): StripId | undefined =>
  stripFromIndex76(stripNumber(values[RTA_KEYS.source]) ?? stripNumber(values[RTA_KEYS.sourceActive]))

const stripNumber = (value: ParamValue | undefined) => (typeof value === 'number' && value > 0 ? value : undefined)

/** The strip that the analyser listens to. */
export const useRtaSource = (): StripId | undefined => useConsoleStore(({ values }) => rtaSource(values))

export const useHasRta = (): boolean => useConsoleStore(({ descriptors }) => RTA_KEYS.source in descriptors)
