/*
 * Builds a working tablet server in a temporary folder, for tests to talk to over real
 * connections. The options first become files, namely a config for tablets that are paired already
 * and one active profile, and the services are then made on top of them. The router needs the
 * server as one of its services and the server needs the router, so the two are joined last. What
 * comes back are the parts themselves, the growing records of what was logged, asked and saved,
 * and ways to connect a Tablet. Whoever opens an office has to await its `close`.
 */
import { randomInt } from 'node:crypto'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createDefaultProfile } from '../../../shared/defaults/profile'
import type { LogEntry } from '../../../shared/domain/logs'
import type { ParamValues } from '../../../shared/domain/params'
import { ok } from '../../../shared/ipc/results'
import { ADMIN_POLICY, type PermissionPolicy } from '../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../shared/schemas/profile'
import { type RemoteConfig, remoteConfigSchema } from '../../../shared/schemas/remote'
import { logSource, policyForCall } from '../../ipc/callContext'
import { type IpcDeps, registerIpc } from '../../ipc/registerIpc'
import { Logger } from '../../logging/Logger'
import { JsonFileStore } from '../../persistence/JsonFileStore'
import { ProfileRepository } from '../../persistence/ProfileRepository'
import { ConsoleStateCache } from '../../services/ConsoleStateCache'
import { MeterService } from '../../services/MeterService'
import { ParameterService } from '../../services/ParameterService'
import { ProfileService } from '../../services/ProfileService'
import { FakeConsole } from '../../services/testing/fakeConsole'
import { hashToken, type PairingRequest } from '../PairingDesk'
import { RemoteServer, type RemoteServerDeps } from '../RemoteServer'
import { limitTabletLines } from '../rateLimited'
import { Tablet } from './tablet'

export const userWith = (id: string, policy: Partial<PermissionPolicy> = {}): UserAccount => ({
  id,
  name: id.toUpperCase(),
  policy: { ...ADMIN_POLICY, ...policy },
})

/**
 * Whatever isn't named below goes to the RemoteServer behind the defaults, so a test can replace a
 * single dependency, such as `approve`.
 */
export interface OfficeOptions extends Partial<RemoteServerDeps> {
  /**
   * Laid over the default profile one level deep: a given field replaces the default one as a
   * whole. Leave `id` out, because 'p1' is made active whatever stands here.
   */
  profile?: Partial<Profile>
  /** Names of tablets that are paired already; the token of each is its name. */
  paired?: readonly string[]
  console?: ParamValues
}

