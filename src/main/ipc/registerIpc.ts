import { z } from 'zod'
import { allOperations, type OperationGroup, type PlacedOperation } from '../../shared/ipc/operations'
import { PAYLOADS } from '../../shared/ipc/payloads'
import { fail, type IpcResult, type Unsubscribe } from '../../shared/ipc/results'
import { hostKindOf } from '../../shared/ipc/tabletProtocol'
import { Emitter } from '../../shared/utils/Emitter'
import { memoize } from '../../shared/utils/memoize'
import { refuseWithout } from '../services/refuseWithout'
import { type Assistant, aiHandlers } from './aiHandlers'
import { type AppDeps, appHandlers } from './appHandlers'
import { type AudioRouterDeps, audioRouterHandlers } from './audioRouterHandlers'
import { type Caller, runFor, runForSync } from './callContext'
import { type ConnectionDeps, connectionHandlers, emulatorHandlers } from './connectionHandlers'
import { failureText } from './failureText'
import type { HandlersOf } from './handlers'
import { hasToBeInTime } from './hasToBeInTime'
import { type LibraryDeps, libraryHandlers } from './libraryHandlers'
import { type LinkedDeps, linkedHandlers } from './linkedHandlers'
import { type LogsDeps, logsHandlers } from './logsHandlers'
import { type MeterDeps, serveMeterPorts } from './meterPorts'
import { pageLife } from './pageLife'
import { type ParamsDeps, paramsHandlers } from './paramsHandlers'
import { type ProfilesDeps, profilesHandlers } from './profilesHandlers'
import { remoteHandlers, type TabletAccess } from './remoteHandlers'
import { sendToWindows } from './sendToWindows'
import type { PageMessage, PageWindow } from './shell'
import { type StreamDeckDeps, streamDeckHandlers } from './streamDeckHandlers'

export type IpcDeps = AppDeps &
  AudioRouterDeps &
  ConnectionDeps &
  LibraryDeps &
  LinkedDeps &
  LogsDeps &
  MeterDeps &
  ParamsDeps &
  ProfilesDeps &
  StreamDeckDeps & {
    scenes: HandlersOf<'scenes'>
    patchLists: HandlersOf<'patchLists'>
    /** What a window says was said before the computer slept. */
    hasJustWoken: () => boolean
    ai?: Assistant
    remote?: TabletAccess
  }

/** The same handlers, for callers that the tablet server has let in. */
export interface IpcRouter {
  invoke(channel: string, args: readonly unknown[]): Promise<IpcResult<unknown>>
  send(channel: string, args: readonly unknown[]): void
  /** Hears every event that goes to the windows, after them. */
  onBroadcast(listener: (channel: string, payload: unknown) => void): Unsubscribe
}

/**
 * The boundary between the pages and the main process. Whatever comes in is checked here: who sends it, what its
 * user may do, and what it says. Requests always get an answer, whatever goes wrong behind them.
 */
