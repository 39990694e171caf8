import { setTimeout as sleep } from 'node:timers/promises'
import { isFaderOrMute, type ParamChange, type ParamKey } from '../../../shared/domain/params'
import { SCENE_CUT_OFF, type SceneScope } from '../../../shared/domain/scenes'
import { fail, type IpcFailure, type IpcResult, ok } from '../../../shared/ipc/results'
import { mayLoadConsoleScenes, type PermissionPolicy } from '../../../shared/permissions/permissions'
import type { ConsoleDriver } from '../../protocol/consoleDriver'
import { JUST_LOADED } from '../ConsoleLibraryService'
import type { ConsoleSetter, SetReport, SettableConnection } from '../ConsoleSetter'
import { reachIdleInputs } from './idleInputs'
import type { SceneShare } from './SceneShare'
import { isSetByHand, type OnAnswered, type UnfinishedScene } from './UnfinishedScene'
import type { SceneOnItsWay } from './UnfinishedSceneNote'

export interface SceneWriterDeps {
  connection: Pick<SettableConnection, 'driver'> & {
    /** Asks the console, since what we hold could be another's or out of date. */
    isStillThere(): Promise<boolean>
  }
  setter: ConsoleSetter
  unfinished: UnfinishedScene
  share: SceneShare
  /** Of whoever the current call is for. */
  policy: () => PermissionPolicy
}

/** Of the values asked for. */
export interface Application {
  changed: number
  skipped: number
  leftToHands: SetReport['leftToHands']
  verified: SetReport['verified']
}

/** Sets the console to a scene, and knows whether it has taken it. */
export class SceneWriter {
  readonly #connection: SceneWriterDeps['connection']
  readonly #setter: ConsoleSetter
  readonly #unfinished: UnfinishedScene
  readonly #share: SceneShare
  readonly #policy: () => PermissionPolicy

  constructor({ connection, setter, unfinished, share, policy }: SceneWriterDeps) {
    this.#connection = connection
    this.#setter = setter
    this.#unfinished = unfinished
    this.#share = share
    this.#policy = policy
  }

  async apply(
    driver: ConsoleDriver,
    { changes, ...scene }: SceneOnItsWay,
    scope: SceneScope,
    askedAt: number,
  ): Promise<IpcResult<Application>> {
    // Otherwise it would count as begun in a session that has heard nothing of it.
    if (this.#connection.driver !== driver) return CONNECTION_LOST
    const due = this.#share.due(changes, this.#share.permitted(changes, scope))
    // Half a scene stays half when a musician loads his own mix over it.
    const isOfAll = mayLoadConsoleScenes(this.#policy())
    if (!isOfAll) this.#unfinished.decided(due)
    const onVerified = isOfAll ? await this.#unfinished.begin({ ...scene, changes: due }, askedAt) : undefined
    // A console that falls silent here may never answer: by then the scene is known as begun.
    await reachIdleInputs(driver, due)
    const set = await this.#set(driver, due, askedAt, onVerified)
    if (!set.ok) return set
    const { changed, taken, leftToHands, verified } = set.value
    return ok({ changed, skipped: changes.length - taken, leftToHands, verified })
  }

  /** A console that went dead a moment ago takes nothing, and tells nobody: only its answer makes this a success. */
  async #set(
    driver: ConsoleDriver,
    changes: readonly ParamChange[],
    askedAt: number,
    onVerified?: OnAnswered,
  ): Promise<IpcResult<SetReport>> {
    const startedAt = performance.now()
    const report = await this.#setter.set(driver, changes, askedAt)
    // Answered before, the question would tell nothing of what is still to leave.
    await driver.allSent()
    const isThere = (await this.#connection.isStillThere()) && this.#connection.driver === driver
    if (isThere && (!report || report.overruled.aborted)) {
      // What came in after the console's own scene stands beside it: a microphone may be open that neither of them opens.
      void driver.verifyWrites(changes, { rounds: 0 }).then(onVerified)
      return JUST_LOADED
    }
    if (isThere && report) {
      const verified = report.verified.then((missed) => {
        if (this.#connection.driver !== driver) {
          // It has gone before it could answer: a mute that was lost on its way is shown, but not there.
          const heard = changes.filter(({ key }) => isFaderOrMute(key))
          return this.#setter.takeBack(driver, heard, askedAt)
        }
        this.#setter.tellMissed(driver, missed)
        return missed
      })
      void verified.then(onVerified)
      // Away for a moment, it may have got next to nothing yet.
      if (driver.wasSilentSince(startedAt)) await this.#setter.hasArrived()
      return this.#connection.driver === driver ? ok({ ...report, verified }) : this.#cutOff()
    }
    this.#setter.takeBack(driver, changes, askedAt)
    // Sent once the console is back, the rest would open what somebody has closed there meanwhile: he is asked first.
    this.#setter.cancelVerification()
    const missed = await this.#missingOnceBack(driver, changes, askedAt)
    onVerified?.(missed)
    this.#setter.tellMissed(driver, missed)
    if (!report || this.#connection.driver !== driver) return this.#cutOff()
    return missed.length > 0 ? cutShort(missed.length) : ok(report)
  }

  /**
   * For a console that is back before its session has ended; otherwise the next session finds it out. Whoever reads that a
   * scene has failed though all of it is there would load it over what he has changed since.
   */
  async #missingOnceBack(
    driver: ConsoleDriver,
    changes: readonly ParamChange[],
    askedAt: number,
  ): Promise<readonly ParamKey[]> {
    while (this.#connection.driver === driver && !(await this.#connection.isStillThere())) await sleep(LOOK_AGAIN_MS)
    const due = changes.filter(({ key }) => !isSetByHand(key, driver, askedAt))
    return driver.verifyWrites(due, { rounds: 0 })
  }

  #cutOff(): IpcFailure {
    return mayLoadConsoleScenes(this.#policy()) ? fail('NOT_CONNECTED', SCENE_CUT_OFF) : CONNECTION_LOST
  }
}

const LOOK_AGAIN_MS = 250

export const CONNECTION_LOST = fail(
  'NOT_CONNECTED',
  'The console stopped answering before everything was written; try again when it is back',
)

export const settings = (count: number) => (count === 1 ? 'One setting' : `${count} settings`)

const cutShort = (missing: number) =>
  fail('NOT_CONNECTED', `The console stopped answering for a moment. ${settings(missing)} did not arrive; try again`)
