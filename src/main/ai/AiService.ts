import type { ConsoleTopology } from '../../shared/domain/console'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue } from '../../shared/domain/params'
import type { AiStatus } from '../../shared/ipc/records'
import { fail, type IpcFailure, type IpcResult } from '../../shared/ipc/results'
import type { PermissionPolicy } from '../../shared/permissions/permissions'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleLibraryService } from '../services/ConsoleLibraryService'
import type { LinkedDeskService } from '../services/LinkedDeskService'
import type { PatchListService } from '../services/PatchListService'
import type { SceneService } from '../services/SceneService'
import type { AiKeyStore } from './AiKeyStore'

export interface AiServiceDeps {
  keys: AiKeyStore
  /** Of the connected console. */
  descriptors(): ParamDescriptor[]
  value(key: ParamKey): ParamValue | undefined
  topology(): ConsoleTopology | undefined
  /** Of whoever the current call is for. */
  policy(): PermissionPolicy
  write(changes: readonly ParamChange[]): IpcResult<void>
  /** Yields the keys that the console has not taken. */
  verify(written: readonly ParamChange[]): Promise<ParamKey[]>
  actions: {
    scenes: SceneService
    library: ConsoleLibraryService
    patchLists: PatchListService
    linked: LinkedDeskService
    /** What is connected, and who asks, a line each. */
    status(): string[]
  }
  log: CategoryLogger
}

/** This version has no assistant. */
export class AiService {
  constructor(_deps: AiServiceDeps) {}

  status(): AiStatus {
    return { configured: false, model: '' }
  }

  async setKey(_key: string): Promise<IpcResult<AiStatus>> {
    return UNAVAILABLE
  }

  async clearKey(): Promise<AiStatus> {
    return this.status()
  }

  async ask(_caller: string, _conversation: string, _text: string): Promise<IpcFailure> {
    return UNAVAILABLE
  }

  async apply(_caller: string, _proposalId: string): Promise<IpcFailure> {
    return UNAVAILABLE
  }

  async undo(_caller: string, _proposalId: string): Promise<IpcFailure> {
    return UNAVAILABLE
  }

  reset(_caller: string, _conversation: string): void {}
}

const UNAVAILABLE = fail('NOT_FOUND', 'The assistant is not available in this version of Corvane.')
