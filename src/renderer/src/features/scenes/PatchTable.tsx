import { styled } from '@mui/material/styles'
import Table from '@mui/material/Table'
import TableBody from '@mui/material/TableBody'
import TableCell from '@mui/material/TableCell'
import TableContainer from '@mui/material/TableContainer'
import TableHead from '@mui/material/TableHead'
import TableRow from '@mui/material/TableRow'
import { ink } from '../../theme/ink'
import type { PatchProblem, PatchRow } from './patchPlan'

const PROBLEM: Record<PatchProblem, string> = {
  'no channel': 'The console has fewer channels',
  'no source': 'Channel has no input: skipped',
  'internal source': 'Internal source: can’t be named',
}

/** What a list would change on one desk, line by line. */
export function PatchTable({ rows, label }: { rows: readonly PatchRow[]; label: string }) {
  return (
    <Frame>
      <Table size="small" stickyHeader aria-label={label}>
        <TableHead>
          <TableRow>
            <TableCell align="right">Ch</TableCell>
            <TableCell>Input</TableCell>
            <TableCell>Now</TableCell>
            <TableCell>New</TableCell>
            <TableCell>48V</TableCell>
            <TableCell />
          </TableRow>
        </TableHead>
        <TableBody>
          {rows.map((row) => (
            <TableRow key={row.line} sx={row.problem && { opacity: 0.55 }}>
              <TableCell align="right">{row.line}</TableCell>
              <TableCell sx={{ whiteSpace: 'nowrap' }}>{row.source ?? '—'}</TableCell>
              <TableCell sx={{ color: 'text.secondary' }}>{row.currentName}</TableCell>
              <TableCell sx={{ fontWeight: row.name === row.currentName ? 400 : 700 }}>{row.name}</TableCell>
              <TableCell>{row.hasPreamp && !row.remoteHeld ? (row.phantom ? 'On' : 'Off') : '—'}</TableCell>
              <TableCell sx={{ color: ink('warning.main') }}>{noteOf(row)}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </Frame>
  )
}

function noteOf({ problem, shared, stereo, remoteHeld }: PatchRow): string | undefined {
  if (problem) return PROBLEM[problem]
  if (shared) return 'Same input as an earlier line'
  if (stereo) return 'Stereo input'
  return remoteHeld ? 'Head amp set from the other desk' : undefined
}

const Frame = styled(TableContainer)(({ theme }) => ({
  maxHeight: 360,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
}))
