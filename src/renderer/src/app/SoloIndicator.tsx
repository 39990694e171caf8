import { useTheme } from '@mui/material/styles'
import { P, paramKey } from '../../../shared/domain/params'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { clearSolo } from '../services/solo'
import { useSolo } from '../services/useSolo'
import { useBool } from '../state/selectors'

/** Lit while anything is soloed, also what this window cannot see. Who can't end it isn't asked to. */
export function SoloIndicator() {
  const { wing } = useTheme()
  const reported = useBool(paramKey('sys', P.soloActive))
  const { count, mayClear } = useSolo()
  if (!mayClear || (!reported && count === 0)) return null
  return (
    <HintTooltip
      title={
        count === 0
          ? 'Something is soloed on the console. Click to clear solos.'
          : `${count} ${count === 1 ? 'strip' : 'strips'} soloed. Click to clear all solos.`
      }
    >
      <StateButton
        size="small"
        active
        activeColor={wing.colors.solo}
        aria-label="Clear solo"
        onClick={() => void clearSolo()}
      >
        CLEAR SOLO
      </StateButton>
    </HintTooltip>
  )
}
