/*
 * Keeps at most one launch and one stop of the emulator process under way, and tells listeners
 * each state it enters. A start forks a child and waits for its first decisive event: a report,
 * its exit or the timeout. Calls that come meanwhile share the promise of the running launch or
 * stop, and a start that meets a stop waits until that is over. The current child doubles as a
 * filter: events of a child that is no longer the current one are ignored. Failures to start
 * arrive as states, not as rejections.
 */
import { EMULATOR_TARGET, type EmulatorState } from '../../shared/domain/console'
import type { EmulatorCommand, EmulatorReport } from '../../shared/domain/emulatorMessages'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import type { CategoryLogger } from '../logging/Logger'

const EMULATOR_REVIVE_INTERVAL_MS = 10_000

/** The part of a utility process that is needed here. */
export interface EmulatorProcess {
  on(event: 'message', listener: (message: unknown) => void): unknown
  on(event: 'exit', listener: (code: number) => void): unknown
  postMessage(message: EmulatorCommand): void
  kill(): unknown
}

interface EmulatorServiceDeps {
  fork: () => EmulatorProcess
  log: CategoryLogger
  startTimeoutMs?: number
  stopTimeoutMs?: number
  /** Any steady clock, in ms. */
  now?: () => number
}

/** Runs the simulated console in a process of its own, or finds that somebody else runs one. */
export class EmulatorService {
  readonly #deps: Required<EmulatorServiceDeps>
  readonly #states = new Emitter<EmulatorState>()
  #state: EmulatorState = { status: 'stopped' }
  #child: EmulatorProcess | undefined
  #starting: Promise<EmulatorState> | undefined
  #startTimer: NodeJS.Timeout | undefined
  #stopping: Promise<EmulatorState> | undefined
  /**
   * Holds `revive` back until somebody calls `start` again.
   */
  #stoppedByUser = false
  /**
   * Minus infinity lets the first revival through, whatever the clock reads.
   */
  #revivedAt = Number.NEGATIVE_INFINITY

  constructor(deps: EmulatorServiceDeps) {
    // The defaults come first, so that given values win.
    this.#deps = { startTimeoutMs: 10_000, stopTimeoutMs: 2000, now: () => performance.now(), ...deps }
  }

  getState(): EmulatorState {
    return this.#state
  }

  onState(listener: (state: EmulatorState) => void): Unsubscribe {
    return this.#states.on(listener)
  }

  async start(): Promise<EmulatorState> {
    this.#stoppedByUser = false
    // An emulator that is being stopped still counts as running.
    while (this.#stopping) await this.#stopping
    // The user may have stopped it again during the wait above; the later call wins.
    if (this.#stoppedByUser || this.#state.status === 'running') return this.#state
    this.#starting ??= this.#launch()
    return this.#starting
  }

  /** Brings the emulator back while the application keeps looking for it, unless the user has stopped it. */
  revive(): void {
    const { status } = this.#state
    if (status === 'running' || status === 'starting' || this.#stoppedByUser) return
    const now = this.#deps.now()
    if (now - this.#revivedAt < EMULATOR_REVIVE_INTERVAL_MS) return
    // Counted from the attempt, not from its success, so a start that fails at once is not
    // repeated at every call.
    this.#revivedAt = now
    this.#deps.log.info('Emulator not answering; starting one')
    void this.start()
  }

  async stop(): Promise<EmulatorState> {
    this.#stoppedByUser = true
    this.#stopping ??= this.#end()
    return this.#stopping
  }

  /** Ends the emulator at once, with the application. */
  dispose(): void {
    this.#stoppedByUser = true
    // Without this the timer could still fire and report a failed start after the end.
    clearTimeout(this.#startTimer)
    this.#killChild()
  }

  async #launch(): Promise<EmulatorState> {
    this.#setState({ status: 'starting' })
    const outcome = await this.#runChild()
    clearTimeout(this.#startTimer)
    // Runs after an await even when `fork` throws at once, so `start` has stored the promise by
    // then. Left in place, it would give every later start this old outcome.
    this.#starting = undefined
    return this.#setState(outcome)
  }

  /** Completes when the child has started or can't any more. */
  #runChild(): Promise<EmulatorState> {
    const { fork, log, startTimeoutMs } = this.#deps
    return new Promise((resolve) => {
      const giveUp = (state: EmulatorState) => {
        // Killing comes first, so that the child's exit is ignored and can't replace the state
        // given here.
        this.#killChild()
        resolve(state)
      }
      this.#startTimer = setTimeout(
        () => giveUp({ status: 'failed', error: 'The emulator did not start in time' }),
        startTimeoutMs,
      )

      let child: EmulatorProcess
      try {
        child = fork()
      } catch (error) {
        return resolve({ status: 'failed', error: errorText(error) })
      }
      // Set before the listeners are attached, since they compare their child with it.
      this.#child = child

      child.on('message', (message) => {
        const report = message as EmulatorReport | undefined
        // A 'ready' that arrives after the timeout, for example, must not count any more.
        if (child !== this.#child) return
        if (report?.type === 'ready') {
          log.info('Emulator started', { host: EMULATOR_TARGET.host, port: EMULATOR_TARGET.port })
          resolve({ status: 'running' })
        } else if (report?.type === 'failed' && report.code === 'EADDRINUSE') {
          log.info('Emulator ports already in use; using the emulator already running')
          giveUp({ status: 'external' })
        } else if (report?.type === 'failed') {
          log.warn('Emulator could not start', { error: report.message })
          giveUp({ status: 'failed', error: report.message || 'The emulator could not start' })
        }
      })

      child.on('exit', (code) => {
        if (child !== this.#child) return
        this.#child = undefined
        // The same exit means three things: during a start it fails the start, during a stop it is
        // expected and `#end` sets the state, and otherwise the emulator ended by itself.
        if (this.#starting) {
          resolve({ status: 'failed', error: `The emulator exited before it started (code ${code})` })
        } else if (!this.#stopping) {
          log.warn('Emulator stopped unexpectedly', { code })
          this.#setState({ status: 'stopped' })
        }
      })
    })
  }

  async #end(): Promise<EmulatorState> {
    // Lets a running start finish first, so that its child can be asked to stop. Even with no
    // start this await yields once, so `#stopping` is stored before it is cleared below.
    await this.#starting
    const child = this.#child
    if (child) {
      await this.#askToStop(child)
      this.#child = undefined
      this.#deps.log.info('Emulator stopped')
    }
    // If this stayed set, the loop in `start` would never end.
    this.#stopping = undefined
    // Somebody else's emulator goes on running, so 'external' stays; a failed start becomes
    // 'stopped'.
    return this.#state.status === 'external' ? this.#state : this.#setState({ status: 'stopped' })
  }

  #askToStop(child: EmulatorProcess): Promise<void> {
    return new Promise((gone) => {
      // After the kill the stop completes without waiting for the exit.
      const timer = setTimeout(() => {
        this.#killChild()
        gone()
      }, this.#deps.stopTimeoutMs)
      child.on('exit', () => {
        clearTimeout(timer)
        gone()
      })
      child.postMessage({ type: 'stop' })
    })
  }

  /** Forgets the child first: its exit is no news then. */
  #killChild(): void {
    const child = this.#child
    // Also makes a second call harmless, as there is no child left to kill.
    this.#child = undefined
    child?.kill()
  }

  #setState(state: EmulatorState): EmulatorState {
    this.#state = state
    this.#states.emit(state)
    return state
  }
}
