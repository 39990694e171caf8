import type { AudioRouterSettings, AudioRouterState } from '../domain/audioRouter'
import type { ConnectionState } from '../domain/connection'
import type { ConnectionTarget, DiscoveredConsole, EmulatorState } from '../domain/console'
import type { ConsoleLibraryState } from '../domain/consoleLibrary'
import type { LinkedDeskState, LinkedWriteResult } from '../domain/linkedDesk'
import type { LogEntry, LogQuery } from '../domain/logs'
import type {
  ParamChange,
  ParamChangeBatch,
  ParamDescriptor,
  ParamKey,
  ParamValue,
  ParamValues,
  PlannedChange,
} from '../domain/params'
import type { PatchList, SavePatchListRequest } from '../domain/patchLists'
import type { RecallForecast, SceneRecallResult, SceneScope, SceneSummary, UnfinishedScene } from '../domain/scenes'
import type { SentProfile } from '../domain/sentProfile'
import type { Capability } from '../permissions/permissions'
import type { Profile, ProfileSummary } from '../schemas/profile'
import type { StreamDeckConfig, StreamDeckStatus } from '../schemas/streamDeck'
import type {
  AiApplyResult,
  AiReply,
  AiStatus,
  AppInfo,
  BlankConsoleRequest,
  BlankConsoleResult,
  ConfirmedWrite,
  ConsoleSnapshot,
  ImportedProfile,
  PanelKind,
  ProfileLayouts,
  RecallSceneRequest,
  RemoteConfigRequest,
  RemoteStatus,
  RendererLogRequest,
  SaveSceneRequest,
  UpdateStatus,
  WindowPrefs,
  WorkKind,
} from './records'

/**
 * Everything that a page can ask of the application, each operation once. The channels, the page API, the
 * handlers in the main process and what a tablet may use all follow from these rows.
 *
 * request: answered with an `IpcResult` of what its signature returns. A capability at the end of the row is
 *   checked before anything else; without one, the service behind it checks.
 * send: one way, never answered.
 * event: pushed to pages, with its payload.
 */
