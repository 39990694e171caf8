import { P, paramKey } from '../../../../shared/domain/params'
import { inputSourceEntity } from '../../components/routing/patching'
import { useConsoleStore } from '../../state/consoleStore'

/** The name of an input source; nothing for signals from inside the console. */
export function useSourceName(group: string, index: number): string {
  const entity = inputSourceEntity(group, index)
  const name = useConsoleStore(({ values }) => (entity ? values[paramKey(entity, P.name)] : undefined))
  return typeof name === 'string' ? name : ''
}
