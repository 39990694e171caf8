/** The answer to every request of the page API. Failures are answers too, so their code survives the crossing. */
export type IpcResult<T> = IpcSuccess<T> | IpcFailure

interface IpcSuccess<T> {
  ok: true
  value: T
}

export interface IpcFailure {
  ok: false
  error: IpcError
}

export interface IpcError {
  code: IpcErrorCode
  /** A whole sentence for the engineer at the desk: pages show it as it stands. */
  message: string
  /** Plain JSON: the issues of a malformed request, or the keys of refused writes. */
  details?: unknown
}

export type IpcErrorCode =
  | 'NOT_CONNECTED'
  | 'TIMEOUT'
  | 'PERMISSION_DENIED'
  | 'VALIDATION'
  | 'NOT_FOUND'
  | 'CONFLICT'
  | 'IO'
  /** Reserved: an engineer who cancels a file dialog gets a success with null. */
  | 'CANCELLED'
  | 'INTERNAL'

export type Unsubscribe = () => void

export function ok(): IpcSuccess<void>
export function ok<T>(value: T): IpcSuccess<T>
export function ok(value?: unknown): IpcSuccess<unknown> {
  return { ok: true, value }
}

export function fail(code: IpcErrorCode, message: string, details?: unknown): IpcFailure {
  return { ok: false, error: { code, message, ...(details !== undefined && { details }) } }
}

export const NOT_PERMITTED = fail('PERMISSION_DENIED', 'Not permitted for the current user')
