import type { IpcError, IpcResult } from '../../../shared/ipc/results'
import { useUiStore } from '../state/uiStore'

export const notify: ReturnType<typeof useUiStore.getState>['notify'] = (severity, message) =>
  useUiStore.getState().notify(severity, message)

export const notifyError = ({ message }: IpcError): void => notify('error', message || 'Failed')

/** What was answered; a failure is shown to the engineer and gives nothing. */
export async function valueOrNotice<T>(answer: Promise<IpcResult<T>>): Promise<{ value: T } | undefined> {
  const result = await answer
  if (result.ok) return result
  notifyError(result.error)
  return undefined
}
