import { useRef, useState } from 'react'
import { liveSerial } from '../../../../shared/domain/connection'
import type { ParamKey, ParamValue } from '../../../../shared/domain/params'
import type { AiApplyResult, AiProposal, AiProposalRow } from '../../../../shared/ipc/records'
import { displayValue } from '../../../../shared/utils/displayValue'
import { errorText } from '../../../../shared/utils/errorText'
import { isLoadedSince, loadsUntilNow } from '../../components/scenes/heldScene'
import { mayHoldTone } from '../../components/scenes/saveScene'
import { api } from '../../services/api'
import { connectionService } from '../../services/connectionService'
import { notify, notifyError } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useSceneStore } from '../../state/sceneStore'

/** Where a proposal stands; absent while it waits for the engineer. */
type ProposalState = 'applying' | 'applied' | 'undone' | 'discarded'

export interface Entry {
  /** Never given twice: an answer that comes late must not reach another entry. */
  id: number
  role: 'you' | 'claude'
  text: string
  /** The serial number of the console that it is about. */
  desk?: string | undefined
  /** What had been loaded there when it was asked. */
  loads?: string
  proposal?: AiProposal | undefined
  state?: ProposalState | undefined
  /** The computer has let go of it: it can be neither applied nor undone. */
  isExpired?: boolean
  /** How many changes were applied. */
  applied?: number | undefined
  /** What was left out, or can't be undone. */
  note?: string | undefined
  /** So many settings Undo can’t bring back. */
  notRestorable?: number | undefined
  /** What an action did, or why it did not complete. What Undo did, where not all is as before. */
  done?: string | undefined
}

export interface ProposalActions {
  apply(entry: Entry): Promise<void>
  undo(entry: Entry): Promise<void>
  discard(entry: Entry): void
}

/** One conversation with the assistant. It lives as long as the page does. */
export function useConversation() {
  const [conversation, setConversation] = useState(newConversation)
  const [entries, setEntries] = useState<readonly Entry[]>([])
  const [busy, setBusy] = useState(false)
  const lastId = useRef(0)
  const [actions] = useState(() => proposalActions(change))

  function add(entry: Omit<Entry, 'id'>) {
    const id = ++lastId.current
    setEntries((before) => [...before, { id, ...entry }])
  }

  function change(id: number, news: Partial<Entry>) {
    setEntries((before) => before.map((entry) => (entry.id === id ? { ...entry, ...news } : entry)))
  }

  function expireAllBut(kept: readonly string[]) {
    const isGone = ({ proposal, isExpired }: Entry) => proposal && !isExpired && !kept.includes(proposal.id)
    setEntries((before) => before.map((entry) => (isGone(entry) ? { ...entry, isExpired: true } : entry)))
  }

  async function ask(text: string) {
    const desk = liveSerial(useConnectionStore.getState().connection)
    const loads = loadsUntilNow()
    add({ role: 'you', text })
    setBusy(true)
    try {
      const answer = await api().ai.ask(conversation, text)
      if (answer.ok) {
        const { text, proposal, kept } = answer.value
        if (kept) expireAllBut(kept)
        add({ role: 'claude', desk, loads, text, proposal })
      } else add({ role: 'claude', desk, text: answer.error.message })
    } catch (error) {
      add({ role: 'claude', text: errorText(error) })
    } finally {
      setBusy(false)
    }
  }

  function startAfresh() {
    void api().ai.reset(conversation)
    setConversation(newConversation())
    setEntries([])
  }

  return { entries, busy, ask, startAfresh, actions }
}

