import { useShallow } from 'zustand/react/shallow'
import { isStripId, stripDefaultLabel } from '../../../shared/domain/entities'
import { type ParamKey, splitParamKey } from '../../../shared/domain/params'
import { hasSoloInPlace } from '../../../shared/domain/soloInPlace'
import { useConsoleStore } from '../state/consoleStore'
import { useSessionStore } from '../state/sessionStore'
import { someNames } from '../utils/someNames'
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
  const others = useSessionStore(useShallow(({ canWrite }) => soloed.filter((key) => !canWrite(key))))
  const mayClear = useSessionStore(({ can, policy }) =>
    soloed.length > 0 ? others.length === 0 : can({ capability: 'mix.solo' }) && policy.scope.strips === 'all',
  )
  const whose = others.length > 0 ? `: ${numbersOf(others)}` : ''
  const wayOut = isInPlace ? ' To bring the others back, set Mode to Live on the Monitor page.' : ''
  const refusal = mayClear ? undefined : `You can’t clear solos of strips that aren’t yours${whose}.${wayOut}`
  return { count: soloed.length, isInPlace, refusal }
}

/** The number alone is enough to ask for it, also where the user doesn't see such strips. */
function numbersOf(keys: readonly ParamKey[]): string {
  const strips = new Set(keys.map((key) => splitParamKey(key).entity))
  return someNames([...strips].filter(isStripId).map(stripDefaultLabel))
}
