import { type BrowserWindow, dialog, type MessageBoxOptions } from 'electron'
import type { PairingRequest } from '../remote/PairingDesk'

const ALLOW = 0
const REFUSE = 1

const names = new Intl.ListFormat('en', { type: 'disjunction' })
const quoted = (name: string) => `“${name}”`

interface PairingQuestion extends PairingRequest {
  /** The users without a PIN. */
  openTo: readonly string[]
}

/**
 * Asks at the computer whether a tablet may connect, while the tablet shows its code. Without a window, a Mac would let
 * nothing else happen until somebody answers: no fader, no meter, no other tablet.
 */
export async function approvePairing(
  { deviceName, code, address, openTo }: PairingQuestion,
  signal: AbortSignal,
  window: BrowserWindow,
): Promise<boolean> {
  const question: MessageBoxOptions = {
    type: 'question',
    title: 'Tablet pairing',
    message: `Allow “${deviceName}” to control Corvane?`,
    detail: [
      `Only allow it if the tablet shows the code ${code}.`,
      `Network address: ${address}`,
      "The tablet signs in as one of this profile's users and gets that user's permissions. You can remove it in Settings → Tablets.",
      ...(openTo.length > 0 ? [`Whoever has it can work as ${names.format(openTo.map(quoted))} without a PIN.`] : []),
    ].join('\n\n'),
    buttons: ['Allow', 'Don’t Allow'],
    defaultId: REFUSE,
    cancelId: REFUSE,
    noLink: true,
    signal,
  }
  const { response } = await dialog.showMessageBox(window, question)
  return response === ALLOW && !signal.aborted
}
