import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import type { UserAccount } from '../../shared/schemas/profile'
import type { CategoryLogger } from '../logging/Logger'
import { verifyPin } from './pinHash'
import { TaskChain } from './TaskChain'

const FREE_ATTEMPTS = 4
const FIRST_LOCK_MS = 30_000
const MAX_DOUBLINGS = 6

/** Checks PINs, and after several wrong ones in a row under a key refuses that key for growing periods. */
export class PinGuard {
  readonly #log: CategoryLogger
  /** In monotonic time: a computer that corrects its clock must not keep its engineer out for years. */
  readonly #failures = new Map<string, { count: number; lockedUntil: number }>()
  readonly #chains = new Map<string, TaskChain>()

  constructor(log: CategoryLogger) {
    this.#log = log
  }

  /** One job after another under a key: PINs sent at once would all see the same number of failures. */
  async inTurn<T>(lockKey: string, job: () => Promise<T>): Promise<T> {
    const chain = this.#chains.get(lockKey) ?? new TaskChain()
    this.#chains.set(lockKey, chain)
    try {
      return await chain.run(job)
    } finally {
      if (chain.isIdle) this.#chains.delete(lockKey)
    }
  }

  /**
   * Yields which of the users the PIN belongs to. To be called in turn. Who only asks keeps the wrong ones of before: with one
   * PIN that he knows he could guess at the others without end.
   */
  async find(
    users: readonly UserAccount[],
    pin: string | undefined,
    lockKey: string,
    { maxLockMs = Number.POSITIVE_INFINITY, onlyAsks = false } = {},
  ): Promise<IpcResult<UserAccount>> {
    const { count, lockedUntil } = this.#failures.get(lockKey) ?? { count: 0, lockedUntil: 0 }
    const waitMs = lockedUntil - performance.now()
    if (waitMs > 0) return fail('PERMISSION_DENIED', `Too many wrong PINs; try again in ${Math.ceil(waitMs / 1000)} s`)
    for (const user of users) {
      if (!pin || !user.pinHash || !(await verifyPin(pin, user.pinHash))) continue
      if (!onlyAsks) this.#failures.delete(lockKey)
      return ok(user)
    }
    const failures = count + 1
    this.#failures.set(lockKey, { count: failures, lockedUntil: this.#lockedUntil(failures, maxLockMs) })
    this.#log.warn('User switch rejected: bad PIN', { userId: users.map(({ id }) => id).join(', '), failures })
    return fail('PERMISSION_DENIED', 'Incorrect PIN')
  }

  #lockedUntil(failures: number, maxLockMs: number): number {
    if (failures <= FREE_ATTEMPTS) return 0
    const doublings = Math.min(MAX_DOUBLINGS, failures - FREE_ATTEMPTS - 1)
    return performance.now() + Math.min(FIRST_LOCK_MS * 2 ** doublings, maxLockMs)
  }
}
