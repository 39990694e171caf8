/*
 * Draws level meters for the strips that the session's policy makes visible, in two rows that
 * share the height. The strip counts of the console's topology and the visible kinds go through
 * meterSections, and its sections are then split into inputs and the rest. The chosen gain
 * reduction rows and the names of the two main outputs are handed down to both rows alike. Without
 * a topology an invitation to connect takes their place.
 */
import Box from '@mui/material/Box'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { useMemo, useState } from 'react'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { PageHead } from '../../components/frame/PageHead'
import { MeteringUnavailableNotice } from '../../components/meters/MeteringUnavailableNotice'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { MeterSection, type ReductionRow } from './MeterSection'
import { mainRoles, meterSections } from './meterSections'

/** The level of every strip at a glance. */
export function MeteringPage() {
  // Undefined while there is no topology, and this alone decides between meters and the empty
  // page. With counts but no visible strips both halves are empty and draw nothing.
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  const visibleKinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  // The fallback also holds while no profile is loaded. If both preferences name the same strip,
  // mainRoles writes LR last, so LR wins.
  const mainLr = useSessionStore(({ profile }) => profile?.preferences.mainLrStrip ?? 'main.1')
  const mono = useSessionStore(({ profile }) => profile?.preferences.monoStrip ?? 'main.2')
  // The toggle group isn't exclusive, so it hands over a list: empty, one row or both.
  const [rows, setRows] = useState<readonly ReductionRow[]>([])
  const roles = useMemo(() => mainRoles(mainLr, mono), [mainLr, mono])
  const sections = useMemo(() => (counts ? meterSections(counts, visibleKinds) : []), [counts, visibleKinds])
  // Found by its title, which must stay the same as in meterSections: under another title the
  // inputs would join the others in the second row.
  const inputs = sections.filter(({ title }) => title === 'Inputs')
  const others = sections.filter(({ title }) => title !== 'Inputs')

  return (
    <Box data-fits sx={{ height: '100%', display: 'flex', flexDirection: 'column', gap: 1, p: 1.5 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2 }}>
        <PageHead title="Meters" />
        <ToggleButtonGroup
          value={rows}
          onChange={(_, next: ReductionRow[]) => setRows(next)}
          aria-label="Gain reduction rows"
          sx={{ '& .MuiToggleButton-root': { minHeight: 40, py: 0 } }}
        >
          <ToggleButton value="gateGr">Gate GR</ToggleButton>
          <ToggleButton value="dynGr">Comp GR</ToggleButton>
        </ToggleButtonGroup>
        <Box sx={{ flex: 1 }} />
        <MeteringUnavailableNotice compact />
      </Box>
      {counts ? (
        [inputs, others].map((half) =>
          half.length > 0 ? (
            <Box
              key={half === inputs ? 'inputs' : 'others'}
              sx={{ flex: '1 1 0', minHeight: 0, display: 'flex', gap: 1 }}
            >
              {half.map(({ title, strips }) => (
                <MeterSection
                  key={title}
                  title={title}
                  strips={strips}
                  rows={rows}
                  roles={roles}
                  minCell={half === inputs ? 18 : 22}
                />
              ))}
            </Box>
          ) : null,
        )
      ) : (
        <EmptyPage>Connect to a WING console to see meters.</EmptyPage>
      )}
    </Box>
  )
}

export default MeteringPage
