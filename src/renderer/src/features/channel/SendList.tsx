/*
 * Renders one SendRow for each target, in the order given, as a labelled list; the target is the
 * React key, so it may come only once.
 */
import { styled } from '@mui/material/styles'
import type { StripId } from '../../../../shared/domain/entities'
import { SendRow } from './SendRow'

interface SendListProps {
  strip: StripId
  targets: readonly StripId[]
  name: string
}

export const SendList = ({ strip, targets, name }: SendListProps) => (
  <List aria-label={name}>
    {targets.map((target) => (
      <SendRow key={target} strip={strip} target={target} />
    ))}
  </List>
)

const List = styled('ul')({ margin: 0, padding: 0, listStyle: 'none' })
