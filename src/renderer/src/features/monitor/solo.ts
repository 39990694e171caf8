import { type StripKind, stripId } from '../../../../shared/domain/entities'
import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'

/** The strips of the largest console of the family. */
const STRIPS: readonly [kind: StripKind, count: number][] = [
  ['ch', 40],
  ['aux', 8],
  ['bus', 16],
  ['main', 4],
  ['mtx', 8],
  ['dca', 16],
]

// A fixed list: the solo light asks at every change of the console, which holds 17,000 values.
const SOLO_KEYS: readonly ParamKey[] = STRIPS.flatMap(([kind, count]) =>
  Array.from({ length: count }, (_, place) => paramKey(stripId(kind, place + 1), P.solo)),
)

export const soloedKeys = (values: Readonly<ParamValues>): ParamKey[] => SOLO_KEYS.filter((key) => isOn(values[key]))

/** The console has no command for it. Gives how many strips were soloed, also when the write is refused. */
export async function clearSolo(): Promise<number> {
  const soloed = soloedKeys(useConsoleStore.getState().values)
  if (soloed.length > 0) await consoleService.setMany(soloed.map((key) => ({ key, value: false })))
  return soloed.length
}
