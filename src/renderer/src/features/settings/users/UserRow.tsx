/*
 * Shows one user as a list item, with badges for role, PIN and overrides, a summary of the scope,
 * and the buttons that act on the user. It holds no state and changes nothing itself: each button
 * calls back to the parent, which opens the dialogs and saves.
 */
import Delete from '@mui/icons-material/DeleteOutlined'
import Edit from '@mui/icons-material/EditOutlined'
import LockOpen from '@mui/icons-material/LockOpenOutlined'
import Lock from '@mui/icons-material/LockOutlined'
import Chip, { type ChipProps } from '@mui/material/Chip'
import type { Role, StripScope } from '../../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../../shared/schemas/profile'
import { NoAction, RowAction, RowText } from '../rows'
import { type StripOption, useStripOptions } from '../stripOptions'
import { ROLE_INFO } from './userPolicy'

const ROLE_COLORS: Readonly<Record<Role, NonNullable<ChipProps['color']>>> = {
  administrator: 'primary',
  engineer: 'secondary',
  musician: 'default',
}

interface UserRowProps {
  user: UserAccount
  /** Who works at this computer. */
  isSignedIn: boolean
  /** Why the user has to stay. */
  deleteBlocked: string | undefined
  onSetPin: () => void
  onRemovePin: () => void
  onEdit: () => void
  onDelete: () => void
}

export function UserRow({ user, isSignedIn, deleteBlocked, onSetPin, onRemovePin, onEdit, onDelete }: UserRowProps) {
  const { name, policy, pinHash } = user
  // Just the presence of a hash matters here. It switches the badge, the wording of the PIN
  // button, and whether “Remove PIN” or a NoAction takes that place in the row.
  const hasPin = pinHash !== undefined
  // Grants and denials count alike: one grant and two denials show as “3 overrides”.
  const overrides = policy.grant.length + policy.deny.length
  const { strips, sendTargets } = policy.scope
  // Collects the ids from both scopes, so one lookup names the strips and the send targets. A
  // scope of 'all' adds none, as its summary needs no names.
  const named = useStripOptions(
    NO_KINDS,
    [strips, sendTargets].flatMap((scope) => (scope === 'all' ? [] : scope)),
  )
  const setPin = hasPin ? 'Change PIN' : 'Set PIN'
  return (
    <li>
      <RowText
        name={name}
        badges={
          <>
            <Chip size="small" color={ROLE_COLORS[policy.role]} label={ROLE_INFO[policy.role].label} />
            {hasPin && <Chip size="small" variant="outlined" icon={<Lock />} label="PIN" />}
            {isSignedIn && <Chip size="small" variant="outlined" label="You" />}
            {overrides > 0 && (
              <Chip size="small" variant="outlined" label={`${overrides} override${overrides > 1 ? 's' : ''}`} />
            )}
          </>
        }
      >
        {scopeSummary('Strips', strips, named)} · {scopeSummary('Sends', sendTargets, named)}
      </RowText>
      <RowAction hint={setPin} label={`${setPin} for ${name}`} icon={<Lock />} onClick={onSetPin} />
      {hasPin ? (
        <RowAction hint="Remove PIN" label={`Remove PIN for ${name}`} icon={<LockOpen />} onClick={onRemovePin} />
      ) : (
        <NoAction />
      )}
      <RowAction hint="Edit" label={`Edit ${name}`} icon={<Edit />} onClick={onEdit} />
      <RowAction
        hint={deleteBlocked ?? 'Delete'}
        label={`Delete ${name}`}
        icon={<Delete />}
        disabled={deleteBlocked !== undefined}
        onClick={onDelete}
      />
    </li>
  )
}

/**
 * The row offers nothing to pick, so it asks for no kinds and passes just the ids in use.
 */
const NO_KINDS = [] as const

function scopeSummary(label: string, scope: StripScope, named: readonly StripOption[]): string {
  if (scope === 'all') return `${label}: all`
  if (scope.length === 0) return `${label}: none`
  // An id without an option is shown as it is, so the summary still accounts for each strip in the
  // scope.
  const names = scope.map((strip) => named.find(({ id }) => id === strip)?.label ?? strip)
  // Up to four names are written out. From five on, three are shown and the rest counted, so five
  // give three names and “+2”, and “+1” never takes the place of a name that would have fitted.
  const shown = names.length > 4 ? names.slice(0, 3) : names
  const more = scope.length - shown.length
  return `${label}: ${shown.join(', ')}${more > 0 ? ` +${more}` : ''}`
}
