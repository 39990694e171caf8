import { setTimeout as sleep } from 'node:timers/promises'
import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import type { ParameterService } from './ParameterService'

interface HeldButtonsDeps {
  connection: {
    readonly driver: Pick<ConsoleDriver, 'verifyWrites'> | undefined
    onSession(listener: (driver: unknown) => void): void
    onLeave(listener: () => void): void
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
  /** Let go, but the console may still have them down: it was away, or has not said yet that it took the release. */
  readonly #owed = new Map<string, Release>()

  constructor(deps: HeldButtonsDeps) {
    this.#deps = deps
    deps.connection.onSession((driver) => {
      if (driver) for (const release of [...this.#owed.values()]) void this.#letGo(release)
    })
    deps.connection.onLeave(() => this.#leaveNoneDown())
  }

  press(key: ParamKey, down: ParamValue, up: ParamValue): IpcResult<void> {
    const holder = this.#deps.caller()
    if (holder.aborted) return GONE
    const policy = this.#deps.policy()
    const pressed = this.#deps.params.set([{ key, value: down }], false)
    if (!pressed.ok) return pressed
    const release = { change: { key, value: up }, policy, serial: this.#deps.serial() }
    this.#owed.delete(buttonOf(release))
    this.#heldBy(holder).set(key, release)
    return ok()
  }

  /** Two buttons of one page for the same key are one: the first that is let go releases both. */
  release(key: ParamKey): void {
    const buttons = this.#held.get(this.#deps.caller())
    const release = buttons?.get(key)
    buttons?.delete(key)
    if (release) void this.#letGo(release)
    // The press was refused, and the page shows the release of it.
    else this.#deps.cache.repeat([key])
  }

  /**
   * Nobody at the next console would see that a microphone is open on this one, nor could close it. Nor can anybody ask
   * any more whether a release has arrived, so that one lost datagram must not matter.
   */
  #leaveNoneDown(): void {
    const serial = this.#deps.serial()
    const releases = [...this.#owed.values()].filter((release) => release.serial === serial)
    for (const buttons of this.#held.values()) {
      for (const [key, release] of buttons) {
        if (release.serial !== serial) continue
        buttons.delete(key)
        releases.push(release)
      }
    }
    for (const { change, policy } of releases) this.#deps.params.set([change, change, change], false, policy)
  }

  async #letGo(release: Release): Promise<void> {
    const { connection, params, serial } = this.#deps
    const { change, policy } = release
    const button = buttonOf(release)
    this.#owed.set(button, release)
    const { driver } = connection
    // On another console somebody else may hold it: this one waits until its own is back.
    if (!driver || serial() !== release.serial) return
    params.set([change], false, policy)
    // One lost datagram would leave the microphone open. While the press still echoes, it would pass for another's.
    await sleep(ECHO_MS)
    if (this.#owed.get(button) === release) await driver.verifyWrites([change])
    // When the link was lost meanwhile, nobody knows whether the console has heard of it.
    if (connection.driver === driver && this.#owed.get(button) === release) this.#owed.delete(button)
  }

  #heldBy(holder: AbortSignal): Map<ParamKey, Release> {
    const known = this.#held.get(holder)
    if (known) return known
    const buttons = new Map<ParamKey, Release>()
    this.#held.set(holder, buttons)
    holder.addEventListener('abort', () => {
      this.#held.delete(holder)
      for (const release of buttons.values()) void this.#letGo(release)
    })
    return buttons
  }
}

/** The talkback of one console is not that of another. */
const buttonOf = ({ change, serial }: Release): string => `${serial} ${change.key}`

const ECHO_MS = 300

/** A press that waited for its turn so long would be released by nobody. */
const GONE = fail('CONFLICT', 'Whoever pressed it has gone')
