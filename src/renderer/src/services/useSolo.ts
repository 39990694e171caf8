import { useShallow } from 'zustand/react/shallow'
import { useConsoleStore } from '../state/consoleStore'
import { useSessionStore } from '../state/sessionStore'
import { soloedKeys } from './solo'

/** How many strips are soloed, and whether this user can end it: some of them may not be his. */
export function useSolo(): { count: number; mayClear: boolean } {
  const soloed = useConsoleStore(useShallow(({ values }) => soloedKeys(values)))
  const mayClear = useSessionStore(({ can, canWrite, policy }) =>
    soloed.length > 0 ? soloed.every(canWrite) : can({ capability: 'mix.solo' }) && policy.scope.strips === 'all',
  )
  return { count: soloed.length, mayClear }
}
