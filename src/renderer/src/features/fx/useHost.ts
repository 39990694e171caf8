import { isOn } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { useParam } from '../../state/selectors'
import { type Host, hostOf, hostPositionKey, hostStripKey, insertOnKey } from './fxService'

/** The insert that holds an effect slot, and whether it is switched on. */
export function useHost(slot: number): { host: Host | undefined; insertOn: boolean } {
  const host = hostOf(useParam(hostStripKey(slot)), useParam(hostPositionKey(slot)))
  const insertOn = useConsoleStore(({ values }) => host !== undefined && isOn(values[insertOnKey(host)]))
  return { host, insertOn }
}
