import { useShallow } from 'zustand/react/shallow'
import { isOn } from '../../../../shared/domain/params'
import { hostOf, type Insert, insertOnKey } from '../../../../shared/fx/inserts'
import { useConsoleStore } from '../../state/consoleStore'

/** The insert that holds an effect slot, and whether it is switched on. */
export function useHost(slot: number): { host: Insert | undefined; insertOn: boolean } {
  const host = useConsoleStore(useShallow(({ values }) => hostOf(slot, (key) => values[key])))
  const insertOn = useConsoleStore(({ values }) => host !== undefined && isOn(values[insertOnKey(host)]))
  return { host, insertOn }
}
