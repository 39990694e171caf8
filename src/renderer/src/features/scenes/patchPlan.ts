import { ioId, stripId } from '../../../../shared/domain/entities'
import {
  isOn,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValues,
  type PlannedChange,
  paramKey,
  splitParamKey,
} from '../../../../shared/domain/params'
import { isBlank, PATCH_NAME_MAX, type PatchLine } from '../../../../shared/domain/patchLists'
import { isInternalGroup, mayHavePreamp } from '../../../../shared/domain/sourceGroups'
import { shownStripName } from '../../../../shared/domain/strips'
import { sourceIndexLabel, stereoPartner } from '../../components/routing/patching'

type Values = Readonly<ParamValues>

/** An input of the desk: "A 13". */
interface Source {
  group: string
  index: number
}

export type PatchProblem = 'no channel' | 'no source' | 'internal source'

/** What a line of a list meets on one desk. */
export interface PatchRow {
  /** The channel that it belongs to. */
  line: number
  name: string
  /** A line on its input asks for 48 V. */
  phantom: boolean
  /** Another one, which isn't blank, doesn't. */
  phantomUnclear: boolean
  /** A line on its input says something. A blank one doesn't: a microphone may be playing there. */
  listed: boolean
  source?: string
  currentName?: string
  problem?: PatchProblem
  stereo: boolean
  /** An earlier line lands on the same input. */
  shared: boolean
  /** Another line names the same input. */
  overruled: boolean
  hasPreamp: boolean
  /** Another desk sets its gain and 48 V. */
  remoteHeld: boolean
  /** What the channel has now; absent until it is known. */
  currentPhantom?: boolean
  /** The strip shows a name of its own, whatever its input is called. */
  hasOwnName: boolean
  /** It is the line's, so the input keeps its own: put back on its desk, a list would rename microphones. */
  isShown: boolean
}

export interface PatchOptions {
  phantom: boolean
  mono: boolean
}

/** The desk's own preamps and its AES50 ports. 48 V goes to nothing else. */
const PREAMP_GROUPS: readonly string[] = ['LCL', 'A', 'B', 'C']

export function planPatch(lines: readonly PatchLine[], values: Values, channels: number): PatchRow[] {
  const taken = new Set<string>()
  const rows = lines.map(({ name, phantom }, at): PatchRow => {
    const line = at + 1
    const row = {
      line,
      name,
      phantom,
      phantomUnclear: false,
      listed: false,
      stereo: false,
      shared: false,
      overruled: false,
      hasPreamp: false,
      remoteHeld: false,
      hasOwnName: false,
      isShown: false,
    }
    if (line > channels) return { ...row, problem: 'no channel' }
    const source = sourceOf(values, line)
    if (!source) return { ...row, problem: 'no source' }
    const { group, index } = source
    const text = isInternalGroup(group) ? sourceIndexLabel(group, index) : `${group} ${index}`
    const shared = taken.has(text)
    taken.add(text)
    const currentPhantom = mayHavePreamp(group) && values[paramKey(stripId('ch', line), P.preampPhantom)]
    const link = values[paramKey(stripId('ch', line), P.customLink)]
    const hasOwnName = link !== undefined && !isOn(link)
    return {
      ...row,
      source: text,
      currentName: textAt(values, sourceKey(source, P.name)) ?? '',
      stereo: ['ST', 'M/S'].includes(textAt(values, sourceKey(source, P.ioMode)) ?? ''),
      shared,
      hasPreamp: PREAMP_GROUPS.includes(source.group),
      remoteHeld: values[sourceKey(source, P.remoteActive)] === 1,
      hasOwnName,
      isShown: hasOwnName && name !== '' && name === nameOf(values, line),
      ...(typeof currentPhantom === 'boolean' && { currentPhantom }),
      ...(isNameable(source) ? {} : { problem: 'internal source' as const }),
    }
  })
  return rows.map((row) => {
    if (row.source === undefined) return row
    const listed = rows.filter((other) => other.source === row.source && !isBlank(other))
    // A singer's second channel, for an effect, seldom names the 48 V that both need.
    const phantom = listed.some((line) => line.phantom)
    const naming = listed.filter(({ name, isShown }) => name !== '' && !isShown)
    // The name of the input is read on the strips that are linked to it: theirs counts before that of a spare channel.
    const counts = naming.findLast(({ hasOwnName }) => !hasOwnName) ?? naming.at(-1)
    return {
      ...row,
      overruled: counts !== undefined && counts !== row,
      phantom,
      phantomUnclear: phantom && !listed.every((line) => line.phantom),
      listed: listed.length > 0,
    }
  })
}

/** Names of signals from inside the console follow the mix that they come from. */
const isNameable = ({ group }: Source) => !group.startsWith('$') && !isInternalGroup(group)

/** In the order in which the desk needs them: a name given to a stereo pair would land on both of its inputs. */
export function patchChanges(rows: readonly PatchRow[], values: Values, options: PatchOptions): PlannedChange[] {
  const usable = rows.flatMap((row) => (row.source && !row.problem ? [{ row, source: parseSource(row.source) }] : []))
  return [
    ...(options.mono ? monoChanges(usable) : []),
    ...nameChanges(usable, options),
    ...(options.phantom ? phantomChanges(usable, values) : []),
  ]
}

type UsableRow = { row: PatchRow; source: Source }

