import type { ConnectionState } from './connection'
import { type ConnectionTarget, isSameDesk } from './console'
import type { ParamKey, TalkChannel } from './params'
import type { SceneSummary } from './scenes'

export interface LinkedDeskSettings {
  /** The label of the desk that the application works on. */
  primaryLabel: string
  /** The desk that it was given to: where the application was last. Absent until there are two desks to tell apart. */
  primaryTarget?: ConnectionTarget
  /** The label of the linked desk. */
  label: string
  target?: ConnectionTarget
  /** Connect to the linked desk when the application starts. */
  autoConnect: boolean
}

/** The desk that is to be kept connected. The settings remember the last one after it has been unlinked. */
export const linkedTarget = ({ autoConnect, target }: LinkedDeskSettings): ConnectionTarget | undefined =>
  autoConnect ? target : undefined

/** The engineer's word for the desk in control; nothing while it is the only one, and needs no name. */
export const labelBesideLinked = (settings: LinkedDeskSettings): string | undefined =>
  linkedTarget(settings) && settings.primaryLabel

/** The two desks change places, and each keeps its label: a cue meant for the foyer would be heard in the hall. */
export const exchanged = (settings: LinkedDeskSettings): LinkedDeskSettings => {
  const { primaryLabel, primaryTarget, label, target, autoConnect } = settings
  return {
    primaryLabel: label,
    label: primaryLabel,
    autoConnect,
    ...(target && { primaryTarget: target }),
    ...(primaryTarget && { target: primaryTarget }),
  }
}

/** The settings once the application works on this desk. It keeps its label, or takes the one that no desk bears. */
export function withControlOf(settings: LinkedDeskSettings, desk: ConnectionTarget): LinkedDeskSettings {
  const { primaryTarget, target } = settings
  const isAlone = !primaryTarget && !target
  if (isAlone || isSameDesk(desk, primaryTarget)) return settings
  const takesOtherLabel = !target || isSameDesk(desk, target)
  return { ...(takesOtherLabel ? exchanged(settings) : settings), primaryTarget: desk }
}

/** The settings once this desk is the linked one. It keeps the label under which it was in control. */
export const withLinkTo = (settings: LinkedDeskSettings, desk: ConnectionTarget): LinkedDeskSettings => ({
  ...(isSameDesk(desk, settings.primaryTarget) ? exchanged(settings) : settings),
  target: desk,
  autoConnect: true,
})

export const DEFAULT_LINKED_DESK: Readonly<LinkedDeskSettings> = {
  primaryLabel: 'FOH',
  label: 'MONS',
  autoConnect: false,
}

export const DESK_LABEL_MAX = 12

/** The most parameters of the linked desk that one call reads or writes. */
export const LINKED_READ_MAX = 4000

export interface LinkedDeskState {
  settings: LinkedDeskSettings
  connection: ConnectionState
  /** The linked desk's talkbacks that are open. Absent while it can't be read. */
  openTalks?: TalkChannel[]
}

/** Where a scene was saved, if at the other desk: both desks' scenes stand in one list. `here` is the console in control. */
export function savedElsewhere(
  { consoleSerial: serial }: Pick<SceneSummary, 'consoleSerial'>,
  { settings, connection }: LinkedDeskState,
  here: string | undefined,
): string | undefined {
  if (serial === undefined || serial === here || !linkedTarget(settings)) return undefined
  // Control has moved because that desk is down, or it isn't linked again yet: it hasn't said which one it is.
  if (!connection.identity) return 'another desk'
  return connection.identity.serial === serial ? `${settings.label}, the other desk` : undefined
}

/** How many changes a desk has taken, the user may not make, and the desk has no place for. */
export interface LinkedWriteResult {
  applied: number
  denied: number
  unknown: number
  /** Sent, and not taken. */
  missing: ParamKey[]
}
