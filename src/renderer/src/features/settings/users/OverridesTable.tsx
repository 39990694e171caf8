/*
 * A table with a row for each capability, showing what the role gives, what is granted or denied
 * on top, and what comes out. It keeps no state: a tick builds a new policy and hands it to the
 * parent, whose next policy redraws the rows. The last column comes from the shared permission
 * rules and not from the boxes, so it shows their real outcome.
 */
import Checkbox from '@mui/material/Checkbox'
import { styled } from '@mui/material/styles'
import {
  CAPABILITIES,
  type Capability,
  effectiveCapabilities,
  type PermissionPolicy,
} from '../../../../../shared/permissions/permissions'
import { CapabilityName } from './CapabilityName'
import { roleHas } from './userPolicy'

/**
 * The two words are also the keys of the lists in the policy, which lets override write to either
 * by its kind.
 */
type Override = 'grant' | 'deny'

interface OverridesTableProps {
  policy: PermissionPolicy
  onChange: (policy: PermissionPolicy) => void
}

/** What the user may do beyond the role, or less than it. */
export function OverridesTable({ policy, onChange }: OverridesTableProps) {
  const effective = effectiveCapabilities(policy)

  // Ticking takes the capability out of both lists and then adds it to one, so it can't stand in
  // both or twice. With fx.edit granted, ticking Deny empties it from grant and puts it in deny.
  // Unticking touches only its own list.
  function override(kind: Override, capability: Capability, on: boolean) {
    const others = (list: readonly Capability[]) => list.filter((each) => each !== capability)
    const lists = { grant: others(policy.grant), deny: others(policy.deny) }
    // Unticked, a capability may still stand in the other list.
    if (on) onChange({ ...policy, ...lists, [kind]: [...lists[kind], capability] })
    else onChange({ ...policy, [kind]: lists[kind] })
  }

  return (
    <Table aria-label="Capabilities">
      <thead>
        <tr>
          <th scope="col">Capability</th>
          <th scope="col">Role default</th>
          <th scope="col">Grant</th>
          <th scope="col">Deny</th>
          <th scope="col">Effective</th>
        </tr>
      </thead>
      <tbody>
        {CAPABILITIES.map((capability) => {
          const byRole = roleHas(policy.role, capability)
          const isGranted = policy.grant.includes(capability)
          const isDenied = policy.deny.includes(capability)
          // A box is closed where it would change nothing: Grant if the role already gives the
          // capability, Deny if neither the role nor a grant does. A ticked box stays open, or an
          // override left over from another role could not be taken back. A granted capability can
          // be switched straight to Deny.
          return (
            <tr key={capability}>
              <th scope="row">
                <CapabilityName capability={capability} />
                <code>{capability}</code>
              </th>
              <td>{tick(byRole)}</td>
              <td>
                <Checkbox
                  checked={isGranted}
                  disabled={byRole && !isGranted}
                  onChange={(_, on) => override('grant', capability, on)}
                  slotProps={{ input: { 'aria-label': `Grant ${capability}` } }}
                />
              </td>
              <td>
                <Checkbox
                  color="error"
                  checked={isDenied}
                  disabled={!byRole && !isDenied && !isGranted}
                  onChange={(_, on) => override('deny', capability, on)}
                  slotProps={{ input: { 'aria-label': `Deny ${capability}` } }}
                />
              </td>
              <td>{tick(effective.has(capability))}</td>
            </tr>
          )
        })}
      </tbody>
    </Table>
  )
}

const tick = (on: boolean) => (on ? '✓' : '—')

/**
 * Borders are kept separate because collapsed ones don't travel with a sticky heading. The heading
 * also needs a background, or the rows would show through as they scroll beneath it.
 */
const Table = styled('table')(({ theme }) => ({
  width: '100%',
  borderCollapse: 'separate',
  borderSpacing: 0,
  fontSize: 14,
  '& th, & td': {
    padding: theme.spacing(0, 1),
    textAlign: 'center',
    borderBottom: `1px solid ${theme.palette.divider}`,
  },
  // Two boxes without their headings would be easy to mix up.
  '& thead th': {
    position: 'sticky',
    top: 0,
    zIndex: 2,
    height: 36,
    background: theme.palette.background.paper,
    color: theme.palette.text.secondary,
    fontSize: 12,
  },
  '& th:first-of-type': { paddingLeft: 0, textAlign: 'left' },
  '& tbody th': { fontWeight: 400 },
  '& code': { display: 'block', font: '11px/1.3 var(--cv-mono)', color: theme.palette.text.secondary },
}))
