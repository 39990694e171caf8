/*
 * Edits one user, or drafts a new one, and hands the finished account to onSubmit. Name, policy
 * and PIN are separate drafts in state; at each render they are joined into one account, which is
 * validated against the existing users, and the result decides the status text and whether the
 * form is valid. The scope fields and the overrides table all write to the same policy draft.
 * Nothing reaches the profile from here: the caller saves the account, and the PIN travels beside
 * it.
 */
import Alert from '@mui/material/Alert'
import Divider from '@mui/material/Divider'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { STRIP_KINDS, stripKindOf } from '../../../../../shared/domain/entities'
import {
  effectiveCapabilities,
  type PermissionPolicy,
  PIN_PATTERN,
  ROLES,
  type Role,
  type StripScope,
} from '../../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../../shared/schemas/profile'
import { createId } from '../../../../../shared/utils/createId'
import { sameContent } from '../../../../../shared/utils/sameContent'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { FormDialog } from '../../../components/controls/FormDialog'
import { ink } from '../../../theme/ink'
import { PinField } from '../PinField'
import { OverridesTable } from './OverridesTable'
import { StripScopeField } from './StripScopeField'
import { defaultPolicyForRole, lackedForStrips, ROLE_INFO, validateUserChange } from './userPolicy'
import { VisibleKindsField } from './VisibleKindsField'

/**
 * Kept outside the component so that it is the same array at each render. StripScopeField memoizes
 * its options by the kinds, and a fresh array would rebuild them each time.
 */
const MIX_KINDS = ['bus', 'mtx', 'main'] as const

interface UserEditorDialogProps {
  /** None for a new one. */
  user: UserAccount | undefined
  /**
   * Includes the stored version of the user being edited, which the validation has to tell apart
   * by id.
   */
  users: readonly UserAccount[]
  activeUserId: string
  onCancel: () => void
  /** The PIN is a new user's first one, and never part of the account. */
  onSubmit: (user: UserAccount, pin: string | undefined) => Promise<unknown>
}

