import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { type IpcResult, ok } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import type { ParameterService } from './ParameterService'

export interface HeldButtonsDeps {
  connection: {
    readonly driver: Pick<ConsoleDriver, 'verifyWrites'> | undefined
    onSession(listener: (driver: unknown) => void): void
  }
  cache: Pick<ConsoleStateCache, 'repeat'>
  params: Pick<ParameterService, 'set'>
  policy: () => PermissionPolicy
  /** Of the connected console. */
  serial: () => string | undefined
  /** Ends when whoever makes the current call has gone: a tablet that lost its link, a window that closed or reloaded. */
  caller: () => AbortSignal
}

/** What is still to be written for a button that is down. */
interface Release {
  change: ParamChange
  /** As it was at the press: whoever has lost his rights meanwhile must not leave the microphone open. */
  policy: PermissionPolicy
  serial: string | undefined
}

/** Buttons that act while they are held, such as talkback. Whoever holds one and goes lets go of it. */
export class HeldButtons {
  readonly #deps: HeldButtonsDeps
  readonly #held = new Map<AbortSignal, Map<ParamKey, Release>>()
  /** Let go while the console was away, which still has them down. */
  readonly #owed = new Map<ParamKey, Release>()

  constructor(deps: HeldButtonsDeps) {
    this.#deps = deps
    deps.connection.onSession((driver) => {
      if (!driver) return
      const owed = [...this.#owed.values()]
      this.#owed.clear()
      for (const release of owed) this.#letGo(release)
    })
  }

  press(key: ParamKey, down: ParamValue, up: ParamValue): IpcResult<void> {
    const policy = this.#deps.policy()
    const pressed = this.#deps.params.set([{ key, value: down }], false)
    if (!pressed.ok) return pressed
    this.#owed.delete(key)
    const release = { change: { key, value: up }, policy, serial: this.#deps.serial() }
    this.#heldBy(this.#deps.caller()).set(key, release)
    return ok()
  }

  /** Two buttons of one page for the same key are one: the first that is let go releases both. */
  release(key: ParamKey): void {
    const buttons = this.#held.get(this.#deps.caller())
    const release = buttons?.get(key)
    buttons?.delete(key)
    if (release) this.#letGo(release)
    // The press was refused, and the page shows the release of it.
    else this.#deps.cache.repeat([key])
  }

  #letGo(release: Release): void {
    const { connection, params, serial } = this.#deps
    const { change, policy } = release
    const { driver } = connection
    if (!driver) {
      this.#owed.set(change.key, release)
      return
    }
    if (serial() !== release.serial) return // another console, on which somebody else may hold it
    params.set([change], false, policy)
    // One lost datagram would leave the microphone open.
    void driver.verifyWrites([change])
  }

  #heldBy(holder: AbortSignal): Map<ParamKey, Release> {
    const known = this.#held.get(holder)
    if (known) return known
    const buttons = new Map<ParamKey, Release>()
    this.#held.set(holder, buttons)
    holder.addEventListener('abort', () => {
      this.#held.delete(holder)
      for (const release of buttons.values()) this.#letGo(release)
    })
    return buttons
  }
}
