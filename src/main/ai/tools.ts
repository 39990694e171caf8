/*
 * Carries out the assistant's tool calls and puts the outcome into text. The dispatcher from
 * createTools picks a handler by name. Handlers read values, policy and topology through deps at
 * each call, while the keys to search come with the asking. The propose tools hand over to
 * Proposals; the others only read. A request that can't be met, such as a pattern without matches,
 * gives a result marked as an error instead of an exception.
 */
import { playsAlt } from '../../shared/domain/altSources'
import { STRIP_KINDS, type StripKind, stripId } from '../../shared/domain/entities'
import { linkedTarget } from '../../shared/domain/linkedDesk'
import { P, type ParamKey, type ParamValue, paramKey } from '../../shared/domain/params'
import type { PatchList } from '../../shared/domain/patchLists'
import { identityKey, shownStripName } from '../../shared/domain/strips'
import { type AiActions, localScenes, textOf } from './actions'
import { visible } from './catalog'
import { matchKeys } from './matchKeys'
import { type Asking, type Proposals, type ProposalsDeps, recordOf, type ToolResult } from './Proposals'
import { dayAndMinute, showValue } from './paramTexts'

const MAX_RESULTS = 300
/**
 * In characters, over all the patch lists together.
 */
const PATCH_TEXT_MAX = 12_000

export interface ToolDeps extends Pick<ProposalsDeps, 'value' | 'policy' | 'topology'> {
  actions: AiActions
}

type Tool = (input: Record<string, unknown>, asking: Asking) => ToolResult | Promise<ToolResult>

/** What happens when the assistant calls a tool. What it can't have comes back as an error, so that it can help itself. */
export function createTools(deps: ToolDeps, proposals: Proposals) {
  const { actions } = deps
  const tools: Record<string, Tool> = {
    find_params: ({ pattern }, { descriptors }) => findParams(textOf(pattern), descriptors, deps),
    list_strips: ({ kind }) => listStrips(textOf(kind ?? 'ch'), deps),
    propose_changes: (input, asking) => proposals.proposeChanges(asking, input),
    list_scenes: async () => ({ text: [...(await sceneLines(actions)), ...showLines(actions)].join('\n') }),
    list_patch_lists: () => listPatchLists(actions),
    app_status: () => ({ text: [...actions.status(), linkedDeskLine(actions)].join('\n') }),
    propose_action: (input, asking) => proposals.proposeAction(asking, input, actions),
  }
  return async (name: string, input: unknown, asking: Asking): Promise<ToolResult> => {
    // A plain lookup would also find inherited names: "constructor" would give a function, and it
    // would be called.
    const tool = Object.hasOwn(tools, name) ? tools[name] : undefined
    return tool ? tool(recordOf(input), asking) : refusal(`Unknown tool ${name}`)
  }
}

const refusal = (text: string): ToolResult => ({ text, isError: true })

function findParams(pattern: string, descriptors: Asking['descriptors'], { value, policy }: ToolDeps): ToolResult {
  // The policy filters before the pattern does, so keys that the user can't see are neither listed
  // nor counted, and a pattern that fits only those reads as no match.
  const found = matchKeys(
    pattern,
    visible(descriptors, policy()).map(({ key }) => key),
  )
  if (found.length === 0)
    return refusal('No parameters match that pattern. Check the catalogue for the path, and the entity name.')
  // Looking for the pastor among the strips' names, it would find one that a linked strip doesn't show.
  const shown = (key: ParamKey) => value(identityKey(key, value, (source) => value(source) !== undefined))
  // Cut after sorting, so these are the first 300 in natural order. The line keeps the matched key
  // even if its value is read from another.
  const lines = found.slice(0, MAX_RESULTS).map((key) => `${key} = ${showValue(shown(key))}`)
  // 301 matches leave 1 and add the closing line; with 300 or fewer this is zero or negative, and
  // none is added.
  const rest = found.length - MAX_RESULTS
  return { text: [...lines, ...(rest > 0 ? [`… ${rest} more: narrow the pattern`] : [])].join('\n') }
}

