/*
 * Answers the pages' calls about console parameters by passing them to the services in `deps`.
 * Writes and touches go to `params`, `buttons` and `setConfirmed`; values and topology come from
 * the cache, descriptors from the driver of the current session. What a service gives as a plain
 * value is wrapped in ok(), while a service that already answers with a result is returned as it
 * is. Events run the other way: a page's `emit` is handed to the cache or follows the driver from
 * session to session.
 */
import type { ConsoleTopology } from '../../shared/domain/console'
import type { ParamChange, ParamChangeBatch, ParamKey, ParamValue, ParamValues } from '../../shared/domain/params'
import type { ConfirmedWrite } from '../../shared/ipc/records'
import { type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { Answer, HandlersOf } from './handlers'

export interface ParamsDeps {
  connection: {
    readonly driver?: ConsoleDriver | undefined
    onSession(listener: (driver: ConsoleDriver | undefined) => void): void
  }
  cache: {
    getTopology(): ConsoleTopology | undefined
    snapshot(): ParamValues
    isFromOfflineCache(): boolean
    onBatch(listener: (batch: ParamChangeBatch) => void): void
  }
  params: {
    set(changes: readonly ParamChange[], fast: boolean): IpcResult<void>
    beginTouch(keys: readonly ParamKey[], seen?: readonly ParamChange[]): void
    endTouch(keys: readonly ParamKey[]): void
  }
  setConfirmed(changes: readonly ParamChange[]): Answer<ConfirmedWrite>
  buttons: {
    press(key: ParamKey, down: ParamValue, up: ParamValue): Promise<IpcResult<void>>
    release(key: ParamKey): IpcResult<void>
  }
  externalBypass: {
    get(): Promise<ParamKey[]>
    add(keys: readonly ParamKey[]): Answer<void>
    clear(): Answer<void>
  }
  /** Whose rights the current call has. */
  policy(): PermissionPolicy
}

export function paramsHandlers(deps: ParamsDeps): HandlersOf<'params'> {
  const { buttons, connection, cache, params, externalBypass, policy, setConfirmed } = deps

  /** A held key ignores what the console reports, so nobody may hold what they can't write. */
  const writable = (keys: readonly ParamKey[]) => keys.filter(writableBy(policy()))

  return {
    set: (changes) => params.set(changes, false),
    setConfirmed,
    // The braces drop the result of `params.set`, so a refused fast change isn't reported to the
    // page by this call.
    setFast: (changes) => {
      params.set(changes, true)
    },
    // `seen` goes through unfiltered, so it may speak of keys that are no longer in the first
    // list.
    beginTouch: (keys, seen) => params.beginTouch(writable(keys), seen),
    endTouch: (keys) => params.endTouch(writable(keys)),
    press: (key, down, up) => buttons.press(key, down, up),
    release: (key) => buttons.release(key),
    getSnapshot: () =>
      ok({ topology: cache.getTopology(), values: cache.snapshot(), fromCache: cache.isFromOfflineCache() }),
    // Without a driver the answer is an empty list, not a failure.
    getDescriptors: () => ok(connection.driver?.getDescriptors() ?? []),
    getBypassedInserts: async () => ok(await externalBypass.get()),
    addBypassedInserts: (keys) => externalBypass.add(keys),
    clearBypassedInserts: () => externalBypass.clear(),
    onChanges: (emit) => cache.onBatch(emit),
    onDescriptorsChanged: (emit) => {
      // Belongs to the driver of the latest session. It is called before the next driver is
      // subscribed to, or a page would go on hearing the old one. When the session ends, the
      // driver is undefined and so is `stop`, which keeps the same subscription from being ended
      // twice.
      let stop: Unsubscribe | undefined
      connection.onSession((driver) => {
        stop?.()
        stop = driver?.onDescriptorsChanged(emit)
      })
    },
  }
}
