import type { IpcResult } from '../../../shared/ipc/results'

/** What was asked for; a refusal fails the test with its reason. */
export function must<T>(result: IpcResult<T>): T {
  if (!result.ok) throw new Error(result.error.message)
  return result.value
}

/** "NOT_FOUND Scene not found"; undefined for what was granted. */
export const refusal = (result: IpcResult<unknown>): string | undefined =>
  result.ok ? undefined : `${result.error.code} ${result.error.message}`
