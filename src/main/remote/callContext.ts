import { AsyncLocalStorage } from 'node:async_hooks'
import type { PermissionPolicy } from '../../shared/permissions/permissions'

/** Whom a tablet's call is for. Emptied when the call ends. */
interface CallContext {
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
  const context: CallContext = { policy, device }
  try {
    return await callContext.run(context, operation)
  } finally {
    end(context)
  }
}

/** For one-way messages: only what runs before the first `await` counts as the tablet's. */
export function runAsTabletSync<T>(policy: () => PermissionPolicy, device: string, operation: () => T): T {
  const context: CallContext = { policy, device }
  try {
    return callContext.run(context, operation)
  } finally {
    end(context)
  }
}

/** A timer or a connection that the call leaves behind still carries its context, and acts for the computer from now on. */
function end(context: CallContext) {
  context.policy = undefined
  context.device = undefined
}

/** Who is calling, as the log names them. */
export function logSource(): string {
  const device = callContext.getStore()?.device
  return device === undefined ? 'renderer' : `tablet ${device}`
}

/** The rights of whoever the current call is for; `fallback` has those of the computer's own user. */
export const policyForCall = (fallback: () => PermissionPolicy) => (): PermissionPolicy =>
  (callContext.getStore()?.policy ?? fallback)()