export const OPERATIONS = {
  connection: {
    connect: request('connect', 'connection:connect', 'tablets in time', 'connection.manage')<
      (target: ConnectionTarget) => ConnectionState
    >(),
    disconnect: request('disconnect', 'connection:disconnect', 'tablets in time', 'connection.manage')<() => void>(),
    discover: request('discover', 'connection:discover', 'tablets too')<(timeoutMs?: number) => DiscoveredConsole[]>(),
    getState: request('getConnectionState', 'connection:get-state', 'tablets too')<() => ConnectionState>(),
    onState: event('connectionState', 'connection:state', 'tablets too')<ConnectionState>(),
  },

  /** The simulated console on this computer. */
  emulator: {
    start: request('startEmulator', 'emulator:start', 'tablets in time', 'connection.manage')<() => EmulatorState>(),
    stop: request('stopEmulator', 'emulator:stop', 'tablets in time', 'connection.manage')<() => EmulatorState>(),
    getState: request('getEmulatorState', 'emulator:get-state', 'tablets too')<() => EmulatorState>(),
    onState: event('emulatorState', 'emulator:state', 'tablets too')<EmulatorState>(),
  },

  params: {
    set: request('setParams', 'params:set', 'tablets in time')<(changes: readonly ParamChange[]) => void>(),
    /** The same, answered once the console has been read back: for what says "done", or builds on the values. */
    setConfirmed: request('setParamsConfirmed', 'params:set-confirmed', 'tablets in time')<
      (changes: readonly PlannedChange[]) => ConfirmedWrite
    >(),
    /** The same write for drags: merged to the latest value at each tick. */
    setFast: send('setParams', 'params:set', 'tablets too')<(changes: readonly ParamChange[]) => void>(),
    /** With where the page shows them, which is where the pull counts from. */
    beginTouch: send('beginTouch', 'params:touch-begin', 'tablets too')<
      (keys: readonly ParamKey[], seen?: readonly ParamChange[]) => void
    >(),
    endTouch: send('endTouch', 'params:touch-end', 'tablets too')<(keys: readonly ParamKey[]) => void>(),
    /** A button that acts while it is held: `down` is written now, and `up` at its release or when this page has gone. */
    press: request('pressButton', 'params:press', 'tablets in time')<
      (key: ParamKey, down: ParamValue, up: ParamValue) => void
    >(),
    release: request('releaseButton', 'params:release', 'tablets too')<(key: ParamKey) => void>(),
    getSnapshot: request('getSnapshot', 'params:snapshot', 'tablets too')<() => ConsoleSnapshot>(),
    getDescriptors: request('getDescriptors', 'params:descriptors', 'tablets too')<() => ParamDescriptor[]>(),
    /** The external inserts that the one-press bypass switched off on the connected console. */
    getBypassedInserts: request('getBypassedInserts', 'params:bypassedInserts', 'tablets too')<() => ParamKey[]>(),
    addBypassedInserts: request('addBypassedInserts', 'params:addBypassedInserts', 'tablets too')<
      (keys: readonly ParamKey[]) => void
    >(),
    clearBypassedInserts: request('clearBypassedInserts', 'params:clearBypassedInserts', 'tablets too')<() => void>(),
    onChanges: event('paramChanges', 'params:changes', 'tablets too')<ParamChangeBatch>(),
    /** The set of parameters has changed, as when an effect slot gets another model. */
    onDescriptorsChanged: event('descriptorsChanged', 'params:descriptors-changed', 'tablets too')<void>(),
  },

  /** Its `connect` takes no channel of this table: frames have a port of their own, and tablets a stream. */
  meters: {
    /** Frames a second, 10 to 60. */
    setRate: send('setMeterRate', 'meters:set-rate', 'this computer only')<(fps: number) => void>(),
  },

  /** Scenes stored on this computer. */
  scenes: {
    list: request('listScenes', 'scenes:list', 'tablets too')<() => SceneSummary[]>(),
    save: request('saveScene', 'scenes:save', 'tablets in time')<(scene: SaveSceneRequest) => SceneSummary>(),
    recall: request('recallScene', 'scenes:recall', 'tablets in time')<
      (recall: RecallSceneRequest) => SceneRecallResult
    >(),
    /** What recalling it would change now, besides the mix of the inputs. */
    compare: request('compareScene', 'scenes:compare', 'tablets too')<
      (id: string, scope: SceneScope) => RecallForecast
    >(),
    rename: request('renameScene', 'scenes:rename', 'tablets in time')<(id: string, name: string) => SceneSummary>(),
    delete: request('deleteScene', 'scenes:delete', 'tablets in time')<(id: string, confirmed: boolean) => void>(),
    /** The scene that the console holds only in part, since it fell silent meanwhile; null when it holds all of it. */
    getUnfinished: request('getUnfinishedScene', 'scenes:unfinished', 'tablets too')<() => UnfinishedScene | null>(),
    /** Writes what is missing of it, and gives how many settings that changed. */
    finish: request('finishScene', 'scenes:finish', 'tablets in time')<() => number>(),
    onUnfinished: event('unfinishedScene', 'scenes:unfinished-changed', 'tablets too')<UnfinishedScene | null>(),
    /** One was saved, renamed or deleted, by whomever. */
    onChanged: event('scenesChanged', 'scenes:changed', 'tablets too')<void>(),
    /** Resets the console to clean defaults after saving a backup scene. */
    blank: request('blankConsole', 'scenes:blank', 'tablets in time')<
      (blank: BlankConsoleRequest) => BlankConsoleResult
    >(),
  },

  patchLists: {
    list: request('listPatchLists', 'patchLists:list', 'tablets too')<() => PatchList[]>(),
    /** Answers with another list beside it where the edited one has been saved or deleted since. */
    save: request('savePatchList', 'patchLists:save', 'tablets too')<(list: SavePatchListRequest) => PatchList>(),
    delete: request('deletePatchList', 'patchLists:delete', 'tablets in time')<
      (id: string, confirmed: boolean) => void
    >(),
    /** One was saved or deleted, by whomever. */
    onChanged: event('patchListsChanged', 'patchLists:changed', 'tablets too')<void>(),
  },

  /** A second console, kept connected in the background. */
  linked: {
    getState: request('getLinkedDesk', 'linked:get', 'tablets too')<() => LinkedDeskState>(),
    link: request('linkDesk', 'linked:link', 'this computer only', 'connection.manage')<
      (target: ConnectionTarget) => LinkedDeskState
    >(),
    unlink: request('unlinkDesk', 'linked:unlink', 'this computer only', 'connection.manage')<() => LinkedDeskState>(),
    /** The application moves to the linked console, and the one it was on becomes the linked one. */
    swap: request('swapDesks', 'linked:swap', 'this computer only', 'connection.manage')<() => LinkedDeskState>(),
    setLabels: request('setDeskLabels', 'linked:labels', 'this computer only', 'connection.manage')<
      (primaryLabel: string, label: string) => LinkedDeskState
    >(),
    getValues: request('getLinkedValues', 'linked:values', 'tablets too')<(keys: readonly ParamKey[]) => ParamValues>(),
    set: request('setLinkedParams', 'linked:set', 'tablets in time')<
      (changes: readonly PlannedChange[]) => LinkedWriteResult
    >(),
    onState: event('linkedDeskState', 'linked:state', 'tablets too')<LinkedDeskState>(),
  },

  /** On a Mac: audio between two audio interfaces. */
  audioRouter: {
    getState: request('getAudioRouter', 'audioRouter:get', 'this computer only')<() => AudioRouterState>(),
    save: request('saveAudioRouter', 'audioRouter:save', 'this computer only', 'routing.edit')<
      (settings: AudioRouterSettings) => AudioRouterState
    >(),
    start: request('startAudioRouter', 'audioRouter:start', 'this computer only', 'routing.edit')<
      () => AudioRouterState
    >(),
    stop: request('stopAudioRouter', 'audioRouter:stop', 'this computer only', 'routing.edit')<
      () => AudioRouterState
    >(),
    refreshDevices: request('refreshAudioDevices', 'audioRouter:devices', 'this computer only')<
      () => AudioRouterState
    >(),
    onState: event('audioRouterState', 'audioRouter:state', 'this computer only')<AudioRouterState>(),
    /** The peak of each route in dBFS, ten times a second while it runs. */
    onLevels: event('audioRouterLevels', 'audioRouter:levels', 'this computer only')<readonly number[]>(),
  },

  /** The scenes stored on the console. */
  library: {
    get: request('getLibrary', 'library:get', 'tablets too')<() => ConsoleLibraryState>(),
    refresh: request('refreshLibrary', 'library:refresh', 'tablets too')<() => ConsoleLibraryState>(),
    /** With the name and the show that the engineer confirmed it is refused when either has changed since. */
    recall: request('recallLibraryScene', 'library:recall', 'tablets in time')<
      (index: number, confirmed: boolean, expectedName?: string, expectedShow?: string) => ConsoleLibraryState
    >(),
    step: request('stepLibrary', 'library:step', 'tablets in time')<
      (direction: 'next' | 'prev', confirmed: boolean) => ConsoleLibraryState
    >(),
    onState: event('libraryState', 'library:state', 'tablets too')<ConsoleLibraryState>(),
  },

  profiles: {
    list: request('listProfiles', 'profiles:list', 'tablets too')<() => ProfileSummary[]>(),
    getActive: request('getActiveProfile', 'profiles:get-active', 'tablets too')<() => Profile>(),
    /** Any profile, to tell what changes with it: without its layouts. */
    get: request('getProfile', 'profiles:get', 'this computer only', 'profiles.manage')<(id: string) => Profile>(),
    /** Those with a button for a scene, which all profiles share. */
    getLayoutsWith: request('getLayoutsWithScene', 'profiles:layouts-with-scene', 'tablets too', 'scenes.manage')<
      (sceneId: string) => ProfileLayouts[]
    >(),
    /** The id of who would start it with this PIN, before it is activated. */
    findStartUser: request('findStartUser', 'profiles:find-start-user', 'this computer only', 'profiles.manage')<
      (id: string, pin: string) => string
    >(),
    /** Where every user has a PIN, one of theirs opens it. */
    activate: request('activateProfile', 'profiles:activate', 'this computer only')<
      (id: string, pin?: string) => Profile
    >(),
    /** CONFLICT where it has been changed since: it would take back what others have saved. */
    save: request('saveProfile', 'profiles:save', 'this computer only')<(profile: SentProfile) => SentProfile>(),
    create: request('createProfile', 'profiles:create', 'this computer only')<
      (name: string, copyFromId?: string) => Profile
    >(),
    delete: request('deleteProfile', 'profiles:delete', 'this computer only')<(id: string) => void>(),
    /** null when the engineer cancels the file dialog. */
    importFromFile: request('importProfile', 'profiles:import', 'this computer only')<() => ImportedProfile | null>(),
    /** The path of the written file; null when the engineer cancels the file dialog. */
    exportToFile: request('exportProfile', 'profiles:export', 'this computer only')<(id: string) => string | null>(),
    switchUser: request('switchUser', 'profiles:switch-user', 'tablets in time')<
      (userId: string, pin?: string) => Profile
    >(),
    /** null clears the PIN. */
    setUserPin: request('setUserPin', 'profiles:set-user-pin', 'this computer only')<
      (userId: string, pin: string | null) => Profile
    >(),
    onChanged: event('profileChanged', 'profiles:changed', 'tablets too')<SentProfile>(),
  },

  logs: {
    query: request('queryLogs', 'logs:query', 'tablets too', 'logs.view')<(query: LogQuery) => LogEntry[]>(),
    write: send('writeLog', 'logs:write', 'tablets too')<(entry: RendererLogRequest) => void>(),
    onEntry: event('logEntry', 'logs:entry', 'tablets too')<LogEntry>(),
    openFolder: request('openLogFolder', 'logs:open-folder', 'this computer only', 'logs.view')<() => void>(),
  },

  streamDeck: {
    get: request('getStreamDeck', 'streamdeck:get', 'this computer only')<
      () => { status: StreamDeckStatus; config: StreamDeckConfig }
    >(),
    setConfig: request('setStreamDeckConfig', 'streamdeck:set-config', 'this computer only', 'layouts.edit')<
      (config: StreamDeckConfig) => StreamDeckConfig
    >(),
    /** Runs the key's action, as the key editor's test. */
    press: request('pressStreamDeckKey', 'streamdeck:press', 'this computer only')<(index: number) => void>(),
    showPage: request('showStreamDeckPage', 'streamdeck:show-page', 'this computer only')<(page: number) => void>(),
    onStatus: event('streamDeckStatus', 'streamdeck:status', 'this computer only')<StreamDeckStatus>(),
    /**
     * Why a key that was pressed did nothing; empty once that no longer holds. Or what the console holds in place of what the
     * key has set, and never got.
     */
    onRefused: event('streamDeckRefused', 'streamdeck:refused', 'this computer only')<string | ParamChange>(),
  },

  app: {
    getInfo: request('getAppInfo', 'app:info', 'tablets too')<() => AppInfo>(),
    /** One more for the `notices` of the information. */
    onNotice: event('appNotice', 'app:notice', 'this computer only')<string>(),
    /** What that notice says is no longer so. */
    onNoticeOver: event('appNoticeOver', 'app:notice-over', 'this computer only')<string>(),
    /** More for its `setAsideFiles`: scenes and patch lists are read when somebody looks for them. */
    onSetAside: event('filesSetAside', 'app:set-aside', 'this computer only')<readonly string[]>(),
    /** Asks where to, and answers with the path of the written file; null when the engineer cancels. */
    exportFile: request('exportFile', 'app:export-file', 'this computer only')<
      (fileName: string, text: string) => string | null
    >(),
    getUpdateStatus: request('getUpdateStatus', 'app:update-get', 'tablets too')<() => UpdateStatus>(),
    checkForUpdate: request('checkUpdate', 'app:update-check', 'this computer only')<() => UpdateStatus>(),
    /** Whether it ended in an action that the engineer chose. */
    openUpdateDownload: request('openUpdate', 'app:update-open', 'this computer only')<() => boolean>(),
    onUpdateStatus: event('updateStatus', 'app:update-status', 'this computer only')<UpdateStatus>(),
  },

  /** Answered by whoever owns the windows, since these depend on the window that asks. */
  window: {
    getPrefs: request('getWindowPrefs', 'window:prefs', 'this computer only')<() => WindowPrefs>(),
    setPrefs: request('setWindowPrefs', 'window:set-prefs', 'this computer only')<
      (prefs: WindowPrefs) => WindowPrefs
    >(),
    isFullScreen: request('isFullScreen', 'window:is-full-screen', 'this computer only')<() => boolean>(),
    setFullScreen: request('setFullScreen', 'window:set-full-screen', 'this computer only')<(on: boolean) => boolean>(),
    onFullScreen: event('fullScreenChanged', 'window:full-screen', 'this computer only')<boolean>(),
    /** Opens the panel's own window showing the strip, or brings it forward. */
    openPanel: request('openPanel', 'window:open-panel', 'this computer only')<
      (kind: PanelKind, strip: string) => void
    >(),
    /** Tells the other windows which strip is selected in this one. */
    selectStrip: send('selectStrip', 'window:select-strip', 'this computer only')<(strip: string) => void>(),
    onSelectedStrip: event('selectedStrip', 'window:selected-strip', 'this computer only')<string>(),
    /** This panel was asked again to show a strip. */
    onPanelStrip: event('panelStrip', 'window:panel-strip', 'this computer only')<string>(),
    /** What was being worked on when a power cut or a crash ended the application, if anything. */
    getWork: request('getWork', 'window:get-work', 'this computer only')<(kind: WorkKind) => unknown>(),
    keepWork: request('keepWork', 'window:keep-work', 'this computer only')<(kind: WorkKind, json: string) => void>(),
    /** It has been saved or discarded. */
    forgetWork: request('forgetWork', 'window:forget-work', 'this computer only')<(kind: WorkKind) => void>(),
  },

  /** The assistant. Its key never leaves the computer. */
  ai: {
    status: request('aiStatus', 'ai:status', 'tablets too')<() => AiStatus>(),
    setKey: request('aiSetKey', 'ai:set-key', 'this computer only', 'settings.edit')<(key: string) => AiStatus>(),
    clearKey: request('aiClearKey', 'ai:clear-key', 'this computer only', 'settings.edit')<() => AiStatus>(),
    ask: request('aiAsk', 'ai:ask', 'tablets too')<(conversation: string, text: string) => AiReply>(),
    apply: request('aiApply', 'ai:apply', 'tablets in time')<(proposalId: string) => AiApplyResult>(),
    undo: request('aiUndo', 'ai:undo', 'tablets in time')<(proposalId: string) => AiApplyResult>(),
    reset: request('aiReset', 'ai:reset', 'tablets too')<(conversation: string) => void>(),
  },

  /** Who may connect from a tablet. */
  remote: {
    get: request('getRemote', 'remote:get', 'this computer only')<() => RemoteStatus>(),
    setConfig: request('setRemoteConfig', 'remote:set-config', 'this computer only', 'settings.edit')<
      (config: RemoteConfigRequest) => RemoteStatus
    >(),
    /** Tablets are told apart by their names: one that is taken gets a number behind it. */
    rename: request('renameRemoteDevice', 'remote:rename', 'this computer only', 'settings.edit')<
      (deviceId: string, name: string) => RemoteStatus
    >(),
    /** Forgets the tablet and disconnects it. */
    revoke: request('revokeRemoteDevice', 'remote:revoke', 'this computer only', 'settings.edit')<
      (deviceId: string) => RemoteStatus
    >(),
    onStatus: event('remoteStatus', 'remote:status', 'this computer only')<RemoteStatus>(),
  },
}

