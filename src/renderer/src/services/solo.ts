import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from '../state/consoleStore'
import { ALL_STRIPS } from '../utils/allStrips'
import { consoleService } from './consoleService'

const SOLO_KEYS = ALL_STRIPS.map((strip) => paramKey(strip, P.solo))

export const soloedKeys = (values: Readonly<ParamValues>): ParamKey[] => SOLO_KEYS.filter((key) => isOn(values[key]))

/** The console has no command for it. Gives how many strips were soloed, also when the write is refused. */
export async function clearSolo(): Promise<number> {
  const soloed = soloedKeys(useConsoleStore.getState().values)
  if (soloed.length > 0) await consoleService.setMany(soloed.map((key) => ({ key, value: false })))
  return soloed.length
}
