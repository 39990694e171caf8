import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { stripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useString } from '../../state/selectors'
import { useUiStore } from '../../state/uiStore'

/** Says whose strips lie under the faders while a DCA is spilled. `count` is of all its members. */
export function SpillBanner({ dca, count }: { dca: number; count: number }) {
  const name = useString(paramKey(stripId('dca', dca), P.name))
  return (
    <Banner role="status">
      <b>{`DCA ${dca}${name && ` · ${name}`} spill`}</b>
      <span>{count === 0 ? 'No strips assigned — assign them on the Groups page.' : `${count} assigned strips`}</span>
      <Button variant="outlined" size="small" color="inherit" onClick={() => useUiStore.getState().setSpill(undefined)}>
        Exit spill
      </Button>
    </Banner>
  )
}

const Banner = styled('div')(({ theme }) => ({
  width: '100%',
  boxSizing: 'border-box',
  display: 'flex',
  alignItems: 'center',
  gap: 12,
  padding: '4px 8px 4px 12px',
  fontSize: 14,
  background: 'rgb(61 156 255 / 14%)',
  '& span': { color: theme.palette.text.secondary },
  '& button': { marginLeft: 'auto', minHeight: 40, borderColor: theme.palette.divider },
}))
