/*
 * Draws a grid of capabilities against users in which each cell is a switch. A cell works out its
 * state from the user's policy and calls change with the opposite; change applies the rule checks
 * from userPolicy and writes through profileService. The checks run inside the update, on the
 * profile as it is at that point, and a refusal is carried out of it to be shown as a notice.
 * Nothing is kept locally, so a cell changes only when new users come in from above.
 */
import Block from '@mui/icons-material/Block'
import Check from '@mui/icons-material/Check'
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import Typography from '@mui/material/Typography'
import { type Capability, effectiveCapabilities } from '../../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../../shared/schemas/profile'
import { confirm } from '../../../components/controls/confirm'
import { notify } from '../../../services/notices'
import { profileService } from '../../../services/profileService'
import { CapabilityName } from './CapabilityName'
import { CAPABILITY_LABELS, ROLE_INFO, roleHas, validateUserChange, withCapability, withUser } from './userPolicy'

/**
 * Sets the rows and their order. The type checks that each name exists but not that the list is
 * complete, so a new capability gets no row until it is added here.
 */
const CAPABILITY_GROUPS: readonly { title: string; capabilities: readonly Capability[] }[] = [
  { title: 'Mixing', capabilities: ['mix.fader', 'mix.mute', 'mix.pan', 'mix.solo', 'mix.name', 'dca.edit'] },
  { title: 'Processing', capabilities: ['preamp.edit', 'processing.edit', 'fx.edit'] },
  { title: 'Sends & routing', capabilities: ['sends.edit', 'routing.edit'] },
  { title: 'Scenes', capabilities: ['scenes.recall', 'scenes.manage'] },
  { title: 'Layouts & display', capabilities: ['layouts.use', 'layouts.edit', 'metering.view', 'themes.edit'] },
  {
    title: 'Setup & admin',
    capabilities: ['connection.manage', 'settings.edit', 'profiles.manage', 'users.manage', 'logs.view'],
  },
]

interface PermissionsMatrixProps {
  users: readonly UserAccount[]
  activeUserId: string
}