export type Operations = typeof OPERATIONS
export type OperationGroup = keyof Operations

/**
 * In time: what a hand wants done now. Held up by the network, it would change the song after the next, or delete what has
 * been saved since.
 */
type Reach = 'tablets too' | 'tablets in time' | 'this computer only'

interface Operation<Kind extends 'request' | 'send' | 'event', Key, Channel, Signature> {
  readonly kind: Kind
  /** The name of the channel in `IPC_CHANNELS`. */
  readonly key: Key
  readonly channel: Channel
  readonly reach: Reach
  readonly needs?: Capability | undefined
  /** For the compiler alone: no value is ever there. */
  readonly signature?: Signature
}

export type Request<Signature> = Operation<'request', string, string, Signature>
export type Send<Signature> = Operation<'send', string, string, Signature>
export type Event<Payload> = Operation<'event', string, string, Payload>

/** An operation with its place in the page API. */
export type PlacedOperation = Operation<'request' | 'send' | 'event', string, string, unknown> & {
  readonly group: OperationGroup
  readonly method: string
}

/** In the order of the table. */
export const allOperations: readonly PlacedOperation[] = Object.entries(OPERATIONS).flatMap(([group, operations]) =>
  Object.entries(operations).map(([method, operation]) => ({ ...operation, group: group as OperationGroup, method })),
)

