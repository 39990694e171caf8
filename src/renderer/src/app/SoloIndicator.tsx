import { useTheme } from '@mui/material/styles'
import { P, paramKey } from '../../../shared/domain/params'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { clearSolo, soloedKeys } from '../services/solo'
import { useConsoleStore } from '../state/consoleStore'
import { useBool, useCan } from '../state/selectors'

/** Lit while anything is soloed, also what this window cannot see. */
export function SoloIndicator() {
  const { wing } = useTheme()
  const reported = useBool(paramKey('sys', P.soloActive))
  const count = useConsoleStore(({ values }) => soloedKeys(values).length)
  const canSolo = useCan({ capability: 'mix.solo' })
  if (!reported && count === 0) return null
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
        disabled={!canSolo}
        onClick={() => void clearSolo()}
      >
        CLEAR SOLO
      </StateButton>
    </HintTooltip>
  )
}
