import { type BrowserWindow, dialog, type MessageBoxOptions } from 'electron'
import type { PairingRequest } from '../remote/PairingDesk'
import { bringForward } from './bringForward'

const ALLOW = 0
const REFUSE = 1

interface PairingQuestion extends PairingRequest {
  /** Whose rights the tablet has from the start, without a PIN. */
  startsAs: string | undefined
}

/** Asks at the computer whether a tablet may connect, while the tablet shows its code. */
export async function approvePairing(
  { deviceName, code, address, startsAs }: PairingQuestion,
  signal: AbortSignal,
  window: BrowserWindow | undefined,
): Promise<boolean> {
  bringForward(window)
  const question: MessageBoxOptions = {
    type: 'question',
    title: 'Tablet pairing',
    message: `Allow “${deviceName}” to control Corvane?`,
    detail: [
      `Only allow it if the tablet shows the code ${code}.`,
      `Network address: ${address}`,
      "The tablet signs in as one of this profile's users and gets that user's permissions. You can remove it in Settings → Tablets.",
      ...(startsAs ? [`It starts as “${startsAs}”, who has no PIN.`] : []),
    ].join('\n\n'),
    buttons: ['Allow', 'Don’t Allow'],
    defaultId: REFUSE,
    cancelId: REFUSE,
    noLink: true,
    signal,
  }
  const { response } = await (window ? dialog.showMessageBox(window, question) : dialog.showMessageBox(question))
  // A Mac doesn't close a box that has no window: its answer may come long after the tablet has gone.
  return response === ALLOW && !signal.aborted
}
