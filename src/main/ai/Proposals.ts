import type { ConsoleTopology } from '../../shared/domain/console'
import { isStripId } from '../../shared/domain/entities'
import {
  isModelPath,
  isPreampPath,
  type ParamChange,
  type ParamDescriptor,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../shared/domain/params'
import { identityKey, inputOf, type ParamLookup } from '../../shared/domain/strips'
import { emptiedBy, isLeftBehind } from '../../shared/fx/inserts'
import type { AiApplyResult, AiProposal, ConfirmedWrite } from '../../shared/ipc/records'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import { createId } from '../../shared/utils/createId'
import { displayValue } from '../../shared/utils/displayValue'
import { hasMoved, type Shown } from '../../shared/utils/hasMoved'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import { familyBelow } from '../services/ConsoleSetter'
import { type ActionOutcome, type AiActions, isAction, planAction, textOf } from './actions'
import { visible } from './catalog'
import { coerce } from './coerce'
import { contradictions } from './contradictions'
import { naturalOrder } from './matchKeys'
import { label } from './paramTexts'
import { valuesBefore } from './valuesBefore'

const MAX_CHANGES = 2000
const SHOWN_PROBLEMS = 25
const SUMMARY_MAX = 200
const KEPT_PER_CALLER = 10

/** Who asks, and about which console. */
export interface Asking {
  caller: string
  /** As they were when the question was asked. */
  descriptors: readonly ParamDescriptor[]
  serial: string | undefined
  scenesLoaded: number
}

export interface ProposalsDeps {
  /** Of the connected console. */
  descriptors(): readonly ParamDescriptor[]
  value(key: ParamKey): ParamValue | undefined
  /** When anybody switched it last, on the clock of `performance.now()`. */
  switchedAt(key: ParamKey): number
  topology(): ConsoleTopology | undefined
  /** Of whoever the current call is for. */
  policy(): PermissionPolicy
  /** Of the console at the other end right now. */
  serial(): string | undefined
  /** Another number once a scene was loaded on that console, by whomever. */
  scenesLoaded(serial: string | undefined): number
  /** Asks the console for its scene: while another client is told of loads, we find them seconds later. */
  lookForScene(): Promise<unknown>
  /** Reads the inputs whose own preamps are changed: otherwise nobody knows them, and no write reaches them. */
  reachInputs(changes: readonly ParamChange[]): Promise<void>
  /** Answers once the console has been read back. */
  setConfirmed(changes: readonly ParamChange[]): Promise<IpcResult<ConfirmedWrite>>
  log: CategoryLogger
}

/** What a tool tells the assistant, and shows the engineer. */
export interface ToolResult {
  text: string
  isError?: boolean
  proposal?: AiProposal
}

interface Pending {
  id: string
  caller: string
  summary: string
  serial: string | undefined
  scenesLoaded: number
  /** None for an action. */
  changes: readonly ParamChange[]
  /** What the card said that each of them was. */
  shown?: ReadonlyMap<ParamKey, Shown>
  run?: () => Promise<IpcResult<ActionOutcome>>
  /** Present once applied: the values before, as far as they were known. */
  previous?: readonly ParamChange[]
}

/** What the assistant would do. It waits here until whoever asked for it says yes, and can be taken back once. */
export class Proposals {
  readonly #deps: ProposalsDeps
  readonly #pending = new Map<string, Pending>()
  /** When the assistant has changed it last, also by an undo: that is nobody's hand on what an earlier card has set. */
  readonly #setAt = new Map<ParamKey, number>()

  constructor(deps: ProposalsDeps) {
    this.#deps = deps
  }

  /** Everything or nothing: the assistant has to mend what is wrong first. */
  async proposeChanges(asking: Asking, input: Record<string, unknown>): Promise<ToolResult> {
    const entries: unknown[] = Array.isArray(input.changes) ? input.changes : []
    if (entries.length === 0) return refusal('No changes given.')
    if (entries.length > MAX_CHANGES)
      return refusal(`Too many changes (${entries.length}); at most ${MAX_CHANGES} at once.`)

    const policy = this.#deps.policy()
    const mayWrite = writableBy(policy)
    const known = new Map<string, ParamDescriptor>()
    for (const descriptor of visible(asking.descriptors, policy)) known.set(descriptor.key, descriptor)
    const taken = new Map<ParamKey, ParamValue>()
    const problems: string[] = []
    for (const entry of entries) {
      const { key: givenKey, value: givenValue } = recordOf(entry)
      const key = textOf(givenKey)
      const descriptor = known.get(key)
      if (!descriptor) problems.push(`${key}: no such parameter`)
      else if (descriptor.readOnly) problems.push(`${key}: read-only`)
      else if (!mayWrite(descriptor.key)) problems.push(`${key}: the signed-in user may not change this`)
      else {
        const read = coerce(descriptor, textOf(givenValue))
        if (read.problem === undefined) taken.set(descriptor.key, read.value)
        else problems.push(`${key}: ${read.problem}`)
      }
    }
    const { value } = this.#deps
    const then: ParamLookup = (key) => taken.get(key) ?? value(key)
    // A linked strip would take a name, and go on showing that of its input.
    const shownAt = (key: ParamKey) => identityKey(key, then, (source) => known.has(source))
    for (const key of taken.keys())
      if (!mayWrite(shownAt(key)))
        problems.push(`${key}: the strip is linked and shows its input’s, which the signed-in user may not change`)
    problems.push(...contradictions(taken, value, this.#deps.topology(), shownAt))
    if (problems.length > 0) return refusal(NOT_PROPOSED + listOf(problems))
    // The card says from whom an effect is taken, and an undo puts it back there.
    const asked = Array.from(taken, ([key, value]) => ({ key, value }))
    for (const { key, value: emptied } of emptiedBy(asked, value)) if (mayWrite(key)) taken.set(key, emptied)

    // The card names the strips that were asked for, wherever their names are kept.
    const askedAt = new Map(Array.from(taken.keys(), (key) => [shownAt(key), key]))
    const askedFor = ({ key }: ParamChange) => askedAt.get(key) ?? key
    const due = new Map(Array.from(taken, ([key, wanted]) => [shownAt(key), wanted]))
    const changes = (await this.#atTheirInputs(due)).sort((a, b) => naturalOrder()(askedFor(a), askedFor(b)))
    const rows = changes.map((change) => ({
      key: change.key,
      label: label(askedFor(change), value),
      from: displayValue(value(change.key)),
      to: displayValue(change.value),
    }))
    const total = changes.length
    const shown = new Map(
      changes.map(({ key }) => [key, { value: value(key), isGradual: known.get(key)?.type === 'float' }]),
    )
    const { id, summary } = this.#keep(asking, textOf(input.summary) || `${total} changes`, { changes, shown })
    const unchanged = rows.filter(({ from, to }) => from === to).length
    const already = unchanged > 0 ? `, ${unchanged} already at that value` : ''
    return {
      text: `Shown to the engineer for review (${total} changes${already}); they apply it. Reply with one short sentence; don’t say it is done.`,
      proposal: { id, summary, rows, total },
    }
  }

  async proposeAction(asking: Asking, input: Record<string, unknown>, services: AiActions): Promise<ToolResult> {
    const kind = textOf(input.action)
    if (!isAction(kind)) return refusal(`Unknown action "${kind}".`)
    const plan = await planAction(kind, input, { caller: asking.caller, policy: this.#deps.policy() }, services)
    if (typeof plan === 'string')
      return refusal(`Not proposed: ${plan}. Tell the engineer, or fix it and propose again.`)
    const { rows, button, isDestructive, saves, sets, run } = plan
    const { id, summary } = this.#keep(asking, textOf(input.summary) || (rows[0]?.label ?? ''), { changes: [], run })
    return {
      text: 'Shown to the engineer to confirm; nothing happens until they press the button. Reply with one short sentence; don’t say it is done.',
      proposal: {
        id,
        summary,
        rows,
        total: 1,
        action: { button, destructive: isDestructive, ...(saves && { saves }), ...(sets && { sets }) },
      },
    }
  }

  async apply(caller: string, id: string): Promise<IpcResult<AiApplyResult>> {
    await this.#lookAtConsole(id)
    const pending = this.#find(caller, id)
    if (!pending) return fail('NOT_FOUND', 'That proposal has expired: ask again')
    if (pending.previous) return fail('CONFLICT', 'Already applied')
    if (this.#isOutdated(pending)) return fail('CONFLICT', 'A scene was loaded since this was proposed: ask again')
    return pending.run ? this.#act(pending, pending.run) : this.#change(pending)
  }

  async undo(caller: string, id: string): Promise<IpcResult<AiApplyResult>> {
    await this.#lookAtConsole(id)
    const pending = this.#find(caller, id)
    if (!pending?.previous) return fail('NOT_FOUND', 'Nothing to undo')
    const { previous, summary } = pending
    if (this.#isOutdated(pending))
      return fail('CONFLICT', 'A scene was loaded since, so nothing was undone. What it doesn’t hold is still changed.')
    if (previous.length === 0)
      return fail('NOT_FOUND', 'The previous values weren’t known, so there is nothing to put back')
    const ours = this.#stillOurs(pending.changes, previous)
    const kept = previous.length - ours.length
    if (ours.length === 0) return fail('CONFLICT', 'Nothing is left to undo: somebody has changed these settings since')
    const mayWrite = writableBy(this.#deps.policy())
    const allowed = ours.filter(({ key }) => mayWrite(key))
    if (allowed.length === 0) return fail('PERMISSION_DENIED', 'The signed-in user may not undo these changes')
    const written = await this.#set(allowed)
    if (!written.ok) return written
    const { missing } = written.value
    if (missing.length > 0) return notTaken(missing.length, allowed.length)
    const skipped = ours.length - allowed.length
    this.#deps.log.info('AI changes undone', { summary, changes: allowed.length, kept, skipped })
    // The rest waits for somebody who may undo it.
    if (skipped) pending.previous = ours.filter(({ key }) => !mayWrite(key))
    else this.#pending.delete(id)
    return ok({ applied: allowed.length, ...(kept && { kept }), ...(skipped && { skipped }) })
  }

  /** The link may have been lost since the card was made. */
  async #lookAtConsole(id: string): Promise<void> {
    const { lookForScene, reachInputs } = this.#deps
    await Promise.all([lookForScene(), reachInputs(this.#pending.get(id)?.changes ?? [])])
  }

  /**
   * Gain and 48 V belong to the socket. Those of a strip that gets another input are the new one's, where 48 V would stay on
   * once the strip is back at its old one: by the input's own key they are shown as they are, and put back.
   */
  async #atTheirInputs(asked: ReadonlyMap<ParamKey, ParamValue>): Promise<ParamChange[]> {
    const { value, reachInputs } = this.#deps
    const atInput = (key: ParamKey): ParamKey => {
      const { entity, path } = splitParamKey(key)
      if (!isPreampPath(path) || !isStripId(entity)) return key
      const next = inputOf(entity, (each) => asked.get(each) ?? value(each))
      return next === inputOf(entity, value) ? key : paramKey(next, path)
    }
    // Two strips may get the same one.
    const due = new Map(Array.from(asked, ([key, wanted]) => [atInput(key), wanted]))
    const changes = Array.from(due, ([key, wanted]) => ({ key, value: wanted }))
    await reachInputs(changes)
    return changes
  }

  async #act(pending: Pending, run: () => Promise<IpcResult<ActionOutcome>>): Promise<IpcResult<AiApplyResult>> {
    const outcome = await this.#once(pending, [], run)
    if (!outcome.ok) return outcome
    this.#deps.log.info('AI action done', { summary: pending.summary, outcome: outcome.value.message })
    return ok({ applied: 1, ...outcome.value })
  }

  async #change(pending: Pending): Promise<IpcResult<AiApplyResult>> {
    const { descriptors, value, policy, log } = this.#deps
    const { changes, summary } = pending
    const mayWrite = writableBy(policy())
    const allowed = changes.filter(({ key }) => mayWrite(key))
    if (allowed.length === 0) return fail('PERMISSION_DENIED', 'The signed-in user may not make these changes')
    if (allowed.some((change) => hasMoved(pending.shown?.get(change.key), value(change.key), change.value)))
      return fail('CONFLICT', 'Somebody has changed these settings since: ask again')
    // An undo would take an effect to an insert that only goes on naming it, and off the strip where it works.
    const held = (key: ParamKey) => (isLeftBehind(key, value) ? 'NONE' : value(key))
    const { previous, unknown: notRestorable } = valuesBefore(allowed, held, descriptors)
    const written = await this.#once(pending, previous, async () => {
      const answer = await this.#set(allowed)
      const isInVain = answer.ok && answer.value.missing.length === allowed.length
      return isInVain ? notTaken(allowed.length, allowed.length) : answer
    })
    if (!written.ok) return written
    const { missing } = written.value
    const applied = allowed.length - missing.length
    const skipped = changes.length - allowed.length
    log.info('AI changes applied', { summary, changes: applied, skipped, notRestorable, missing: missing.slice(0, 20) })
    return ok({
      applied,
      ...(skipped && { skipped }),
      ...(missing.length > 0 && { notTaken: missing.length }),
      ...(notRestorable && { notRestorable }),
    })
  }

  async #set(changes: readonly ParamChange[]): Promise<IpcResult<ConfirmedWrite>> {
    const { setConfirmed, value: held } = this.#deps
    const due = changes.filter(({ key, value }) => !sameValue(held(key), value))
    const written = await setConfirmed(changes)
    for (const { key } of due) this.#setAt.set(key, performance.now())
    return written
  }

  /**
   * Hours later a fader stands where somebody has put it, and a microphone that he has opened for a word is muted because he
   * wants it so. What lies beneath a model is his together with the model.
   */
  #stillOurs(changes: readonly ParamChange[], previous: readonly ParamChange[]): readonly ParamChange[] {
    const { switchedAt, value } = this.#deps
    const applied = new Map(changes.map(({ key, value }) => [key, value]))
    const isTheirs = ({ key, value: before }: ParamChange) => {
      const now = value(key)
      if (!applied.has(key) || sameValue(now, before)) return false
      return !sameValue(now, applied.get(key) ?? before) || switchedAt(key) > (this.#setAt.get(key) ?? 0)
    }
    const theirs = new Set(previous.filter(isTheirs).map(({ key }) => key))
    const families = [...theirs].filter((key) => isModelPath(splitParamKey(key).path)).map(familyBelow)
    return previous.filter(({ key }) => !theirs.has(key) && !families.some((family) => key.startsWith(family)))
  }

  /** Marked as applied before it runs: a second press must not run it twice. After a failure it can be pressed again. */
  async #once<T>(pending: Pending, previous: readonly ParamChange[], run: () => Promise<IpcResult<T>>) {
    pending.previous = previous
    let outcome: IpcResult<T> | undefined
    try {
      outcome = await run()
    } finally {
      if (!outcome?.ok) delete pending.previous
    }
    return outcome
  }

  /** What was meant for one desk must not reach another. */
  #find(caller: string, id: string): Pending | undefined {
    const pending = this.#pending.get(id)
    if (pending?.caller !== caller) return undefined
    const serial = this.#deps.serial()
    const isElsewhere = serial && pending.serial && serial !== pending.serial
    return isElsewhere ? undefined : pending
  }

  /** "Vocals down 3 dB" are other levels by now, and those from before would be the last scene's. */
  #isOutdated = ({ scenesLoaded, serial }: Pending) => scenesLoaded !== this.#deps.scenesLoaded(serial)

  #keep(
    { caller, serial, scenesLoaded }: Asking,
    summary: string,
    work: Pick<Pending, 'changes' | 'shown' | 'run'>,
  ): Pending {
    const pending: Pending = {
      id: createId(),
      caller,
      serial,
      scenesLoaded,
      summary: summary.slice(0, SUMMARY_MAX),
      ...work,
    }
    this.#pending.set(pending.id, pending)
    // What is only asked about must not take away the way back from what was applied.
    const own = this.#ownOf(caller)
    for (const kind of [own.filter(canUndo), own.filter((each) => !canUndo(each))])
      for (const { id } of kind.slice(0, -KEPT_PER_CALLER)) this.#pending.delete(id)
    return pending
  }

  /** Those that can still be applied or undone. */
  kept = (caller: string): string[] => this.#ownOf(caller).map(({ id }) => id)

  #ownOf = (caller: string) => [...this.#pending.values()].filter((each) => each.caller === caller)
}

const canUndo = ({ previous = [] }: Pending) => previous.length > 0

const notTaken = (missing: number, total: number) =>
  fail(
    'TIMEOUT',
    `The console hasn’t taken ${missing === total ? 'the changes' : `${missing} of ${total} changes`}: try again`,
  )

const NOT_PROPOSED = 'Not proposed. Fix these and propose again (or tell the engineer why not):\n'

const refusal = (text: string): ToolResult => ({ text, isError: true })

function listOf(problems: readonly string[]): string {
  const rest = problems.length - SHOWN_PROBLEMS
  return [...problems.slice(0, SHOWN_PROBLEMS), ...(rest > 0 ? [`… and ${rest} more`] : [])].join('\n')
}

/** The assistant's input is read leniently. */
export const recordOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}
