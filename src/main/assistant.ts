/*
 * Joins the assistant to the desk's services. Much of what it hands over is functions that look at
 * the cache, the driver or the active profile when they are called, so a new connection or another
 * profile needs no new assistant. The stored key passes through the system's encryption on its way
 * to the file and back.
 */
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { app, safeStorage } from 'electron'
import { liveSerial } from '../shared/domain/connection'
import { hostKindOf } from '../shared/ipc/tabletProtocol'
import type { PermissionPolicy } from '../shared/permissions/permissions'
import { AiKeyStore, type KeyCrypto } from './ai/AiKeyStore'
import { AiService } from './ai/AiService'
import { createClaudeClient, verifyClaudeKey } from './ai/claudeClient'
import type { ConsoleServices } from './consoleServices'
import type { CategoryLogger } from './logging/Logger'
import type { ProfileService } from './services/ProfileService'
import { reachIdleInputs } from './services/scenes/idleInputs'
import { statusLines } from './statusLines'

/**
 * The longest wait, in milliseconds, for library.refresh(). The race ends with whichever settles
 * first; a slower refresh isn't stopped but goes on by itself.
 */
const SCENE_LOOK_MS = 500

interface AssistantDeps {
  folder: string
  desk: ConsoleServices
  profiles: ProfileService
  /** The rights of whoever the current call is for. */
  policy: () => PermissionPolicy
  log: CategoryLogger
}

export function createAssistant({ folder, desk, profiles, policy, log }: AssistantDeps): AiService {
  const { cache, connection, library, linked, patchLists, scenes, scenesLoaded, setConfirmed } = desk
  const serial = () => liveSerial(connection.getState())
  return new AiService({
    keys: new AiKeyStore(join(folder, 'claude-key.bin'), secureTexts),
    makeClient: createClaudeClient,
    verifyKey: process.env.CORVANE_TEST_AI === 'refuse' ? refuseKey : verifyClaudeKey,
    // Without a driver the list is empty, which spares the assistant a case of its own for a
    // missing console.
    descriptors: () => connection.driver?.getDescriptors() ?? [],
    value: (key) => cache.get(key),
    switchedAt: (key) => cache.switchedAt(key),
    topology: () => cache.getTopology(),
    policy,
    serial,
    hostKind: hostKindOf(process.platform),
    scenesLoaded,
    // A console that has fallen silent is told from its answer to the changes.
    lookForScene: () => Promise.race([library.refresh(), sleep(SCENE_LOOK_MS)]),
    reachInputs: async (changes) => connection.driver && reachIdleInputs(connection.driver, changes),
    setConfirmed,
    actions: {
      scenes,
      library,
      patchLists,
      linked,
      serial,
      // Put together afresh at each call, so that policy() answers for whoever is asking at that
      // moment.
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

/** Without a keyring, Linux encrypts with a password that everybody can read in Electron's source. */
const secureTexts: KeyCrypto = {
  // The storage backend is asked for on Linux alone, and only once encryption counts as available;
  // 'basic_text' there makes the answer false.
  isEncryptionAvailable: async () =>
    (await safeStorage.isAsyncEncryptionAvailable()) &&
    (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text'),
  encryptString: (text) => safeStorage.encryptStringAsync(text),
  // The system answers with an object around the text; callers get the bare text.
  decryptString: async (bytes) => (await safeStorage.decryptStringAsync(bytes)).result,
}

/** Lets tests see a refusal without the service. */
async function refuseKey(): Promise<never> {
  // The status is put on the error by hand: 401 is HTTP's answer to a key that isn't accepted.
  throw Object.assign(new Error('refused (test)'), { status: 401 })
}
