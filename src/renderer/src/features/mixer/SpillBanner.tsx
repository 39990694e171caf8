import Button from '@mui/material/Button'
import { stripId } from '../../../../shared/domain/entities'
import { useNumberedName } from '../../state/identitySelectors'
import { useUiStore } from '../../state/uiStore'
import { FadersLine } from './FadersLine'

/** Says whose strips lie under the faders while a DCA is spilled. `count` is of all its members. */
export function SpillBanner({ dca, count }: { dca: number; count: number }) {
  const name = useNumberedName(stripId('dca', dca))
  return (
    <FadersLine role="status">
      <b>{name} spill</b>
      <span>{count === 0 ? 'No strips assigned — assign them on the Groups page.' : `${count} assigned strips`}</span>
      <Button variant="outlined" size="small" color="inherit" onClick={() => useUiStore.getState().setSpill(undefined)}>
        Exit spill
      </Button>
    </FadersLine>
  )
}