/** The tablet server between real handlers, profiles and files; only the console and the people are played. */
export async function tabletOffice({ profile, paired = [], console = {}, ...deps }: OfficeOptions = {}) {
  const folder = await mkdtemp(join(tmpdir(), 'tablets-'))
  const entries: LogEntry[] = []
  const sinks = [{ write: (entry: LogEntry) => entries.push(entry) }]
  // The limit on tablets' lines holds here too: debug lines aside, a tablet gets 100 a minute, so
  // `entries` doesn't show a flood in full.
  const logger = new Logger({ sinks, level: 'debug', accepts: limitTabletLines() })
  const store = new JsonFileStore(logger.child('persistence'))
  const file = join(folder, 'remote.json')
  const port = await freePort()
  // For example, ['foh', 'stage'] gives device-0 and device-1, paired at 0 and 1. Only the hash is
  // stored, and `known('foh')` later sends the plain name as its token.
  const devices = paired.map((name, at) => ({
    id: `device-${at}`,
    name,
    tokenHash: hashToken(name),
    pairedAt: at,
  }))
  // Has to be on disk before the server loads its config. Without paired names no file is written,
  // and the server starts from nothing.
  if (paired.length > 0) await store.write(file, { schemaVersion: 1, enabled: true, port, devices })

  const repository = new ProfileRepository(store, join(folder, 'profiles'), join(folder, 'app-state.json'))
  await repository.save({ ...createDefaultProfile('p1', 'Show', 1), ...profile })
  await repository.setActiveId('p1')
  const dialogs = { openJson: async () => undefined, saveJson: async () => undefined }
  const profiles = new ProfileService(repository, dialogs, logger.child('user'), '1.2.3')
  await profiles.init()

  const desk = new FakeConsole('S1', console)
  const driver = desk.createDriver()
  const cache = new ConsoleStateCache()
  // Takes a function and not the policy itself, so that a profile or user activated later isn't
  // shut out by a value fixed here.
  const policy = policyForCall(() => profiles.activePolicy())
  const params = new ParameterService({ driver }, cache, policy, logger.child('user'))
  const meters = new MeterService(logger.child('app'))

  const questions: PairingRequest[] = []
  const saves: RemoteConfig[] = []
  const server = new RemoteServer({
    log: logger.child('connection'),
    loadConfig: () => store.readOptional(file, remoteConfigSchema),
    saveConfig: async (config) => {
      // Noted before the write, so `saves` holds the config even if the file can't be written.
      saves.push(config)
      await store.write(file, config)
    },
    profiles,
    meters,
    getValue: (key) => cache.get(key),
    // `push` yields the new length, which is at least 1, so the answer is yes each time. A test
    // that passes its own `approve` finds `questions` empty.
    approve: async (question) => questions.push(question) > 0,
    rendererDir: folder,
    macName: () => 'Stage Mac',
    hostNames: () => ['stage-mac.local'],
    localAddresses: () => ['10.0.0.5'],
    appVersion: '1.2.3',
    bindHost: '127.0.0.1',
    platform: 'darwin',
    ...deps,
  })

  /** Services that no test here is about. */
  const idle = new Proxy({}, { get: () => () => ok() })
  const others = [
    'emulator',
    'scenes',
    'patchLists',
    'externalBypass',
    'linked',
    'audioRouter',
    'library',
    'streamDeck',
  ]
  const router = registerIpc(
    {
      ...Object.fromEntries([...others, 'messages', 'updates', 'ring'].map((name) => [name, idle])),
      appInfo: { name: 'Corvane', version: '1.2.3', platform: 'darwin', runtime: '', userDataPath: folder },
      cache,
      caller: logSource,
      connection: { driver, getState: () => ({ status: 'connected' }), onState: () => {}, onSession: () => {} },
      logger,
      meters,
      params,
      policy,
      profiles,
      remote: server,
    } as unknown as IpcDeps,
    () => [],
  )
  server.attachRouter(router)

  return {
    cache,
    desk,
    entries,
    meters,
    port,
    profiles,
    /** What the computer's user has been asked. */
    questions,
    repository,
    saves,
    server,
    // The data of the entries with exactly this message, oldest first, and undefined for one that
    // was logged without data.
    logged: (message: string) => entries.filter((entry) => entry.message === message).map(({ data }) => data),
    readFile: () => readFile(file, 'utf8'),
    known: (name: string) => Tablet.known(port, name),
    open: () => Tablet.open(port),
    // The order matters: the server may still save while it ends, and the store has to finish
    // writing before its folder goes.
    async close() {
      await server.dispose()
      await store.flush()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

export type TabletOffice = Awaited<ReturnType<typeof tabletOffice>>

/** Below those that systems hand out by themselves: another test would get it before the server listens there. */
export async function freePort(): Promise<number> {
  for (;;) {
    // The upper bound is exclusive, so this gives 20000 to 31999.
    const port = randomInt(20_000, 32_000)
    const probe = createServer()
    const isFree = await new Promise<boolean>((resolve) => {
      probe.once('error', () => resolve(false)).listen(port, '127.0.0.1', () => resolve(true))
    })
    if (!isFree) continue
    // The probe has to let go of the port before the server can listen there.
    await new Promise((resolve) => probe.close(resolve))
    return port
  }
}
