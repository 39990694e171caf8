import { lazy, Suspense, useState } from 'react'
import { createHashRouter, Navigate, RouterProvider } from 'react-router'
import { SCREENS } from '../utils/screens'
import { AppShell, FirstScreen } from './AppShell'
import { AppThemeProvider } from './AppThemeProvider'
import { pageOf } from './pages'
import { RouteError } from './RouteError'
import { RouteGuard } from './RouteGuard'

/** The root of every window: the main one, a panel in a window of its own, and a tablet's page. */
export function App() {
  const [router] = useState(createRouter)
  return (
    <AppThemeProvider>
      {/* As a transition, opening a page would start over with every change of the console. */}
      <RouterProvider router={router} useTransitions={false} />
    </AppThemeProvider>
  )
}

const PanelPage = lazy(() => import('../features/panels/PanelPage'))

const createRouter = () =>
  createHashRouter([
    {
      path: '/panel/:kind',
      element: (
        <Suspense>
          <PanelPage />
        </Suspense>
      ),
      errorElement: <RouteError />,
    },
    {
      path: '/',
      element: <AppShell />,
      errorElement: <RouteError />,
      children: [
        { index: true, element: <FirstScreen /> },
        ...SCREENS.map(({ path, capability }) => {
          const Page = pageOf(path)
          return {
            path: path.slice(1),
            element: (
              <RouteGuard capability={capability}>
                <Page />
              </RouteGuard>
            ),
            // Inside the shell, so that the menu and the top bar stay when a page fails.
            errorElement: <RouteError />,
          }
        }),
        { path: '*', element: <Navigate to="/mixer" replace /> },
      ],
    },
  ])
