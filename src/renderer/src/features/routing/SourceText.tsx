import Typography from '@mui/material/Typography'
import { sourceIndexLabel } from '../../components/routing/patching'
import { useSourceName } from './useSourceName'

/** A source by its own name, or else by its place. */
export function SourceText({ group, index }: { group: string; index: number }) {
  const name = useSourceName(group, index)
  return (
    <Typography component="span" noWrap color={name ? 'textPrimary' : 'textSecondary'}>
      {name || sourceIndexLabel(group, index)}
    </Typography>
  )
}
