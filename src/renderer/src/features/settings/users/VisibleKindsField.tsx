/*
 * Shows a checkbox for each strip kind and reports the new set of visible kinds. The value is
 * either 'all' or a list, and the caller holds it; isVisible reads both forms alike, so the
 * toggling need not tell them apart.
 */
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import FormGroup from '@mui/material/FormGroup'
import Typography from '@mui/material/Typography'
import { useId } from 'react'
import { STRIP_KIND_LABELS, STRIP_KINDS, type StripKind } from '../../../../../shared/domain/entities'
import type { AccessScope } from '../../../../../shared/permissions/permissions'

type VisibleKinds = AccessScope['visibleKinds']

interface VisibleKindsFieldProps {
  value: VisibleKinds
  onChange: (kinds: VisibleKinds) => void
}

export function VisibleKindsField({ value, onChange }: VisibleKindsFieldProps) {
  const id = useId()
  const isVisible = (kind: StripKind) => value === 'all' || value.includes(kind)

  function toggle(toggled: StripKind) {
    // Keeps the state of each kind except the toggled one, which is reversed. Starting from 'all',
    // clearing one box gives a list of the others, in the order of STRIP_KINDS.
    const kinds = STRIP_KINDS.filter((kind) => isVisible(kind) !== (kind === toggled))
    // A complete list is turned back into 'all', so ticking the last box restores the original
    // form. Clearing the last one gives an empty list.
    onChange(kinds.length === STRIP_KINDS.length ? 'all' : kinds)
  }

  return (
    <div>
      <Typography id={id} sx={{ fontWeight: 600 }}>
        Visible strip types
      </Typography>
      <Typography variant="body2" color="textSecondary">
        Hidden types disappear from this user’s mixer and navigation. They can’t be changed on a layout either.
      </Typography>
      <FormGroup row role="group" aria-labelledby={id}>
        {STRIP_KINDS.map((kind) => (
          <FormControlLabel
            key={kind}
            label={STRIP_KIND_LABELS[kind]}
            control={<Checkbox checked={isVisible(kind)} onChange={() => toggle(kind)} />}
          />
        ))}
      </FormGroup>
    </div>
  )
}