/** Who can do what at a glance. A click switches one capability of one user, and is saved at once. */
export function PermissionsMatrix({ users, activeUserId }: PermissionsMatrixProps) {
  // Takes the user as drawn in the grid, which may be out of date by the time the change is saved.
  // Only the id is relied on for the saving itself.
  async function change(user: UserAccount, capability: Capability, allowed: boolean) {
    // A function and not a finished account, because it is applied to two versions: the user as
    // shown, for the early check, and the user as stored, for the change itself.
    const withChange = ({ policy, ...rest }: UserAccount) => ({
      ...rest,
      policy: withCapability(policy, capability, allowed),
    })
    // Taking user management from oneself is the one change that is asked about. It is checked
    // beforehand, so that nobody has to confirm something that would then be refused.
    if (user.id === activeUserId && capability === 'users.manage' && !allowed) {
      const refusal = validateUserChange(users, withChange(user))
      if (refusal) return notify('warning', refusal)
      if (!(await confirmLockingOneselfOut())) return
    }
    // Set from inside the update, whose function can only return a profile. It may be read only
    // after the update has been awaited.
    let refusal: string | undefined
    await profileService.update((profile) => {
      // As the user is once it is this change's turn: quick clicks each build on the one before.
      const current = profile.users.find(({ id }) => id === user.id)
      // The user was removed in the meantime. The profile goes back as it was, and no notice
      // follows, since there is no refusal.
      if (!current) return profile
      const next = withChange(current)
      // Checked again even after the early check, as other users may have changed while the
      // question was open. On a refusal the same profile is returned, so nothing is altered.
      refusal = validateUserChange(profile.users, next)
      return refusal ? profile : { ...profile, users: withUser(profile.users, next) }
    })
    if (refusal) notify('warning', refusal)
  }

  // Each group is a table body of its own, so that its title can be a heading for just those rows.
  // The title spans one column more than there are users: with three users, four.
  return (
    <section aria-label="Permissions">
      <Typography component="h2" variant="h6" sx={{ mt: 3 }}>
        Permissions
      </Typography>
      <Typography color="textSecondary" sx={{ mb: 2 }}>
        What each user can and cannot do. Click a cell to switch it; a ring marks a change from the role’s default.
        Which strips and mixes a user may change is set with Edit.
      </Typography>
      <Frame>
        <table aria-label="Permissions matrix">
          <thead>
            <tr>
              <th scope="col">Capability</th>
              {users.map(({ id, name, policy }) => (
                <th key={id} scope="col">
                  <b title={name}>{name}</b>
                  <Chip size="small" variant="outlined" label={ROLE_INFO[policy.role].label} />
                </th>
              ))}
            </tr>
          </thead>
          {CAPABILITY_GROUPS.map(({ title, capabilities }) => (
            <tbody key={title}>
              <tr>
                <th scope="rowgroup" colSpan={users.length + 1}>
                  <span>{title}</span>
                </th>
              </tr>
              {capabilities.map((capability) => (
                <tr key={capability}>
                  <th scope="row">
                    <CapabilityName capability={capability} />
                  </th>
                  {users.map((user) => (
                    <td key={user.id}>
                      <Cell user={user} capability={capability} onSwitch={change} />
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          ))}
        </table>
      </Frame>
    </section>
  )
}

/**
 * The answer is awaited before anything is saved; if the user declines, change ends there and the
 * cell stays as it is.
 */
const confirmLockingOneselfOut = () =>
  confirm({
    title: 'Remove your own access',
    message:
      'You are signed in as this user. Blocking this removes your own ability to manage users and permissions, and you will lose this page straight away.',
    confirmLabel: 'Block',
    destructive: true,
  })

interface CellProps {
  user: UserAccount
  capability: Capability
  /**
   * allowed is the state wanted after the click, not the present one.
   */
  onSwitch: (user: UserAccount, capability: Capability, allowed: boolean) => Promise<void>
}

function Cell({ user, capability, onSwitch }: CellProps) {
  const allowed = effectiveCapabilities(user.policy).has(capability)
  // Compares the outcome with the role and doesn't look into the grant and deny lists. A
  // capability that the role gives and that is also granted is thus not marked as changed.
  const isOverride = allowed !== roleHas(user.policy.role, capability)
  const label = CAPABILITY_LABELS[capability]
  // describeChild makes the tooltip a description, so the button keeps its own label with the
  // user's name in it. The pressed and override attributes also drive the styling of Toggle.
  return (
    <Tooltip
      describeChild
      title={
        `${allowed ? 'Can' : 'Cannot'} ${label.toLowerCase()}${isOverride ? ' (changed from the role default)' : ''}. ` +
        `Click to ${allowed ? 'block' : 'allow'}.`
      }
    >
      <Toggle
        type="button"
        aria-pressed={allowed}
        aria-label={`${user.name}: ${label} — ${allowed ? 'allowed' : 'blocked'}${isOverride ? ' (override)' : ''}`}
        data-override={isOverride}
        data-once
        onClick={() => void onSwitch(user, capability, !allowed)}
      >
        {allowed ? <Check /> : <Block />}
      </Toggle>
    </Tooltip>
  )
}

/**
 * The layers matter where sticky cells meet: the first column lies at 1, the header at 2 and the
 * corner, which belongs to both, at 3. The corner's rule has to come after the other two to win. A
 * group title spans the full width, so the text inside it is made sticky and not the cell.
 */
const Frame = styled('div')(({ theme }) => ({
  // Scrolls by itself, so that the names stay above their columns.
  width: 'fit-content',
  maxWidth: '100%',
  maxHeight: 'calc(100dvh - 140px)',
  overflow: 'auto',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: theme.palette.background.paper,
  '& table': { borderCollapse: 'separate', borderSpacing: 0 },
  '& th': { fontWeight: 400, fontSize: 14, textAlign: 'left', whiteSpace: 'nowrap' },
  '& thead th': {
    position: 'sticky',
    top: 0,
    zIndex: 2,
    padding: theme.spacing(1, 0.5),
    textAlign: 'center',
    background: theme.palette.background.paper,
    borderBottom: `1px solid ${theme.palette.divider}`,
    '& b': { display: 'block', width: 128, marginBottom: 4, overflow: 'hidden', textOverflow: 'ellipsis' },
  },
  // What a row is about stays when many users make the table scroll sideways.
  '& th[scope=row], & thead th:first-of-type': {
    position: 'sticky',
    left: 0,
    zIndex: 1,
    minWidth: 280,
    padding: theme.spacing(0, 2),
    background: theme.palette.background.paper,
    textAlign: 'left',
  },
  '& thead th:first-of-type': { zIndex: 3 },
  '& th[scope=rowgroup]': {
    height: 28,
    padding: theme.spacing(0, 2),
    background: 'var(--cv-surface-raised)',
    fontSize: 12,
    fontWeight: 700,
    color: theme.palette.text.secondary,
    '& span': { position: 'sticky', left: theme.spacing(2) },
  },
  '& td': { padding: 2 },
}))

/**
 * Icon, ring and tint all draw on --state, which is the error colour until the button is pressed
 * and the success colour after that. The border is there from the start but transparent, so a ring
 * appears without moving the icon. The hover rule must follow the pressed one: they weigh the
 * same, and the later one sets the background.
 */
const Toggle = styled('button')(({ theme }) => ({
  '--state': theme.palette.error.main,
  display: 'block',
  width: '100%',
  height: 36,
  padding: 0,
  border: '2px solid transparent',
  borderRadius: theme.shape.borderRadius,
  background: 'transparent',
  color: 'var(--state)',
  cursor: 'pointer',
  '& svg': { display: 'block', margin: 'auto', fontSize: 18, opacity: 0.55 },
  '&[aria-pressed=true]': {
    '--state': theme.palette.success.main,
    background: 'color-mix(in srgb, var(--state) 10%, transparent)',
    '& svg': { fontSize: 20, opacity: 1 },
  },
  '&[data-override=true]': { borderColor: 'var(--state)' },
  '&:hover': { background: 'color-mix(in srgb, var(--state) 20%, transparent)' },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}` },
}))