function listStrips(kind: string, { value, policy, topology }: ToolDeps): ToolResult {
  const { visibleKinds } = policy().scope
  const known = STRIP_KINDS.find((each) => each === kind)
  // For a user with limited kinds, a kind that doesn't exist ends here too; one who sees all gets
  // the refusal below.
  if (visibleKinds !== 'all' && !(known && visibleKinds.includes(known)))
    return refusal(`The signed-in user can’t see ${kind} strips.`)
  // Undefined for an unknown kind or while there is no topology; both are refused just like a
  // count of 0.
  const count = known && topology()?.strips[known]
  if (!known || !count) return refusal(`This console has no ${kind} strips.`)
  return { text: Array.from({ length: count }, (_, at) => stripLine(known, at + 1, value)).join('\n') }
}

function stripLine(kind: StripKind, index: number, value: ToolDeps['value']): string {
  const strip = stripId(kind, index)
  const name = JSON.stringify(shownStripName(strip, value))
  const main = sourceAt(value(paramKey(strip, P.inputSourceGroup)), value(paramKey(strip, P.inputSourceIndex)))
  // Without a source main is empty, and so is the whole addition: the line is then just ch.2 "".
  const line = `${strip} ${name}${main && ` source ${main}`}`
  if (!playsAlt(strip, value)) return line
  const alt = sourceAt(value(paramKey(strip, P.inputAltSourceGroup)), value(paramKey(strip, P.inputAltSourceIndex)))
  // The main source stays in the line, since it is still set. An alt source that is off or unknown
  // reads as OFF, so the sentence keeps its end.
  return `${line}, not heard now: it plays its alt source ${alt || 'OFF'}`
}

/**
 * LCL and 1 give "LCL 1", and a group without a known index stands alone. OFF and a missing group
 * both give an empty text, which callers take as no source.
 */
const sourceAt = (group: ParamValue | undefined, index: ParamValue | undefined): string =>
  !group || group === 'OFF' ? '' : `${group}${index === undefined ? '' : ` ${index}`}`

async function sceneLines({ scenes }: AiActions): Promise<string[]> {
  const saved = await localScenes(scenes)
  // Anything but an array is a failure. Told as a line instead of a refusal, it leaves room for
  // the console's show in the same answer.
  if (!Array.isArray(saved)) return [`Scenes on this computer: ${saved.error.message}`]
  if (saved.length === 0) return ['Scenes on this computer: none saved.']
  const lines = saved.map(({ id, name, notes, paramCount, updatedAt }) => {
    // A count of 0 is left out like a missing one.
    const settings = paramCount ? `, ${paramCount} settings` : ''
    return `  "${name}" (id ${id}), saved ${dayAndMinute(updatedAt)}${settings}${notes ? `, note: ${notes}` : ''}`
  })
  return ['Scenes on this computer:', ...lines]
}

function showLines({ library }: AiActions): string[] {
  const { supported, showOpen, show, scenes, activeIndex } = library.getState()
  if (!supported) return ['Console show: this console’s scenes can’t be driven from here.']
  if (!showOpen) return ['Console show: no show is open on the console.']
  const title = `Console show${show ? ` "${show}"` : ''} (scenes can be loaded, not saved, from here):`
  if (scenes.length === 0) return [title, '  no scenes']
  // The number is the scene's own index, not its place in the list, because a console scene can be
  // asked for by that number and its name.
  return [title, ...scenes.map(({ index, name }) => `  ${index} "${name}"${index === activeIndex ? ' (loaded)' : ''}`)]
}

async function listPatchLists({ patchLists }: AiActions): Promise<ToolResult> {
  const listed = await patchLists.list()
  if (!listed.ok) return refusal(listed.error.message)
  if (listed.value.length === 0) return { text: 'No patch lists are saved in the app.' }
  // The cut falls on the joined text, so the last lists go first.
  return { text: listed.value.map(patchListText).join('\n\n').slice(0, PATCH_TEXT_MAX) }
}

/**
 * Numbered from 1 in the order of the lines, so that a number can be read as a channel.
 */
const patchListText = ({ name, notes, lines }: PatchList): string =>
  [
    `"${name}"${notes ? ` (${notes})` : ''}:`,
    ...lines.map((line, at) => `  ${at + 1} ${JSON.stringify(line.name)}${line.phantom ? ' 48V' : ''}`),
  ].join('\n')

function linkedDeskLine({ linked }: AiActions): string {
  const { settings, connection } = linked.getState()
  const target = linkedTarget(settings)
  if (!target) return 'No second desk is linked'
  // Until the connection knows the desk's name, its host is shown.
  const name = connection.identity?.name ?? target.host
  return `Linked desk "${settings.label}" (${name}): ${connection.status}; this desk is labelled "${settings.primaryLabel}"`
}
