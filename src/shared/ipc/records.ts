import type { ConsoleTopology } from '../domain/console'
import type { LogCategory, LogData, LogLevel } from '../domain/logs'
import type { MeterFrame, MeterLayout } from '../domain/meters'
import type { ParamKey, ParamValues } from '../domain/params'
import type { SceneRecallResult, SceneScope, SceneSection, SceneSummary } from '../domain/scenes'

/** The whole console, as a window first reads it. */
export interface ConsoleSnapshot {
  topology?: ConsoleTopology | undefined
  values: ParamValues
  /** The values are the offline copy's, not a live console's. */
  fromCache: boolean
}

export interface ImportedProfile {
  id: string
  name: string
  /** What of the file this release doesn't know, or has no room for: "2 mixer buttons". */
  leftOut: readonly string[]
}

/** The layouts of one profile, by name. */
export interface ProfileLayouts {
  /** Absent for the active one. */
  profile?: string
  layouts: readonly string[]
}

export interface SaveSceneRequest {
  /** The scene to overwrite; absent for a new one. */
  id?: string | undefined
  name: string
  notes?: string | undefined
  scope: SceneScope
  /** Must be true to overwrite a scene: the engineer has been asked. */
  overwrite?: boolean | undefined
}

export interface RecallSceneRequest {
  id: string
  /** Recall safes; absent for the scope that the scene was saved with. */
  scope?: SceneScope | undefined
  /** Must be true: the engineer has been asked. */
  confirmed: boolean
  /** Of the comparison that his yes has made: what hands have set since then stays. Absent, it is the time of the call. */
  comparedAt?: number | undefined
}

export interface BlankConsoleRequest {
  /** Keeps the stage wiring: input patch, alternative sources, inserts, source names and preamps. */
  keepRouting: boolean
  /** Must be true: the engineer has been asked. */
  confirmed: boolean
}

export interface BlankConsoleResult {
  /** Recalling it undoes the blank. Saved just before, or before an earlier one that was cut short. */
  backup: SceneSummary
  /** What was set after the one that was cut short: half a blank, or the next band's mix. */
  since?: SceneSummary
  /** Parameters changed. */
  changed: number
  /** As for a scene. */
  leftToHands?: SceneRecallResult['leftToHands']
}

export interface ConfirmedWrite {
  /** What the console hasn't taken; everything when it has fallen silent. */
  missing: ParamKey[]
}

/** A log entry that a page hands in. */
export interface RendererLogRequest {
  level: LogLevel
  category: LogCategory
  message: string
  data?: LogData | undefined
}

export type MeterPortMessage =
  | {
      type: 'layout'
      layout: MeterLayout
      /** False when the connected console delivers no meters. */
      supported: boolean
      /** The console is there, but nothing of what it was asked for arrives. */
      silent?: true
    }
  | ({ type: 'frame' } & MeterFrame)

export interface AppInfo {
  name: string
  version: string
  platform: string
  /** Version of the application shell's runtime; empty when unknown. */
  runtime: string
  /** Empty on a tablet. */
  userDataPath: string
  /** Documents that could not be read since the start and lie beside their place under a new name. */
  setAsideFiles?: string[]
  /** What else the engineer at the computer has to know since the start, as he reads it. */
  notices?: string[]
  /** Present on a tablet only. */
  remote?: { deviceId: string; deviceName: string; macName: string }
}

export interface UpdateStatus {
  /** ready: downloaded, checked and staged; it installs as the application quits. */
  state: 'idle' | 'checking' | 'current' | 'available' | 'downloading' | 'ready' | 'error'
  current: string
  latest?: string
  url?: string
  filename?: string
  /** The product page. */
  page?: string
  /** Why the last check failed. */
  error?: string
  checkedAt?: number
  trigger?: 'launch' | 'poll' | 'manual'
  /** 0 to 1 while downloading. */
  progress?: number
  /** Why the download failed or could not be installed by itself. */
  installError?: string
  /** An installer that the engineer has to open. */
  downloadedPath?: string
}

export interface WindowPrefs {
  /** Windows open where they were, at their size, and in full screen if they were. */
  remember: boolean
}

/** The parts of a channel that open in a window of their own. */
export const PANEL_KINDS = ['eq', 'dyn', 'gate'] as const

export type PanelKind = (typeof PANEL_KINDS)[number]

/** Work in progress that outlives the application, as a power cut ends it. */
export const WORK_KINDS = ['layout', 'patchList'] as const

export type WorkKind = (typeof WORK_KINDS)[number]

export interface RemoteDeviceInfo {
  id: string
  name: string
  pairedAt: number
  lastSeenAt?: number
  connected: boolean
  /** While connected: whose rights it has. */
  userName?: string
  /** While connected: nobody has signed in on it yet. */
  asksWho?: boolean
  /** While connected. */
  address?: string
}

export interface RemoteStatus {
  enabled: boolean
  port: number
  running: boolean
  /** Why it isn't running although enabled. */
  error?: string
  /** What to open on a tablet. */
  urls: string[]
  devices: RemoteDeviceInfo[]
}

export interface RemoteConfigRequest {
  enabled: boolean
  port: number
}

export interface AiStatus {
  /** A key is saved on this computer. */
  configured: boolean
  model: string
}

export interface AiProposalRow {
  /** A parameter key, or a word for the object of an action. */
  key: string
  label: string
  from: string
  to: string
}

/** What the assistant would change. Nothing is written until the engineer applies it. */
export interface AiProposal {
  id: string
  summary: string
  rows: AiProposalRow[]
  total: number
  /** Present when this is one action to confirm in place of settings to change; it has no undo. */
  action?: {
    button: string
    destructive: boolean
    /** The scene that it saves, for the window's own questions before that. */
    saves?: Pick<SaveSceneRequest, 'name' | 'scope'>
    /** The sections of a scene that it recalls; none for a blank. Who may not set everything is told what is left alone. */
    sets?: SceneSection[]
  }
}

export interface AiReply {
  text: string
  proposal?: AiProposal
  /** All proposals that can still be applied or undone. The others have made room for newer ones. */
  kept?: string[]
}

export interface AiApplyResult {
  applied: number
  /** Changes left out because this user may not make them any more. */
  skipped?: number
  /** Changes that didn't arrive. */
  notTaken?: number
  /** Changes that undo can't put back: their value before was not known. */
  notRestorable?: number
  /** Changes that an undo leaves alone: somebody has set them to something else since. */
  kept?: number
  /** For an action: what it did. */
  message?: string
  /** An action that the window itself carries out. */
  client?: 'swapDesks'
  /** The window marks the scene, and warns of what it leaves, as after a recall of its own. */
  recalled?: SceneRecallResult
}
