/*
 * Shows one settings section at a time, with tabs to move between them. The user's capabilities
 * and the kind of device first narrow `SECTIONS` to the visible ones; the `tab` in the address
 * then picks one of these, and its `body` is rendered. A click on a tab only changes the address
 * and the section follows from that, so a link and a click lead to the same result.
 */
import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import useMediaQuery from '@mui/material/useMediaQuery'
import { Suspense } from 'react'
import { useSearchParams } from 'react-router'
import { PageHead } from '../../components/frame/PageHead'
import { useSessionStore } from '../../state/sessionStore'
import { isTablet } from '../../state/tabletMode'
import { SECTIONS } from './sections'

/** Everything that is set up rather than mixed. The address names the section. */
export function SettingsPage() {
  // The tabs call `setQuery` with `replace`, so that going back leaves the settings instead of
  // passing through each tab seen.
  const [query, setQuery] = useSearchParams()
  const profileName = useSessionStore(({ profile }) => profile?.name)
  const userId = useSessionStore(({ user }) => user?.id)
  const capabilities = useSessionStore((session) => session.capabilities)
  const isWide = useMediaQuery(({ breakpoints }: { breakpoints: { up(key: 'md'): string } }) => breakpoints.up('md'))
  const place = isTablet() ? 'tablet' : 'computer'
  // A section that names no `capability` is open to every user, and one without `only` shows on
  // both kinds of device. Where both are given, both must fit.
  const visible = SECTIONS.filter(
    ({ capability, only }) => (!capability || capabilities.has(capability)) && (!only || only === place),
  )
  // A missing `tab`, an unknown one and one that is not visible to this user all fall back to the
  // first visible section.
  const shown = visible.find(({ id }) => id === query.get('tab')) ?? visible[0]
  if (!shown) return null
  const Body = shown.body

  return (
    <Page>
      <PageHead title="Settings">
        Active profile: <b>{profileName ?? '—'}</b>
      </PageHead>
      <Columns data-wide={isWide}>
        <Tabs
          orientation={isWide ? 'vertical' : 'horizontal'}
          variant="scrollable"
          scrollButtons="auto"
          allowScrollButtonsMobile
          value={shown.id}
          onChange={(_, tab: string) => setQuery({ tab }, { replace: true })}
          aria-label="Settings sections"
        >
          {visible.map(({ id, label }) => (
            <Tab key={id} value={id} label={label} />
          ))}
        </Tabs>
        {/* Keyed, so that nothing that was not saved outlives its section or goes on to another user. */}
        <div key={`${shown.id} ${userId}`} style={{ maxWidth: shown.width }}>
          <Suspense>
            <Body />
          </Suspense>
        </div>
      </Columns>
    </Page>
  )
}

const Page = styled('div')(({ theme }) => ({ maxWidth: 1620, margin: '0 auto', padding: theme.spacing(2) }))

/**
 * When wide, the tabs are a column that stays in view while the section scrolls. `alignItems`
 * matters for that: stretched to the height of the section, the column would have no room to
 * stick. `minWidth: 0` lets the section become narrower than its content.
 */
const Columns = styled('div')(({ theme }) => ({
  marginTop: theme.spacing(2),
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(2),
  '& > .MuiTabs-root': { borderBottom: `1px solid ${theme.palette.divider}` },
  '&[data-wide=true]': { flexDirection: 'row', alignItems: 'flex-start' },
  '&[data-wide=true] > .MuiTabs-root': {
    position: 'sticky',
    top: theme.spacing(2),
    flexShrink: 0,
    width: 200,
    borderBottom: 0,
    borderRight: `1px solid ${theme.palette.divider}`,
  },
  '&[data-wide=true] .MuiTab-root': { alignItems: 'flex-start', minHeight: 44, textAlign: 'left' },
  '& > div:last-of-type': { flex: 1, minWidth: 0 },
}))

export default SettingsPage