function proposalActions(change: (id: number, news: Partial<Entry>) => void): ProposalActions {
  return {
    async apply({ id, proposal, state }) {
      if (!proposal || state) return
      const { saves } = proposal.action ?? {}
      if (saves && !(await mayHoldTone(saves.name, saves.scope))) return
      change(id, { state: 'applying', proposal: asItStands(proposal) })
      let isTaken = false
      try {
        const answer = await api().ai.apply(proposal.id)
        if (!answer.ok) {
          const { code, message } = answer.error
          notifyError(answer.error)
          // The desk has moved on: another press is refused as well, long after the notice has gone.
          return change(id, { state: undefined, proposal, note: code === 'CONFLICT' ? message : undefined })
        }
        isTaken = true
        const { applied, client, message, notRestorable, recalled } = answer.value
        if (client === 'swapDesks' && !(await connectionService.swapDesks()))
          return change(id, { state: 'discarded', done: 'Not switched: the other desk did not take over.' })
        if (recalled) sceneService.recalled(recalled)
        change(id, { state: 'applied', applied, note: noteOn(answer.value), notRestorable, done: message })
      } catch (error) {
        const reason = errorText(error)
        notify('error', reason)
        // Once the computer has taken it, another press could only fail.
        change(id, isTaken ? { state: 'discarded', done: `Not completed: ${reason}` } : { state: undefined })
      }
    },

    async undo({ id, proposal, note, notRestorable, done }) {
      if (!proposal) return
      const answer = await api().ai.undo(proposal.id)
      if (!answer.ok) return notifyError(answer.error)
      const { kept, skipped } = answer.value
      const left = kept && `${kept} left alone: somebody has changed ${kept === 1 ? 'it' : 'them'} since.`
      const news = {
        note: [note, left].filter(Boolean).join(' '),
        done: kept || notRestorable ? 'Undone in part' : done,
      }
      if (!skipped) return change(id, { ...news, state: 'undone' })
      // Somebody else may undo these, and then the card must not go on saying so.
      notify('warning', leftOut(skipped))
      change(id, { ...news, applied: skipped })
    },

    discard: ({ id }) => change(id, { state: 'discarded' }),
  }
}

/** Control has moved to another desk: there it is refused, and its names would stand beside that one's values. */
export function useIsElsewhere({ desk }: Entry): boolean {
  const here = useConnectionStore(({ connection }) => liveSerial(connection))
  return desk !== undefined && here !== undefined && here !== desk
}

/** A cue has come while it waits for the engineer: the computer would refuse it with these words. */
export function useOutdated(entry: Entry): string | undefined {
  const { state, isExpired, loads } = entry
  const isWaiting = !useIsElsewhere(entry) && !state && !isExpired
  const isOutdated = useSceneStore(() => isWaiting && loads !== undefined && isLoadedSince(loads))
  return isOutdated ? 'A scene was loaded since this was proposed: ask again' : undefined
}

/** From here on its table tells what Undo brings back. */
function asItStands(proposal: AiProposal): AiProposal {
  const { values } = useConsoleStore.getState()
  const rows = proposal.rows.map((row) => ({ ...row, from: valueNow(row, values[row.key as ParamKey]) }))
  return { ...proposal, rows }
}

/** A hand at the desk moves on while the card is read. */
export const valueNow = ({ from }: AiProposalRow, value: ParamValue | undefined): string =>
  value === undefined ? from : displayValue(value)

function noteOn({ skipped, notTaken, notRestorable }: AiApplyResult): string | undefined {
  const sentences = []
  if (skipped) sentences.push(leftOut(skipped))
  if (notTaken) sentences.push(`${notTaken} missing: the console hasn’t taken ${notTaken === 1 ? 'it' : 'them'}.`)
  if (notRestorable) {
    const settings = notRestorable === 1 ? 'setting' : 'settings'
    sentences.push(
      `Undo can’t put back ${notRestorable} ${settings} whose previous value hadn’t been read from the console yet.`,
    )
  }
  return sentences.join(' ') || undefined
}

const leftOut = (skipped: number) =>
  `${skipped} left out: the signed-in user may not change ${skipped === 1 ? 'it' : 'them'}.`

const newConversation = () => `c-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`
