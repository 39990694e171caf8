import { useTheme } from '@mui/material/styles'
import { P, paramKey } from '../../../shared/domain/params'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { clearSolo } from '../services/solo'
import { useSolo } from '../services/useSolo'
import { useBool, useCan } from '../state/selectors'

/**
 * Lit while anything is soloed, also what this window cannot see. An engineer who can't end it would take the console for
 * dead, since his headphones play nothing else: he reads here whose it is. A musician has his own mix, and is told only when
 * it takes his strips from the audience.
 */
export function SoloIndicator() {
  const { wing } = useTheme()
  const reported = useBool(paramKey('sys', P.soloActive))
  const { count, isInPlace, refusal } = useSolo()
  const maySolo = useCan({ capability: 'mix.solo' })
  const mayMix = useCan({ capability: 'mix.fader' })
  if (!maySolo || (refusal && !mayMix && !isInPlace) || (!reported && count === 0)) return null
  return (
    <HintTooltip
      title={
        refusal ??
        (count === 0
          ? 'Something is soloed on the console. Click to clear solos.'
          : `${count} ${count === 1 ? 'strip' : 'strips'} soloed. Click to clear all solos.`)
      }
    >
      <StateButton
        size="small"
        active
        disabled={refusal !== undefined}
        activeColor={wing.colors.solo}
        aria-label="Clear solo"
        onClick={() => void clearSolo()}
      >
        CLEAR SOLO
      </StateButton>
    </HintTooltip>
  )
}
