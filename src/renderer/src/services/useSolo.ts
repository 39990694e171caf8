import { useShallow } from 'zustand/react/shallow'
import { hasSoloInPlace } from '../../../shared/domain/soloInPlace'
import { useConsoleStore } from '../state/consoleStore'
import { useSessionStore } from '../state/sessionStore'
import { soloedKeys } from './solo'

interface Solo {
  /** How many strips are soloed. */
  count: number
  /** Whether the audience hears nothing else. */
  isInPlace: boolean
  /** Why this user can't end it: some of them may not be his. */
  refusal: string | undefined
}

export function useSolo(): Solo {
  const soloed = useConsoleStore(useShallow(({ values }) => soloedKeys(values)))
  const isInPlace = useConsoleStore(({ values }) => hasSoloInPlace(values))
  const mayClear = useSessionStore(({ can, canWrite, policy }) =>
    soloed.length > 0 ? soloed.every(canWrite) : can({ capability: 'mix.solo' }) && policy.scope.strips === 'all',
  )
  const wayOut = isInPlace ? ' To bring the others back, set Mode to Live on the Monitor page.' : ''
  const refusal = mayClear ? undefined : `You can’t clear solos of strips that aren’t yours.${wayOut}`
  return { count: soloed.length, isInPlace, refusal }
}
