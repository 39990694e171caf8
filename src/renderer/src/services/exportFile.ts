import type { IpcResult } from '../../../shared/ipc/results'
import { isTablet } from '../state/tabletMode'
import { downloadText } from '../utils/downloadText'
import { api } from './api'
import { notify, valueOrNotice } from './notices'

/** The computer writes the file itself: a download says nothing when the stick is full or has gone. */
export async function exportFile(fileName: string, text: string): Promise<void> {
  if (isTablet()) downloadText(fileName, text)
  else await tellOfExport(api().app.exportFile(fileName, text))
}

/** The answer is where the file has been written, or null when the engineer cancelled. */
export async function tellOfExport(answer: Promise<IpcResult<string | null>>): Promise<void> {
  const path = (await valueOrNotice(answer, 'Export failed'))?.value
  if (path) notify('success', `Exported to ${path}`)
}
