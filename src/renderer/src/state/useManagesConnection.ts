import { useCan } from './selectors'
import { isTablet } from './tabletMode'

/** Whether the viewer may say which desk this window works on. A tablet follows its computer. */
export function useManagesConnection(): boolean {
  return useCan({ capability: 'connection.manage' }) && !isTablet()
}