export const namesInput = ({ name, overruled, isShown }: PatchRow): boolean => name !== '' && !overruled && !isShown

/** A pair that the list leaves blank stays: an open channel would lose one side of it. */
function monoChanges(usable: readonly UsableRow[]): ParamChange[] {
  const pairOf = ({ group, index }: Source) => `${group} ${Math.ceil(index / 2)}`
  const named = new Set(usable.filter(({ row }) => namesInput(row)).map(({ source }) => pairOf(source)))
  const split = usable.filter(({ row, source }) => row.stereo && named.has(pairOf(source)))
  const keys = new Set(split.map(({ source }) => sourceKey(source, P.ioMode)))
  return [...keys].map((key) => ({ key, value: 'M' }))
}

/** A name given to half of a stereo pair lands on both: each is compared with what the lines before it leave behind. */
function nameChanges(usable: readonly UsableRow[], { mono }: PatchOptions): ParamChange[] {
  const leftBehind = new Map<ParamKey, string>()
  return usable.flatMap(({ row, source }) => {
    const key = sourceKey(source, P.name)
    if (!namesInput(row) || row.name === (leftBehind.get(key) ?? row.currentName)) return []
    leftBehind.set(key, row.name)
    const partner = row.stereo && !mono ? stereoPartner(source.index, Number.POSITIVE_INFINITY) : undefined
    if (partner !== undefined) leftBehind.set(sourceKey({ ...source, index: partner }, P.name), row.name)
    return [{ key, value: row.name }]
  })
}

export const listsPhantom = ({ listed, hasPreamp, remoteHeld, problem }: PatchRow): boolean =>
  listed && hasPreamp && !remoteHeld && !problem

/** Two channels share the 48 V of one input, which is switched once. */
function phantomChanges(usable: readonly UsableRow[], values: Values): PlannedChange[] {
  const listed = usable.filter(({ row }) => listsPhantom(row))
  return listed
    .filter(({ row }, at) => !listed.slice(at + 1).some((later) => later.row.source === row.source))
    .map(({ row: { line, phantom }, source }) => ({
      key: paramKey(stripId('ch', line), P.preampPhantom),
      value: phantom,
      input: ioId('in', source.group, source.index),
    }))
    .filter(({ key, value }) => values[key] !== value)
}

/** At how many inputs a list turns 48 V on and off. */
export function countPhantom(changes: readonly ParamChange[]): { on: number; off: number } {
  const phantom = changes.filter(({ key }) => splitParamKey(key).path === P.preampPhantom)
  const on = phantom.filter(({ value }) => isOn(value)).length
  return { on, off: phantom.length - on }
}

/** The desk's channels as a list. */
export function captureLines(values: Values, channels: number): PatchLine[] {
  const lines = channelNumbers(channels).map((channel): PatchLine => {
    const source = sourceOf(values, channel)
    const isOnAtInput = values[paramKey(stripId('ch', channel), P.preampPhantom)] === true
    return { name: nameOf(values, channel), phantom: !!source && mayHavePreamp(source.group) && isOnAtInput }
  })
  const last = lines.findLastIndex((line) => !isBlank(line))
  return lines.slice(0, last + 1)
}

function nameOf(values: Values, channel: number): string {
  const source = sourceOf(values, channel)
  const sourceName = source && textAt(values, sourceKey(source, P.name))
  const name = shownStripName(stripId('ch', channel), (key) => values[key]).trim() || (sourceName ?? '')
  return name.slice(0, PATCH_NAME_MAX)
}

const CHANNEL_PATHS = [
  P.inputSourceGroup,
  P.inputSourceIndex,
  P.preampPhantom,
  P.shownName,
  P.name,
  P.customLink,
] as const

/** What a plan reads of each channel. */
export const planChannelKeys = (count: number): ParamKey[] =>
  channelNumbers(count).flatMap((channel) => CHANNEL_PATHS.map((path) => paramKey(stripId('ch', channel), path)))

/** What it then reads of the inputs behind them. */
export const planSourceKeys = (values: Values, count: number): ParamKey[] =>
  channelNumbers(count).flatMap((channel) => {
    const source = sourceOf(values, channel)
    return source ? [P.name, P.ioMode, P.remoteActive].map((path) => sourceKey(source, path)) : []
  })

/** Of a whole console, only what a plan reads. */
export function pickPlanValues(values: Values, count: number): ParamValues {
  const picked: ParamValues = {}
  for (const key of [...planChannelKeys(count), ...planSourceKeys(values, count)]) {
    const value = values[key]
    if (value !== undefined) picked[key] = value
  }
  return picked
}

function sourceOf(values: Values, channel: number): Source | undefined {
  const strip = stripId('ch', channel)
  const group = textAt(values, paramKey(strip, P.inputSourceGroup))
  const index = values[paramKey(strip, P.inputSourceIndex)]
  if (!group || group === 'OFF' || typeof index !== 'number' || index < 1) return undefined
  return { group, index }
}

function parseSource(text: string): Source {
  const [group = '', index] = text.split(' ')
  return { group, index: Number(index) }
}

const sourceKey = ({ group, index }: Source, path: string) => paramKey(ioId('in', group, index), path)

function textAt(values: Values, key: ParamKey): string | undefined {
  const value = values[key]
  return typeof value === 'string' ? value : undefined
}

const channelNumbers = (count: number) => Array.from({ length: count }, (_, at) => at + 1)
