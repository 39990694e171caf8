import { ALL_STRIPS } from '../../../shared/domain/console'
import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from '../state/consoleStore'
import { consoleService } from './consoleService'

/** A gate's key that was listened to stays in the phones like a solo, and is found on that strip's own page only. */
const SOLO_PATHS = [P.solo, P.gateScListen, P.dynScListen, P.dynXoListen]
const SOLO_KEYS = SOLO_PATHS.flatMap((path) => ALL_STRIPS.map((strip) => paramKey(strip, path)))

export const soloedKeys = (values: Readonly<ParamValues>): ParamKey[] => SOLO_KEYS.filter((key) => isOn(values[key]))

/** The console has no command for it. Gives how many solos there were, also when the write is refused. */
export async function clearSolo(): Promise<number> {
  const soloed = soloedKeys(useConsoleStore.getState().values)
  if (soloed.length > 0) await consoleService.setMany(soloed.map((key) => ({ key, value: false })))
  return soloed.length
}
