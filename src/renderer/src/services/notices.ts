import type { IpcError, IpcResult } from '../../../shared/ipc/results'
import { useUiStore } from '../state/uiStore'

export const notify: ReturnType<typeof useUiStore.getState>['notify'] = (severity, message) =>
  useUiStore.getState().notify(severity, message)

/** For news that proves it wrong: behind the warning "Scene recalled" would come up once more. */
export function withdrawSuccess(): void {
  const { dismiss, notifications } = useUiStore.getState()
  for (const { id, severity } of notifications) if (severity === 'success') dismiss(id)
}

/** Once all has arrived, no earlier one that it hasn't may come up again. */
export function withdrawAll(): void {
  const { dismiss, notifications } = useUiStore.getState()
  for (const { id } of notifications) dismiss(id)
}

/** `attempt` says what was tried, where the message alone would leave that open. */
export const notifyError = ({ message }: IpcError, attempt?: string): void =>
  notify('error', attempt ? `${attempt}: ${message}` : message || 'Failed')

/** What was answered; a failure is shown to the engineer and gives nothing. */
export async function valueOrNotice<T>(
  answer: Promise<IpcResult<T>>,
  attempt?: string,
): Promise<{ value: T } | undefined> {
  const result = await answer
  if (result.ok) return result
  notifyError(result.error, attempt)
  return undefined
}
