import Box from '@mui/material/Box'
import { Suspense } from 'react'
import { Navigate, Outlet, useLocation } from 'react-router'
import { ConfirmDialogHost } from '../components/controls/ConfirmDialogHost'
import { IncompleteReadBanner, OfflineBanner, OscReadOnlyBanner } from '../components/frame/banners'
import { Notifications } from '../components/frame/Notifications'
import { PleaseWait } from '../components/frame/PleaseWait'
import { useConnectionStore } from '../state/connectionStore'
import { MainMenu } from './MainMenu'
import { PageLoading } from './PageLoading'
import { TopBar } from './TopBar'
import { FinishSceneButton } from './UnfinishedSceneButton'

/** The frame around every page of the main window and of a tablet. */
export function AppShell() {
  return (
    <Box
      sx={{
        display: 'flex',
        flexDirection: { xs: 'column-reverse', sm: 'row' },
        height: '100%',
        // Clear of a phone's notch, and of the edge from which a tablet's own gestures begin.
        pt: 'env(safe-area-inset-top)',
        pr: 'env(safe-area-inset-right)',
        pb: { sm: 'env(safe-area-inset-bottom)' },
        pl: 'env(safe-area-inset-left)',
      }}
    >
      <MainMenu />
      <Box sx={{ flex: 1, minWidth: 0, minHeight: 0, display: 'flex', flexDirection: 'column' }}>
        <TopBar />
        <OfflineBanner />
        <IncompleteReadBanner />
        <OscReadOnlyBanner />
        <PageArea />
      </Box>
      <ConfirmDialogHost />
      <PleaseWait />
      <Notifications besideLost={<FinishSceneButton />} />
    </Box>
  )
}

function PageArea() {
  const screen = useLocation().pathname.split('/')[1]
  return (
    // Another screen starts at its top, not where the last one was scrolled to.
    <Box
      key={screen}
      component="main"
      sx={{
        flex: 1,
        minHeight: 0,
        overflow: 'auto',
        scrollbarGutter: 'stable',
        // A page as high as the window scrolls in the lowest ones only.
        '&:has(> [data-fills])': { scrollbarGutter: 'auto' },
        // One that fits itself into any window never does.
        '&:has(> [data-fits])': { overflow: 'hidden', scrollbarGutter: 'auto' },
      }}
    >
      <Suspense fallback={<PageLoading />}>
        <Outlet />
      </Suspense>
    </Box>
  )
}

/** Where the bare address leads. */
export function FirstScreen() {
  const idle = useConnectionStore(({ connection }) => connection.status === 'idle')
  return <Navigate to={idle ? '/connect' : '/mixer'} replace />
}
