/*
 * Builds the services around a main console and a second, linked one, and ties them together with
 * callbacks. Both connections come from the same factory, but each has its own cache and its own
 * folder for offline copies. Several services need one another, so some closures name constants
 * declared further down; none of these may be called before those lines have run. The listeners
 * near the end keep apart what belongs to different consoles or scenes: they drop touches, stop
 * checks and flush the cache when the connection changes or the console loads a scene.
 */
import { join } from 'node:path'
import { type ConnectionState, liveSerial } from '../shared/domain/connection'
import { type ConnectionTarget, DEFAULT_WING_NATIVE_PORT, isEmulatorTarget } from '../shared/domain/console'
import { networkHint, onLocalNetwork } from '../shared/domain/network'
import type { ParamChange, ParamValue } from '../shared/domain/params'
import type { PermissionPolicy } from '../shared/permissions/permissions'
import type { Profile } from '../shared/schemas/profile'
import type { Logger } from './logging/Logger'
import { namingConsole } from './logging/namingConsole'
import type { AppPaths } from './persistence/appPaths'
import type { JsonFileStore } from './persistence/JsonFileStore'
import { OfflineCacheRepository } from './persistence/OfflineCacheRepository'
import { PatchListRepository } from './persistence/PatchListRepository'
import { SceneRepository } from './persistence/SceneRepository'
import { localNetworks } from './protocol/wing/discovery'
import { ConnectionService } from './services/ConnectionService'
import { ConsoleLibraryService, heldScenesSchema } from './services/ConsoleLibraryService'
import { ConsoleSetter } from './services/ConsoleSetter'
import { ConsoleStateCache } from './services/ConsoleStateCache'
import { confirmedWrites } from './services/confirmedWrites'
import { connectToConsole } from './services/connectToConsole'
import { type EmulatorProcess, EmulatorService } from './services/EmulatorService'
import { ExternalBypassMemory } from './services/ExternalBypassMemory'
import { HeldButtons } from './services/HeldButtons'
import { HeldButtonsNote } from './services/HeldButtonsNote'
import type { Hand } from './services/Holds'
import { LinkedDeskService } from './services/LinkedDeskService'
import { MeterService } from './services/MeterService'
import { ParameterService } from './services/ParameterService'
import { PatchListService } from './services/PatchListService'
import { SceneService } from './services/scenes/SceneService'
import { UnfinishedScene } from './services/scenes/UnfinishedScene'
import { UnfinishedSceneNote } from './services/scenes/UnfinishedSceneNote'
import { OscUdpTransport } from './transport/OscUdpTransport'

/**
 * What can change while the application runs comes as a function and has to be called at each use;
 * keeping a result would freeze the rights or preferences of one moment.
 */
interface ConsoleServicesDeps {
  store: JsonFileStore
  paths: AppPaths
  logger: Logger
  /** The rights of whoever the current call is for. */
  policy: () => PermissionPolicy
  /** Ends when whoever makes the current call has gone. */
  caller: () => AbortSignal
  /** Whose gesture the current call belongs to. */
  hand: () => Hand
  /** As they are at each use. */
  preferences: () => Profile['preferences']
  /** Whether a console that was given up on is connected again by itself when it is back. */
  autoReturn: () => boolean
  forkEmulator: () => EmulatorProcess
}

/**
 * Derived from what the function returns, so a service added there is part of the type at once.
 */
export type ConsoleServices = ReturnType<typeof createConsoleServices>

