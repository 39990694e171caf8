import { useMemo, useState } from 'react'
import type { LogEntry } from '../../../../shared/domain/logs'
import { api } from '../../services/api'
import { notify } from '../../services/notices'
import { useLogStore } from '../../state/logStore'
import { mergeBySeq } from './logEntries'

/** Added to the request each time. */
const OLDER_PAGE = 1000
/** All that the computer keeps. */
const MAX_HISTORY = 5000

/** The live list, or the one of the moment in which it was paused, with what was loaded before it. */
export function useLog() {
  const live = useLogStore((store) => store.entries)
  const [frozen, setFrozen] = useState<readonly LogEntry[]>()
  const [older, setOlder] = useState<readonly LogEntry[]>([])
  const [history, setHistory] = useState<'more' | 'loading' | 'exhausted'>('more')
  const entries = useMemo(() => mergeBySeq(older, frozen ?? live), [older, frozen, live])
  const lastFrozen = frozen && (frozen.at(-1)?.seq ?? -1)

  return {
    entries,
    paused: frozen !== undefined,
    newWhilePaused: lastFrozen === undefined ? 0 : live.filter(({ seq }) => seq > lastFrozen).length,
    pause: () => setFrozen(live),
    resume: () => setFrozen(undefined),
    history,
    /** Whether older entries came. */
    async loadOlder(): Promise<boolean> {
      setHistory('loading')
      const limit = Math.min(MAX_HISTORY, entries.length + OLDER_PAGE)
      const answer = await api().logs.query({ limit })
      if (!answer.ok) {
        notify('error', `Could not load logs: ${answer.error.message}`)
        setHistory('more')
        return false
      }
      setOlder(answer.value)
      setHistory(answer.value.length < limit || limit === MAX_HISTORY ? 'exhausted' : 'more')
      return true
    },
  }
}

export async function openLogFolder(): Promise<void> {
  const answer = await api().logs.openFolder()
  if (!answer.ok) notify('error', `Could not open the log folder: ${answer.error.message}`)
}
