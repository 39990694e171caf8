import type { ReactNode } from 'react'
import type { Root } from 'react-dom/client'
import { isStripId, stripDefaultLabel } from '../../../shared/domain/entities'
import { P, type ParamChange, splitParamKey } from '../../../shared/domain/params'
import { IPC_CHANNELS } from '../../../shared/ipc/operations'
import type { RemoteWelcome } from '../../../shared/ipc/tabletProtocol'
import { takeControlsAway } from '../components/gestures/useHeldPointer'
import { setApi } from '../services/api'
import { keepLost, notify } from '../services/notices'
import { getParam } from '../state/consoleStore'
import { reportedChanges } from '../state/reportedChanges'
import { hostNoun, noteQuiet, saveNotice, setRemoteInfo } from '../state/tabletMode'
import { unansweredWrites } from '../state/unansweredWrites'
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
    tellLostPulls()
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
    onUnanswered: tellUnanswered,
    onQuiet(isQuiet) {
      noteQuiet(isQuiet)
      overlay = isQuiet && <QuietLine />
      show()
    },
    onLate(hasPulled) {
      const hasHeld = takeControlsAway()
      if (hasPulled) notify('warning', `The ${hostNoun()} heard your last pull too late. Pull again.`)
      else if (hasHeld) notify('warning', 'The network was away: what you held was let go. Take hold again.')
    },
  })
  screen = <RemoteGate client={client} onReady={(welcome) => void enter(welcome)} />
  show()
}

/** What would have said that it is done, or have shown it. */
const SAYS_DONE: Readonly<Record<string, string>> = {
  [IPC_CHANNELS.saveScene]: 'Saving the scene',
  [IPC_CHANNELS.renameScene]: 'Renaming the scene',
  [IPC_CHANNELS.deleteScene]: 'Deleting the scene',
  [IPC_CHANNELS.deletePatchList]: 'Deleting the patch list',
  [IPC_CHANNELS.recallScene]: 'Recalling the scene',
  [IPC_CHANNELS.finishScene]: 'Finishing the scene',
  [IPC_CHANNELS.blankConsole]: 'Blanking the console',
  [IPC_CHANNELS.recallLibraryScene]: 'Loading the console scene',
  [IPC_CHANNELS.stepLibrary]: 'Loading the console scene',
  [IPC_CHANNELS.setParamsConfirmed]: 'Your last change',
  [IPC_CHANNELS.setLinkedParams]: 'Your last change',
  [IPC_CHANNELS.aiApply]: 'Your last change',
  [IPC_CHANNELS.aiUndo]: 'Your last change',
}

/** After the reload the page looks as if all were well, and the microphones that a scene should mute may be open. */
function tellUnanswered(channel: string, args: readonly unknown[]): void {
  const held = channel === IPC_CHANNELS.setParams ? heldBefore(args[0] as ParamChange[]) : []
  const what = held[0] ? lostPress(held[0]) : SAYS_DONE[channel]
  const lost = held.length > 0 ? { held } : { leftAs: 'unknown' as const, held }
  // Later: while the page still shows what was pressed, that would pass for done.
  if (what) setTimeout(() => notify('warning', unheard(what), lost))
}

/**
 * What whistled is as loud again after the reload. Told only right before it: while the page still shows the pull, that would
 * pass for done.
 */
function tellLostPulls(): void {
  const held = reportedChanges.lostMoves()
  if (held[0]) notify('warning', unheard(lostPress(held[0])), { held })
}

const unheard = (what: string) => `${what}: the ${hostNoun()} may not have heard it. Check whether it was done.`

/** By that the page finds out whether it was done after all, or is set anew. A lost MUTE is told with its strip already. */
function heldBefore(changes: readonly ParamChange[]): ParamChange[] {
  const writes = [...unansweredWrites]
  return changes
    .filter(({ key }) => splitParamKey(key).path !== P.mute)
    .map(({ key, value }) => {
      const first = writes.find((write) => write.has(key))
      return { key, value: (first ? first.get(key) : getParam(key)) ?? value }
    })
}

/** A name that was typed, or a level on a button. */
function lostPress({ key }: ParamChange): string {
  const { entity } = splitParamKey(key)
  return isStripId(entity) ? `Your last change of ${stripDefaultLabel(entity)}` : 'Your last change'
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
