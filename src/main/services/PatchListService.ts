/*
 * Stores patch lists through the repository and tells listeners after each stored or removed one.
 * Saving and deleting go through one chain of tasks, so each reads what the one before it has
 * written, while reading the lists needs neither a turn nor a right. Refusals come back as failed
 * results; an error from the repository rejects the call instead, and then nothing is announced.
 */
import type { PatchList, SavePatchListRequest } from '../../shared/domain/patchLists'
import { fail, type IpcFailure, type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import { createId } from '../../shared/utils/createId'
import { Emitter } from '../../shared/utils/Emitter'
import { uniqueName } from '../../shared/utils/uniqueName'
import type { CategoryLogger } from '../logging/Logger'
import type { PatchListRepository } from '../persistence/PatchListRepository'
import { refuseWithout } from './refuseWithout'
import { TaskChain } from './TaskChain'

/** Keeps the input lists. Applying one to a console is an ordinary change of parameters. */
export class PatchListService {
  readonly #repository: PatchListRepository
  readonly #log: CategoryLogger
  readonly #policy: () => PermissionPolicy
  readonly #now: () => number
  /**
   * Carries no data, so a listener that wants the new lists has to ask for them.
   */
  readonly #changes = new Emitter<void>()
  /** Of two people who save at once, the second must find what the first has saved. */
  readonly #writes = new TaskChain()

  constructor(
    repository: PatchListRepository,
    log: CategoryLogger,
    policy: () => PermissionPolicy,
    now: () => number = Date.now,
  ) {
    this.#repository = repository
    this.#log = log
    this.#policy = policy
    this.#now = now
  }

  async list(): Promise<IpcResult<PatchList[]>> {
    return ok(await this.#repository.list())
  }

  onChanged(listener: () => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  save(request: SavePatchListRequest): Promise<IpcResult<PatchList>> {
    return this.#writes.run(async () => {
      // Checked when its turn comes, not when it was queued, so the policy of that moment decides.
      const refusal = this.#refuse()
      if (refusal) return refusal
      const name = request.name.trim()
      if (!name) return fail('VALIDATION', 'A patch list needs a name')
      const stored = request.id === undefined ? undefined : await this.#repository.get(request.id)
      // With editedFrom 5 and a stored updatedAt of 7, or a list deleted meanwhile, the edit
      // becomes a new list with its own id and a free name. Without editedFrom the stored list is
      // replaced.
      const isOvertaken = request.editedFrom !== undefined && stored?.updatedAt !== request.editedFrom
      const existing = isOvertaken ? undefined : stored
      // Reached only without editedFrom: an edit that names its starting state is kept as a new
      // list even when the old one is gone.
      if (request.id !== undefined && !existing && !isOvertaken)
        return fail('NOT_FOUND', 'That patch list no longer exists')

      const now = this.#now()
      const notes = request.notes?.trim()
      // If the stored updatedAt is 1000 and the clock says 900, the new one is 1001. Blank notes
      // leave the field out.
      const list: PatchList = {
        id: existing?.id ?? createId(),
        name: isOvertaken ? uniqueName(name, await this.#repository.list()) : name,
        ...(notes && { notes }),
        createdAt: existing?.createdAt ?? now,
        // Never twice the same: it tells one state of the list from the next.
        updatedAt: Math.max(now, (existing?.updatedAt ?? 0) + 1),
        lines: request.lines.map((line) => ({ name: line.name.trim(), phantom: line.phantom })),
      }
      // Written before it is announced, so that a listener who reads at once finds the new list.
      await this.#repository.save(list)
      this.#log.info('Patch list saved', { id: list.id, lines: list.lines.length })
      this.#changes.emit()
      return ok(list)
    })
  }

  delete(id: string, confirmed: boolean): Promise<IpcResult<void>> {
    return this.#writes.run(async () => {
      const refusal = this.#refuse()
      if (refusal) return refusal
      if (!confirmed) return fail('VALIDATION', 'Deleting a patch list must be confirmed')
      await this.#repository.remove(id)
      this.#log.info('Patch list deleted', { id })
      this.#changes.emit()
      return ok()
    })
  }

  #refuse(): IpcFailure | undefined {
    return refuseWithout(['scenes.manage'], this.#policy(), this.#log, 'Denied patch list action')
  }
}