/** Everything between the console and the pages, joined together. */
export function createConsoleServices(deps: ConsoleServicesDeps) {
  const { store, paths, logger, policy, caller, hand, preferences, autoReturn, forkEmulator } = deps

  // onInbound is given for the main console alone: the linked one has no parameter service behind
  // it.
  const createConnection = (
    cache: ConsoleStateCache,
    offlineCopies: string,
    isBeingSet: () => boolean,
    onInbound?: (changes: readonly ParamChange[]) => void,
  ) => {
    // The options refer to the very constant they are creating. That works because the name is
    // looked up when something is logged, and it needs the written type, which TypeScript can't
    // infer from a circular reference.
    const made: ConnectionService = new ConnectionService({
      createTransport: () =>
        new OscUdpTransport({ logger: logger.child('osc'), logTraffic: () => preferences().logOscTraffic }),
      createDriver: async (transport, { host, nativePort = defaultNativePort() }) => {
        // With its catalogues it is a third of the main process's code, which the first page needn't wait for.
        const { WingDriver } = await import('./protocol/wing/WingDriver')
        return new WingDriver(transport, logger.child('protocol'), { nativeEndpoint: { host, port: nativePort } })
      },
      cache,
      offlineCache: new OfflineCacheRepository(store, offlineCopies),
      log: namingConsole(logger.child('connection'), () => nameOf(made)),
      // The networks are looked up each time, since a computer can change them while it runs.
      networkHint: (host) => networkHint(host, localNetworks()),
      onNetwork: (host) => onLocalNetwork(host, localNetworks()),
      autoReturn,
      isBeingSet,
      ...(onInbound && { onInbound }),
    })
    return made
  }

  const cache = new ConsoleStateCache()
  // setter and params don't exist yet at this point. Both closures must wait until the connection
  // is at work; a call during construction would throw.
  const connection = createConnection(
    cache,
    paths.cache,
    () => setter.isAtWork,
    (changes) => params.handleInbound(changes),
  )
  const params = new ParameterService(connection, cache, policy, logger.child('user'), { hand })
  const serial = () => liveSerial(connection.getState())
  const sceneLog = namingConsole(logger.child('scene'), () => nameOf(connection))
  const setter = new ConsoleSetter(connection, cache, sceneLog)
  const setConfirmed = confirmedWrites({ connection, setter, policy, log: logger.child('user') })
  const heldScenes = join(paths.root, 'held-scene.json')
  const library = new ConsoleLibraryService(connection, policy, sceneLog, {
    onRecall: () => setter.makeWay(),
    onHadLoaded: () => scenes.consoleHadLoaded(),
    // Not the serial function from above: that one goes by liveSerial, which gives nothing while
    // the desk is away, whereas this takes whatever identity the state still holds.
    serial: () => connection.getState().identity?.serial,
    loadHeld: () => store.readOptional(heldScenes, heldScenesSchema),
    saveHeld: (held) => store.write(heldScenes, held),
  })
  const buttons = new HeldButtons({
    connection,
    cache,
    params,
    policy,
    serial,
    note: new HeldButtonsNote(store, join(paths.root, 'held-buttons.json')),
    caller,
    log: logger.child('user'),
    // Counts the library's loads alone. The scenesLoaded further down adds the states that the
    // setter has set.
    scenesLoaded: (serial) => library.loadsOn(serial),
  })
  // Handed in afterwards, because the setter is built before the buttons. Both assignments have to
  // be made before anything is connected.
  setter.withoutHeld = (changes) => buttons.withoutHeld(changes)
  setter.isMoving = params.isMoving
  const meters = new MeterService(logger.child('app'))
  /** Its own and those of this computer. */
  const scenesLoaded = (serial: string | undefined) => setter.statesSetOn(serial) + library.loadsOn(serial)
  const scenes = new SceneService({
    repository: new SceneRepository(store, paths.scenes),
    cache,
    connection: {
      // A getter, because the driver changes with the session: a plain property would stay with
      // the one that was there when this object was built.
      get driver() {
        return connection.driver
      },
      getState: () => connection.getState(),
      // The refresh is started first but waited for only if the console answers: a false comes
      // back without it, a true not before the reading is done.
      isStillThere: async () => {
        // A scene that was loaded at the desk a moment ago is noticed here, and has to be read first.
        const read = library.refresh()
        // A silent console answers it once it is back: whoever gives a scene up must not wait until the rest has gone out.
        return (await connection.isStillThere()) && read.then(() => true)
      },
      caughtUp: () => connection.caughtUp(),
    },
    setter,
    comingBack: () => buttons.comingBack(),
    unfinished: new UnfinishedScene({
      connection,
      cache,
      library,
      note: new UnfinishedSceneNote(store, join(paths.root, 'unfinished-scene.json')),
      log: sceneLog,
    }),
    heldSceneId: () => library.getState().localScene?.id,
    scenesLoaded,
    // The scene service reports here what it has recalled, saved or renamed, and heldSceneId asks
    // the same library, so that one place knows which scene is on.
    onHeld: (scene, at) => library.setLocalScene(scene, at),
    onSaved: (scene) => library.setSavedScene(scene),
    onRenamed: (scene) => library.renameLocalScene(scene),
    log: sceneLog,
    policy,
  })
  const patchLists = new PatchListService(
    new PatchListRepository(store, paths.patchLists),
    logger.child('scene'),
    policy,
  )
  // The function with since tells whether something has been off from then on: it is off now, and
  // was last switched no later than that. Switched at 5 and asked about 7, it counts; switched
  // again at 9, it doesn't, even if it is off.
  const externalBypass = new ExternalBypassMemory(
    store,
    paths.externalBypass,
    serial,
    (key, since) => isOff(cache.get(key)) && cache.switchedAt(key) <= since,
    policy,
  )

  const emulator = new EmulatorService({ fork: forkEmulator, log: logger.child('app') })
  // The linked desk uses this same way to connect the main console, so an emulator as the target
  // is dealt with alike in both cases.
  const connectTo = (target: ConnectionTarget) => connectToConsole(target, { connection, emulator })
  const linked = new LinkedDeskService({
    // A subfolder of its own keeps the linked desk's offline copies from overwriting those of the
    // main one.
    createConnection: (linkedCache, isBeingSet) =>
      createConnection(linkedCache, join(paths.cache, 'linked'), isBeingSet),
    store,
    file: join(paths.root, 'linked-desk.json'),
    log: logger.child('connection'),
    policy,
    primaryState: () => connection.getState(),
    connectPrimary: connectTo,
  })

  // A lost link to the emulator can mean that its process is gone, which can be mended from here;
  // for a real console there is nothing to revive.
  const reviveEmulator = ({ status, target }: ConnectionState) => {
    if (status === 'reconnecting' && isEmulatorTarget(target)) emulator.revive()
  }
  // Accepted isn't enough: a change listed as missing counts as not closed.
  const closeLinked = async (change: ParamChange) => {
    const closed = await linked.set([change])
    return closed.ok && closed.value.missing.length === 0
  }
  // The connection here is the linked desk's state and hides the main connection of the same name.
  // The serial number passed on is therefore the linked desk's.
  linked.onState(({ connection, openTalks }) => {
    reviveEmulator(connection)
    if (openTalks) void buttons.closeLinked(connection.identity?.serial, closeLinked)
  })
  // 'connecting' means turning to a console anew, 'reconnecting' looking for one that was lost.
  // Touches end in both cases, but the cache is flushed only in the first, where other values are
  // about to replace it.
  connection.onState((state) => {
    const isLeft = state.status === 'connecting'
    if (isLeft || state.status === 'reconnecting') params.linkLost()
    // The next console's values take the place of all that waits: nobody would hear of a MUTE that this one never got.
    if (isLeft) cache.flush()
    reviveEmulator(state)
    linked.primaryChanged(state)
  })

  // What is left of a scene must not go into another console, or into a scene that the console loads.
  connection.onSession((driver) => {
    // Runs at both ends of a session: without a driver it has ended, with one the listeners have
    // to be attached again, as they hang on that driver.
    if (!driver) setter.cancelVerification()
    driver?.onOverruled((change) => params.overruled(change))
    // The scene service is told last, when the setter has stopped its checks and the parameters
    // know of the load.
    driver?.library?.onLoaded(() => {
      setter.cancelVerification()
      params.sceneLoaded()
      scenes.consoleLoaded()
    })
  })

  return {
    buttons,
    cache,
    connection,
    connectTo,
    emulator,
    externalBypass,
    library,
    linked,
    meters,
    params,
    patchLists,
    scenes,
    scenesLoaded,
    setConfirmed,
    setter,
  }
}

const nameOf = (connection: ConnectionService) => connection.getState().identity?.name

/**
 * A switch can be a boolean or a number, so both forms count. An unknown value isn't off.
 */
const isOff = (value: ParamValue | undefined) => value === false || value === 0

/**
 * A variable that is missing or isn't a number becomes NaN, and that gives way to the default just
 * as 0 does; '4000' gives 4000.
 */
const defaultNativePort = () => Number(process.env.CORVANE_NATIVE_PORT) || DEFAULT_WING_NATIVE_PORT
