/*
 * Draws two lists of consoles to connect to: those found on the network and those kept in the
 * profile. Each list takes its entries from a hook and hands them to the same row, which puts the
 * name and address beside whatever the list passes as children. The connection status is shared:
 * while one attempt is under way, the connect buttons in all rows of both lists are disabled.
 */
import Chip from '@mui/material/Chip'
import List from '@mui/material/List'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ReactNode, useMemo } from 'react'
import { DEFAULT_WING_OSC_PORT } from '../../../../shared/domain/console'
import { useConnectionStore } from '../../state/connectionStore'
import { ink } from '../../theme/ink'
import { DeskRoleButtons } from './DeskRoleButtons'
import { useSavedConnections } from './useSavedConnections'

/**
 * An entry with a network hint gets a chip in place of the buttons, and the hint as a line of its
 * own below. The others connect to the default port, as nothing read from the entry here gives
 * one.
 */
export function DiscoveredConsoles() {
  const discovered = useConnectionStore((store) => store.discovered)
  const connecting = useConnecting()
  if (discovered.length === 0) return null
  return (
    <List aria-label="Discovered consoles" disablePadding sx={{ mt: 2 }}>
      {discovered.map(({ identity: { ip, name, model, firmware }, networkHint }) => (
        <Row key={ip} name={name} address={`${ip} · ${model} · FW ${firmware}`} hint={networkHint}>
          {networkHint ? (
            <Chip size="small" color="error" label="Other network" />
          ) : (
            <DeskRoleButtons host={ip} port={DEFAULT_WING_OSC_PORT} name={name} disabled={connecting} />
          )}
        </Row>
      ))}
    </List>
  )
}

export function SavedConsoles() {
  const connections = useSavedConnections()
  // Sorts a copy, because `sort` would reorder the shared list in place. An entry without a time
  // counts as 0 and goes last: times of 500, none and 900 come out as 900, 500, none.
  const latestFirst = useMemo(
    () => [...connections].sort((a, b) => (b.lastConnectedAt ?? 0) - (a.lastConnectedAt ?? 0)),
    [connections],
  )
  // Read before the early return: React needs the same hooks in the same order at every draw.
  const connecting = useConnecting()
  if (connections.length === 0) return null
  return (
    <>
      <Typography component="h3" variant="body2" color="textSecondary" sx={{ mt: 2, fontWeight: 600 }}>
        Recent consoles
      </Typography>
      <List aria-label="Saved connections" disablePadding>
        {latestFirst.map(({ id, name, host, port }) => (
          <Row key={id} name={name} address={`${host}:${port}`}>
            <DeskRoleButtons host={host} port={port} name={name} disabled={connecting} />
          </Row>
        ))}
      </List>
    </>
  )
}

/**
 * Selects a boolean, so other changes of the connection don't draw the lists again.
 */
const useConnecting = () => useConnectionStore(({ connection }) => connection.status === 'connecting')

interface RowProps {
  name: string
  address: string
  hint?: string | undefined
  children: ReactNode
}

function Row({ name, address, hint, children }: RowProps) {
  return (
    <Item>
      <div>
        <Typography sx={{ fontWeight: 600 }}>{name}</Typography>
        <Typography variant="body2" color="textSecondary">
          {address}
        </Typography>
      </div>
      {children}
      {hint && (
        <Typography variant="body2" sx={{ flexBasis: '100%', color: ink('error.main') }}>
          {hint}
        </Typography>
      )}
    </Item>
  )
}

const Item = styled('li')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(0.5, 1),
  minHeight: 56,
  padding: theme.spacing(0.75, 0),
  borderBottom: `1px solid ${theme.palette.divider}`,
  '&:last-of-type': { borderBottom: 0 },
  // With long labels the buttons go below: an address that is cut short tells nothing.
  '& > div:first-of-type': { flex: '1 1 160px', minWidth: 0, overflowWrap: 'anywhere' },
}))
