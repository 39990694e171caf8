import { join } from 'node:path'
import { app, safeStorage } from 'electron'
import type { PermissionPolicy } from '../shared/permissions/permissions'
import { AiKeyStore } from './ai/AiKeyStore'
import { AiService } from './ai/AiService'
import type { ConsoleServices } from './consoleServices'
import type { CategoryLogger } from './logging/Logger'
import type { ProfileService } from './services/ProfileService'
import { statusLines } from './statusLines'

export interface AssistantDeps {
  folder: string
  desk: ConsoleServices
  profiles: ProfileService
  /** The rights of whoever the current call is for. */
  policy: () => PermissionPolicy
  log: CategoryLogger
}

export async function createAssistant({ folder, desk, profiles, policy, log }: AssistantDeps): Promise<AiService> {
  const { cache, connection, library, linked, params, patchLists, scenes } = desk
  const keys = new AiKeyStore(join(folder, 'claude-key.bin'), safeStorage)
  await keys.load()
  return new AiService({
    keys,
    descriptors: () => connection.driver?.getDescriptors() ?? [],
    value: (key) => cache.get(key),
    topology: () => cache.getTopology(),
    policy,
    write: (changes) => params.set(changes, false),
    verify: (written) => scenes.setter.verify(written),
    actions: {
      scenes,
      library,
      patchLists,
      linked,
      status: () =>
        statusLines({
          connection: connection.getState(),
          version: app.getVersion(),
          profile: profiles.getActive(),
          policy: policy(),
        }),
    },
    log,
  })
}
