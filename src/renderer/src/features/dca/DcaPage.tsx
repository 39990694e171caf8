/*
 * Shows all DCA strips side by side, or one sentence that says why there are none. The console
 * store tells whether a console is known, the session store what the user may see and how wide
 * strips should be. The scroller measures its room and passes it to a render function, which
 * shares the width among the strips.
 */
import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { StripScroller } from '../../components/strip/StripScroller'
import { useConsoleStore } from '../../state/consoleStore'
import { useStripIds } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { LOW_WINDOW } from '../../theme/windowSizes'
import { DcaStrip } from './DcaStrip'

export function DcaPage() {
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  const visible = useSessionStore(({ policy }) => {
    const kinds = policy.scope.visibleKinds
    return kinds === 'all' || kinds.includes('dca')
  })
  const dcas = useStripIds('dca')
  const preferredWidth = useSessionStore(({ profile }) => profile?.preferences.stripWidth ?? 88)
  // Fits the strips to the window when they almost fit already. With 96 wanted, a share of 90.5
  // gives 90; a share of 80 stays at 96 and the row scrolls; a share of 120 stays at 96 too.
  const stripWidth = (share: number, isLow: boolean) => {
    // The user's width counts only above these minimums, so the fallback of 88 never decides.
    const wanted = Math.max(preferredWidth, isLow ? 128 : 96)
    // A few pixels less, and none of them is cut off.
    return share < wanted && share >= wanted - 8 ? Math.floor(share) : wanted
  }
  // The first reason that holds is shown. An empty list always gives one, so the division by
  // `dcas.length` below never meets zero.
  const missing = !known
    ? 'Connect to a WING console to control DCAs.'
    : !visible
      ? "Your user profile doesn't have access to DCAs."
      : dcas.length === 0
        ? 'This console has no DCAs.'
        : undefined

  return (
    <Box data-fills sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <Head>
        <Typography component="h1" variant="h5">
          DCA groups
        </Typography>
        <Typography variant="caption" color="textSecondary">
          {visible ? dcas.length : 0} DCAs
        </Typography>
      </Head>
      {missing ? (
        <EmptyPage>{missing}</EmptyPage>
      ) : (
        <StripScroller>
          {({ width, ...room }) =>
            dcas.map((strip) => (
              <DcaStrip key={strip} strip={strip} {...room} width={stripWidth(width / dcas.length, room.isLow)} />
            ))
          }
        </StripScroller>
      )}
    </Box>
  )
}

const Head = styled('div')({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  minHeight: 56,
  padding: '0 16px',
  [LOW_WINDOW]: { display: 'none' },
})

export default DcaPage
