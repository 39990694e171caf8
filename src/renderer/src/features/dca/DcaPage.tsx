import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { StripScroller } from '../../components/strip/StripScroller'
import { useConsoleStore } from '../../state/consoleStore'
import { useStripIds } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { DcaStrip } from './DcaStrip'

export function DcaPage() {
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  const visible = useSessionStore(({ policy }) => {
    const kinds = policy.scope.visibleKinds
    return kinds === 'all' || kinds.includes('dca')
  })
  const dcas = useStripIds('dca')
  const preferredWidth = useSessionStore(({ profile }) => profile?.preferences.stripWidth ?? 88)
  const missing = !known
    ? 'Connect to a WING console to control DCAs.'
    : !visible
      ? "Your user profile doesn't have access to DCAs."
      : dcas.length === 0
        ? 'This console has no DCAs.'
        : undefined

  return (
    <Box data-fills sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', minHeight: 56, px: 2 }}>
        <Typography component="h1" variant="h5">
          DCA groups
        </Typography>
        <Typography variant="caption" color="textSecondary">
          {visible ? dcas.length : 0} DCAs
        </Typography>
      </Box>
      {missing ? (
        <EmptyPage>{missing}</EmptyPage>
      ) : (
        <StripScroller>
          {(faderHeight) =>
            dcas.map((strip) => (
              <DcaStrip key={strip} strip={strip} faderHeight={faderHeight} width={Math.max(preferredWidth, 96)} />
            ))
          }
        </StripScroller>
      )}
    </Box>
  )
}

export default DcaPage
