import { AsyncLocalStorage } from 'node:async_hooks'
import type { PermissionPolicy } from '../../shared/permissions/permissions'

/** Who is calling. What a tablet's call is for is emptied when the call ends. */
interface CallContext {
  /** Ends with the page that calls, also while its call waits for its turn. */
  life?: AbortSignal
  policy?: (() => PermissionPolicy) | undefined
  device?: string | undefined
}

// It follows everything that a call starts, so that services check a tablet's rights without knowing of tablets.
const callContext = new AsyncLocalStorage<CallContext>()

export async function runAsTablet<T>(
  policy: () => PermissionPolicy,
  device: string,
  operation: () => Promise<T>,
): Promise<T> {
  const context: CallContext = { ...callContext.getStore(), policy, device }
  try {
    return await callContext.run(context, operation)
  } finally {
    end(context)
  }
}

/** For one-way messages: only what runs before the first `await` counts as the tablet's. */
export function runAsTabletSync<T>(policy: () => PermissionPolicy, device: string, operation: () => T): T {
  const context: CallContext = { ...callContext.getStore(), policy, device }
  try {
    return callContext.run(context, operation)
  } finally {
    end(context)
  }
}

/** For everything that a page says, in a window or on a tablet. */
export const runAsPage = <T>(life: AbortSignal, operation: () => T): T => callContext.run({ life }, operation)

/** A timer or a connection that the call leaves behind still carries its context, and acts for the computer from now on. */
function end(context: CallContext) {
  context.policy = undefined
  context.device = undefined
}

/** Ends when the page that makes the current call has gone: its window has closed, or its tablet no longer answers. */
export const callerLife = (): AbortSignal => callContext.getStore()?.life ?? ENDLESS

const ENDLESS = new AbortController().signal

/** Who is calling, as the log names them. */
export function logSource(): string {
  const device = callContext.getStore()?.device
  return device === undefined ? 'renderer' : `tablet ${device}`
}

/** The rights of whoever the current call is for; `fallback` has those of the computer's own user. */
export const policyForCall = (fallback: () => PermissionPolicy) => (): PermissionPolicy =>
  (callContext.getStore()?.policy ?? fallback)()