export function UserEditorDialog({ user, users, activeUserId, onCancel, onSubmit }: UserEditorDialogProps) {
  // Drawn once and then held in state. Generated in the render itself, a new user's id would
  // change with each letter typed, and a second attempt to save would add somebody else.
  const [id] = useState(() => user?.id ?? `user-${createId()}`)
  const [name, setName] = useState(user?.name ?? '')
  // The policy as it was on opening, which the unsaved check compares against. A new user starts
  // with the engineer defaults.
  const [opened] = useState(() => user?.policy ?? defaultPolicyForRole('engineer'))
  const [policy, setPolicy] = useState(opened)
  /** What was set for the roles that were left: a slip in their list must not cost it. */
  const [left, setLeft] = useState<Partial<Record<Role, PermissionPolicy>>>({})
  const [pin, setPin] = useState('')

  // The spread carries over fields that this dialog does not edit, such as pinHash. The later
  // entries must follow it to win over the old values. The name is trimmed here, so “ Ada ” is
  // checked and submitted as “Ada” while the field keeps the spaces.
  const edited: UserAccount = { ...user, id, name: name.trim(), policy }
  const error = validateUserChange(users, edited)
  // An empty PIN is no error, since it is optional. For an existing user the field is not
  // rendered, so pin stays empty and cannot block saving.
  const pinError = pin !== '' && !PIN_PATTERN.test(pin) ? 'PIN must be 4–12 digits.' : undefined
  // Looks at the effective capabilities, so a change of role counts as much as a denial in the
  // table. It warns without blocking, and an error takes its place in the status.
  const locksOut = id === activeUserId && !effectiveCapabilities(policy).has('users.manage')
  const role = ROLE_INFO[policy.role]
  // Stores the draft of the role being left before loading the next one. An engineer with two
  // overrides who is switched to musician and back gets those two overrides again; a role not
  // visited yet starts from its defaults.
  const choose = (next: Role) => {
    setLeft({ ...left, [policy.role]: policy })
    setPolicy(left[next] ?? defaultPolicyForRole(next))
  }
  // Merges into the policy of the current render. Two calls in one event would both start from
  // that same policy and the second would undo the first, which is why the strips and their
  // visible kinds are passed in a single call.
  const setScope = (scope: Partial<PermissionPolicy['scope']>) =>
    setPolicy({ ...policy, scope: { ...policy.scope, ...scope } })

  // The unsaved check uses the name as typed, so an added space already counts. On submit an empty
  // PIN becomes undefined, which tells the caller that there is none to set.
  return (
    <FormDialog
      title={user ? `Edit ${user.name}` : 'Add user'}
      submitLabel={user ? 'Save user' : 'Add user'}
      width="md"
      whileBusy="keep"
      unsaved={name !== (user?.name ?? '') || pin !== '' || !sameContent(policy, opened)}
      valid={!error && !pinError}
      status={
        error ? (
          <Typography role="alert" sx={{ color: ink('error.main') }}>
            {error}
          </Typography>
        ) : (
          locksOut && (
            <Typography sx={{ color: ink('warning.main') }}>
              Warning: you are removing your own ability to manage users.
            </Typography>
          )
        )
      }
      onCancel={onCancel}
      onSubmit={() => onSubmit(edited, pin || undefined)}
    >
      <Fields>
        <div data-row>
          <TextField
            label="Name"
            required
            autoFocus
            value={name}
            onChange={({ target }) => setName(target.value)}
            slotProps={{ htmlInput: { maxLength: 64, autoComplete: 'off' } }}
          />
          <ChoiceField
            label="Role"
            value={policy.role}
            choices={ROLES.map((value) => ({ value, label: ROLE_INFO[value].label }))}
            onChange={choose}
          />
          {!user && (
            <PinField
              label="PIN (optional)"
              value={pin}
              onType={setPin}
              error={pinError !== undefined}
              helperText={
                pinError ?? '4–12 digits. Tablets ask for it after a reload, a restart or a longer interruption.'
              }
            />
          )}
        </div>
        <Alert severity="info">
          <b>{role.label}:</b> {role.description} Changing the role resets overrides and scope to the role defaults.
        </Alert>

        <Divider />
        <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
          Access scope
        </Typography>
        <StripScopeField
          label="Strips"
          hint="Strips whose own parameters (fader, mute, EQ…) this user may change. Mute groups, effects, outputs, talkback and the connection act on everything: see the capabilities below."
          allLabel="All strips"
          value={policy.scope.strips}
          note={lackedForStrips(policy)}
          onChange={(strips) => setScope({ strips, visibleKinds: withKindsOf(strips, policy.scope.visibleKinds) })}
        />
        <StripScopeField
          label="Send targets"
          hint="Mixes whose sends this user may change — e.g. only their own IEM bus. Applies regardless of the strip scope above."
          allLabel="All mixes"
          kinds={MIX_KINDS}
          value={policy.scope.sendTargets}
          isLastAccess={policy.scope.strips.length === 0}
          onChange={(sendTargets) => setScope({ sendTargets })}
        />
        <VisibleKindsField value={policy.scope.visibleKinds} onChange={(visibleKinds) => setScope({ visibleKinds })} />

        <Divider />
        <div>
          <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
            Capability overrides
          </Typography>
          <Typography variant="body2" color="textSecondary">
            Grant adds a capability the role lacks; Deny removes one the role has. Denials always win.
          </Typography>
        </div>
        <OverridesTable policy={policy} onChange={setPolicy} />
      </Fields>
    </FormDialog>
  )
}

/** A strip of a hidden type could not be used, though it was picked. */
function withKindsOf(strips: StripScope, visible: PermissionPolicy['scope']['visibleKinds']) {
  // Nothing to add in either case: 'all' strips names no particular kind, and 'all' visible
  // already covers each one.
  if (strips === 'all' || visible === 'all') return visible
  // Kinds are added and not taken away: with just 'main' visible, picking a strip of kind 'bus'
  // gives both, and dropping that strip later leaves 'bus' visible. Filtering STRIP_KINDS keeps
  // their order and avoids duplicates.
  return STRIP_KINDS.filter((kind) => visible.includes(kind) || strips.some((strip) => stripKindOf(strip) === kind))
}

/**
 * Children of a data-row share the width equally and wrap to a new line when there is less than
 * 180px for each.
 */
const Fields = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(2),
  paddingTop: theme.spacing(1),
  '& > [data-row]': { display: 'flex', flexWrap: 'wrap', gap: theme.spacing(2), '& > *': { flex: '1 1 180px' } },
}))
