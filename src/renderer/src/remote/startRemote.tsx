import type { ReactNode } from 'react'
import type { Root } from 'react-dom/client'
import type { RemoteWelcome } from '../../../shared/ipc/tabletProtocol'
import { takeControlsAway } from '../components/gestures/useHeldPointer'
import { setApi } from '../services/api'
import { keepLost, notify } from '../services/notices'
import { hostNoun, noteQuiet, saveNotice, setRemoteInfo } from '../state/tabletMode'
import { backClosesDialog } from './backClosesDialog'
import { LostOverlay } from './LostOverlay'
import { openLastPlace, rememberPlace } from './lastPlace'
import { QuietLine } from './QuietLine'
import { RemoteClient } from './RemoteClient'
import { RemoteGate } from './RemoteGate'
import { mendStyles } from './stylesForOldSafari'

/** A page without a bridge was served to a tablet. It shows the application once the tablet is signed in. */
export function startRemote(root: Root, renderApp: () => Promise<ReactNode>): void {
  mendStyles()
  backClosesDialog()
  let screen: ReactNode
  let overlay: ReactNode
  const show = () =>
    root.render(
      <>
        {screen}
        {overlay}
      </>,
    )

  async function waitAndReload(reason?: string) {
    saveNotice(reason)
    overlay = <LostOverlay reason={reason} />
    show()
    // Reloaded while the computer is away, the page would be gone: only the browser's own error would show.
    await waitForComputer()
    keepLost()
    location.reload()
  }
  async function forget() {
    await client.unpair()
    location.reload()
  }
  async function enter(welcome: RemoteWelcome) {
    setApi(client.api)
    setRemoteInfo(welcome, () => void forget())
    screen = await renderApp()
    openLastPlace()
    rememberPlace()
    show()
  }

  // Under a thumb that holds a fader while its phone is turned, the level would jump by 20 dB.
  matchMedia('(orientation: portrait)').addEventListener('change', takeControlsAway)

  const client = new RemoteClient({
    onLost: (reason) => void waitAndReload(reason),
    onQuiet(isQuiet) {
      noteQuiet(isQuiet)
      overlay = isQuiet && <QuietLine />
      show()
    },
    onLate(hasPulled) {
      takeControlsAway()
      if (hasPulled) notify('warning', `The ${hostNoun()} heard your last pull too late. Pull again.`)
    },
  })
  screen = <RemoteGate client={client} onReady={(welcome) => void enter(welcome)} />
  show()
}

const PROBE_INTERVAL_MS = 2000
/** A network that swallows everything would keep an attempt hanging long after the computer is back. */
const PROBE_TIMEOUT_MS = 10_000

async function waitForComputer(): Promise<void> {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, PROBE_INTERVAL_MS))
    const probe = new RemoteClient()
    const timeout = setTimeout(() => probe.close(), PROBE_TIMEOUT_MS)
    const { state } = await probe.connect()
    clearTimeout(timeout)
    probe.close()
    if (state !== 'unreachable') return
  }
}
