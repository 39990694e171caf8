import { createRoot } from 'react-dom/client'
import { App } from './app/App'
import { bootstrapRenderer } from './app/bootstrapRenderer'
import { fetchPage } from './app/pages'
import { everyFingerPresses } from './components/gestures/everyFingerPresses'
import { noteUnseenFocus } from './components/gestures/ignoreStrayKeys'
import { keepDoubleClicksTogether } from './components/gestures/keepDoubleClicksTogether'
import { leaveFieldOnBack } from './components/gestures/leaveFieldOnBack'
import { letZoomBack } from './components/gestures/letZoomBack'
import { notePresses } from './utils/presses'

const root = createRoot(document.getElementById('root') as HTMLElement)
notePresses(document)
everyFingerPresses(document)
keepDoubleClicksTogether(document)
noteUnseenFocus(document)
letZoomBack(window.visualViewport)
leaveFieldOnBack(window)

// The application's own windows bring the bridge; a page without one was served to a tablet.
if ('corvane' in window) void renderApp().then((app) => root.render(app))
else void import('./remote/startRemote').then(({ startRemote }) => startRemote(root, renderApp))

/** The pages show even when the start failed: the engineer can still read, reload and connect. */
async function renderApp() {
  // A page that can't be fetched says so when it opens.
  const page = fetchPage(location.hash.slice(1)).catch(() => {})
  await bootstrapRenderer().catch((error: unknown) => console.error('Bootstrap failed', error))
  await page
  return <App />
}
