import {
  type AnySignature,
  allOperations,
  type Event,
  type OperationGroup,
  type Operations,
  type Request,
  type Send,
} from './operations'
import type { MeterPortMessage } from './records'
import type { IpcResult, Unsubscribe } from './results'

/** Everything a page can do, in the application's own windows and on tablets alike. */
export type CorvaneApi = {
  [Group in OperationGroup]: { [Method in keyof Operations[Group]]: ApiMember<Operations[Group][Method]> }
} & {
  meters: {
    /** Starts this page's meter stream. */
    connect(onMessage: MeterListener): Unsubscribe
    /** Whether this page shows a meter: where none does, the console is asked for no frames. It shows some until told. */
    watch(isInSight: boolean): void
  }
}

export type MeterListener = (message: MeterPortMessage) => void

type ApiMember<Operation> =
  Operation extends Request<infer Signature extends AnySignature>
    ? (...args: Parameters<Signature>) => Promise<IpcResult<ReturnType<Signature>>>
    : Operation extends Send<infer Signature extends AnySignature>
      ? (...args: Parameters<Signature>) => void
      : Operation extends Event<infer Payload>
        ? (listener: (payload: Payload) => void) => Unsubscribe
        : never

/** The road between a page and the main process. */
export interface ApiTransport {
  invoke(channel: string, args: unknown[]): Promise<IpcResult<unknown>>
  send(channel: string, args: unknown[]): void
  on(channel: string, listener: (payload: unknown) => void): Unsubscribe
  connectMeters(onMessage: MeterListener): Unsubscribe
  watchMeters(isInSight: boolean): void
}

export function buildApi({ invoke, send, on, connectMeters, watchMeters }: ApiTransport): CorvaneApi {
  const members = {
    request:
      (channel: string) =>
      (...args: unknown[]) =>
        invoke(channel, args),
    send:
      (channel: string) =>
      (...args: unknown[]) =>
        send(channel, args),
    event: (channel: string) => (listener: (payload?: unknown) => void) =>
      // An event that carries nothing carries null on its way.
      on(channel, (payload) => (payload === null ? listener() : listener(payload))),
  }
  const api: Record<string, Record<string, unknown>> = {}
  for (const { group, method, kind, channel } of allOperations) {
    api[group] = { ...api[group], [method]: members[kind](channel) }
  }
  api.meters = { connect: connectMeters, watch: watchMeters, ...api.meters }
  return api as CorvaneApi
}