type Row = { [Group in OperationGroup]: Operations[Group][keyof Operations[Group]] }[OperationGroup]

type ChannelsByKey = { readonly [Each in Row as Each['key']]: Each['channel'] }

/** Every channel between the main process and its pages. */
export const IPC_CHANNELS = {
  ...(Object.fromEntries(allOperations.map(({ key, channel }) => [key, channel])) as ChannelsByKey),
  /** A window asks for a port of its own for meter frames, and gets it on the second. */
  requestMeterPort: 'meters:request-port',
  meterPort: 'meters:port',
} as const

export type IpcChannel = (typeof IPC_CHANNELS)[keyof typeof IPC_CHANNELS]

export type AnySignature = (...args: never) => unknown

// The signature comes in a call of its own, since TypeScript infers either all type arguments or none.

function request<Key extends string, Channel extends string>(
  key: Key,
  channel: Channel,
  reach: Reach,
  needs?: Capability,
) {
  return <Signature extends AnySignature>(): Operation<'request', Key, Channel, Signature> => ({
    kind: 'request',
    key,
    channel,
    reach,
    ...(needs && { needs }),
  })
}

function send<Key extends string, Channel extends string>(key: Key, channel: Channel, reach: Reach) {
  return <Signature extends (...args: never) => void>(): Operation<'send', Key, Channel, Signature> => ({
    kind: 'send',
    key,
    channel,
    reach,
  })
}

function event<Key extends string, Channel extends string>(key: Key, channel: Channel, reach: Reach) {
  return <Payload>(): Operation<'event', Key, Channel, Payload> => ({ kind: 'event', key, channel, reach })
}
