import type { AnySignature, Event, OperationGroup, Operations, Request, Send } from '../../shared/ipc/operations'
import type { IpcResult } from '../../shared/ipc/results'

/**
 * The main process's side of a group of the page API: it answers requests, takes one-way messages, and for an
 * event subscribes to its source. One-way messages must check rights before their first `await`: afterwards the
 * call no longer counts as its caller's.
 */
export type HandlersOf<Group extends OperationGroup> = {
  [Method in keyof Operations[Group]]: HandlerOf<Operations[Group][Method]>
}

type HandlerOf<Operation> =
  Operation extends Request<infer Signature extends AnySignature>
    ? (...args: Parameters<Signature>) => Answer<ReturnType<Signature>>
    : Operation extends Send<infer Signature extends AnySignature>
      ? (...args: Parameters<Signature>) => void
      : Operation extends Event<infer Payload>
        ? (emit: (payload: Payload) => void) => void
        : never

export type Answer<T> = IpcResult<T> | Promise<IpcResult<T>>
