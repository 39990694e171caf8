import type { PatchList, SavePatchListRequest } from '../../shared/domain/patchLists'
import { fail, type IpcFailure, type IpcResult, ok } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import { createId } from '../../shared/utils/createId'
import type { CategoryLogger } from '../logging/Logger'
import type { PatchListRepository } from '../persistence/PatchListRepository'
import { refuseWithout } from './refuseWithout'

/** Keeps the input lists. Applying one to a console is an ordinary change of parameters. */
export class PatchListService {
  readonly #repository: PatchListRepository
  readonly #log: CategoryLogger
  readonly #policy: () => PermissionPolicy
  readonly #now: () => number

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

  async save(request: SavePatchListRequest): Promise<IpcResult<PatchList>> {
    const refusal = this.#refuse()
    if (refusal) return refusal
    const name = request.name.trim()
    if (!name) return fail('VALIDATION', 'A patch list needs a name')
    const existing = request.id === undefined ? undefined : await this.#repository.get(request.id)
    if (request.id !== undefined && !existing) return fail('NOT_FOUND', 'That patch list no longer exists')

    const now = this.#now()
    const notes = request.notes?.trim()
    const list: PatchList = {
      id: request.id ?? createId(),
      name,
      ...(notes && { notes }),
      createdAt: existing?.createdAt ?? now,
      updatedAt: now,
      lines: request.lines.map((line) => ({ name: line.name.trim(), phantom: line.phantom })),
    }
    await this.#repository.save(list)
    this.#log.info('Patch list saved', { id: list.id, lines: list.lines.length })
    return ok(list)
  }

  async delete(id: string, confirmed: boolean): Promise<IpcResult<void>> {
    const refusal = this.#refuse()
    if (refusal) return refusal
    if (!confirmed) return fail('VALIDATION', 'Deleting a patch list must be confirmed')
    await this.#repository.remove(id)
    this.#log.info('Patch list deleted', { id })
    return ok()
  }

  #refuse(): IpcFailure | undefined {
    return refuseWithout(['scenes.manage'], this.#policy(), this.#log, 'Denied patch list action')
  }
}
