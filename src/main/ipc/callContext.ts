import { AsyncLocalStorage } from 'node:async_hooks'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { Hand } from '../services/Holds'

/** A page that calls: in a window of this computer, or on a tablet. */
export interface Caller {
  /** Ends when the page has gone, also while its call waits for its turn. */
  life: AbortSignal
  hand: Hand
  /** Of whoever made the call: while it waits for its turn, somebody else may sign in there. */
  policy: () => PermissionPolicy
  /** Its name. */
  tablet?: string
}

// It follows everything that a call starts, so that services check a caller's rights without knowing of callers.
const callContext = new AsyncLocalStorage<{ caller: Caller | undefined }>()

/** A timer or a connection that the call leaves behind still carries its context, and acts for the computer from then on. */
export async function runFor<T>(caller: Caller, operation: () => Promise<T>): Promise<T> {
  const context: { caller: Caller | undefined } = { caller }
  try {
    return await callContext.run(context, operation)
  } finally {
    context.caller = undefined
  }
}

/** For one-way messages: only what runs before the first `await` counts as the caller's. */
export function runForSync<T>(caller: Caller, operation: () => T): T {
  const context: { caller: Caller | undefined } = { caller }
  try {
    return callContext.run(context, operation)
  } finally {
    context.caller = undefined
  }
}

/** For what a page's call brings to an end, but others have begun. */
export const runForComputer = <T>(operation: () => T): T => callContext.run({ caller: undefined }, operation)

const currentCaller = () => callContext.getStore()?.caller

/** Ends when the page that makes the current call has gone: its window has closed, or its tablet no longer answers. */
export const callerLife = (): AbortSignal => currentCaller()?.life ?? ENDLESS

/** The hand behind the current call: the same for all calls of a page. */
export const callerHand = (): Hand => currentCaller()?.hand ?? OWN_HAND

const ENDLESS = new AbortController().signal
const OWN_HAND: Hand = { now: ENDLESS }

/** What `logSource` calls the computer's own windows. */
export const OWN_WINDOW = 'renderer'

/** Who is calling, as the log names them. */
export function logSource(): string {
  const tablet = currentCaller()?.tablet
  return tablet === undefined ? OWN_WINDOW : `tablet ${tablet}`
}

/** The rights of whoever the current call is for; outside of calls `fallback` has those of the computer's own user. */
export const policyForCall = (fallback: () => PermissionPolicy) => (): PermissionPolicy =>
  (currentCaller()?.policy ?? fallback)()