export function registerIpc(deps: IpcDeps, windows: () => Iterable<PageWindow>): IpcRouter {
  const { hasJustWoken, logger, messages, isTrustedSender, policy } = deps
  const log = logger.child('ipc')
  const requests = new Map<string, (args: readonly unknown[]) => Promise<IpcResult<unknown>>>()
  const sends = new Map<string, (args: readonly unknown[]) => void>()
  const broadcasts = new Emitter<{ channel: string; payload: unknown }>()

  function callerIn({ sender }: PageMessage): Caller {
    const page = pageLife(sender)
    const rights = policy()
    return { life: page.now, hand: page, policy: () => rights }
  }

  function installRequest({ channel, needs }: PlacedOperation, run: Run) {
    const answer = async (args: readonly unknown[]): Promise<IpcResult<unknown>> => {
      try {
        // Before the arguments: who may not do this learns nothing about how it is done.
        const refusal = needs && refuseWithout([needs], policy(), logger.child('app'), 'Denied action')
        if (refusal) return refusal
        return (await run(args)) as IpcResult<unknown>
      } catch (err) {
        if (err instanceof z.ZodError) return fail('VALIDATION', 'Invalid request', err.issues)
        log.error('IPC handler failed', { channel, err })
        return fail('INTERNAL', failureText(err))
      }
    }
    requests.set(channel, answer)
    messages.handle(channel, (message, ...args) => {
      if (!isTrustedSender(message)) {
        log.error('Rejected IPC from untrusted sender', { channel })
        return fail('PERMISSION_DENIED', 'Untrusted sender')
      }
      if (hasJustWoken() && hasToBeInTime({ ch: channel, args })) return HEARD_TOO_LATE
      return runFor(callerIn(message), () => answer(args))
    })
  }

  function installSend({ channel }: PlacedOperation, run: Run) {
    const take = (args: readonly unknown[]) => {
      try {
        run(args)
      } catch (err) {
        log.warn('IPC event rejected', { channel, err })
      }
    }
    sends.set(channel, take)
    messages.on(channel, (message, ...args) => {
      if (isTrustedSender(message)) runForSync(callerIn(message), () => take(args))
    })
  }

  function broadcast(channel: string, payload: unknown) {
    sendToWindows(windows(), channel, payload)
    broadcasts.emit({ channel, payload })
  }

  const handlers = createHandlers(deps)
  for (const operation of allOperations) {
    const handler = handlerOf(operation, handlers)
    if (!handler) continue
    const read = argumentReader(operation)
    const run: Run = (args) => handler(...read(args))
    if (operation.kind === 'request') installRequest(operation, run)
    if (operation.kind === 'send') installSend(operation, run)
    if (operation.kind === 'event') handler((payload: unknown) => broadcast(operation.channel, payload ?? null))
  }
  serveMeterPorts(deps)

  return {
    invoke: async (channel, args) => requests.get(channel)?.(args) ?? fail('NOT_FOUND', `Unknown request ${channel}`),
    send: (channel, args) => sends.get(channel)?.(args),
    onBroadcast: (listener) => broadcasts.on(({ channel, payload }) => listener(channel, payload)),
  }
}

const HEARD_TOO_LATE = fail('TIMEOUT', `The ${hostKindOf(process.platform)} heard this too late. Nothing was changed.`)

/** Every group but the windows' own: those depend on the window that asks and are answered where windows are kept. */
const createHandlers = (deps: IpcDeps): Handlers => ({
  connection: connectionHandlers(deps),
  emulator: emulatorHandlers(deps),
  params: paramsHandlers(deps),
  meters: { setRate: (fps) => deps.meters.setRate(fps) },
  scenes: deps.scenes,
  patchLists: deps.patchLists,
  linked: linkedHandlers(deps),
  audioRouter: audioRouterHandlers(deps),
  library: libraryHandlers(deps),
  profiles: profilesHandlers(deps),
  logs: logsHandlers(deps),
  streamDeck: streamDeckHandlers(deps),
  app: appHandlers(deps),
  ai: deps.ai && aiHandlers(deps.ai, deps.caller),
  remote: deps.remote && remoteHandlers(deps.remote),
})

type Handlers = { [Group in Exclude<OperationGroup, 'window' | 'logs' | 'ai' | 'remote'>]: HandlersOf<Group> } & {
  logs: Omit<HandlersOf<'logs'>, 'onEntry'>
  ai: HandlersOf<'ai'> | undefined
  remote: HandlersOf<'remote'> | undefined
}

// The compiler has matched handlers and argument rules with the table of operations, where both were declared.
// Here they are looked up by name, which it can't follow.
type ByName<T> = Record<string, Record<string, T | undefined> | undefined>
type Run = (args: readonly unknown[]) => unknown

function handlerOf({ group, method }: PlacedOperation, handlers: Handlers) {
  const service = (handlers as ByName<(...args: unknown[]) => unknown>)[group]
  return service?.[method]?.bind(service)
}

function argumentReader({ group, method }: PlacedOperation): (args: readonly unknown[]) => readonly unknown[] {
  const rules = (PAYLOADS as ByName<readonly z.ZodType[]>)[group]?.[method]
  if (!rules) return () => []
  const payload = memoize(() => z.tuple(rules as [])) // most are never called in a session
  // Left out at the end of a call means missing here, and what a page adds reaches nobody.
  return (args) => payload().parse(rules.map((_, position) => args[position]))
}
