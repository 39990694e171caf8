import { WORK_KINDS, type WorkKind } from '../../../shared/ipc/records'
import { api } from '../services/api'
import { tabStorage } from '../utils/textStorage'
import { signedInAs, useSessionStore } from './sessionStore'

interface Kept<Work> {
  owner: string
  work: Work
}

/**
 * What somebody is working on, kept where a reload or a crash of the page doesn't reach it. Another user may sign in after
 * that, who doesn't get it.
 */
export const keptWork = <Work>(key: string) => ({
  read(): Work | undefined {
    const kept: Kept<Work> | null = JSON.parse(tabStorage.read(key) ?? 'null')
    return kept?.owner === owner() ? kept.work : undefined
  },
  write: (work: Work) => tabStorage.write(key, JSON.stringify({ owner: owner(), work } satisfies Kept<Work>)),
  forget: () => tabStorage.remove(key),
})

/** On the computer, a power cut takes at most so much of it. */
const NOTED_AFTER_MS = 1000

const keyOf = (kind: WorkKind) => `corvane.unsaved.${kind}`

/** The same for what a power cut mustn't take either: the computer notes it on its disk. A tablet's tab outlives that. */
export function lastingWork<Work>(kind: WorkKind) {
  const kept = keptWork<Work>(keyOf(kind))
  let isWaiting = false

  function note() {
    isWaiting = false
    const json = tabStorage.read(keyOf(kind))
    if (json !== undefined) void api().window.keepWork(kind, json)
  }

  return {
    read: kept.read,
    write(work: Work) {
      kept.write(work)
      if (!isWaiting) setTimeout(note, NOTED_AFTER_MS)
      isWaiting = true
    },
    forget() {
      kept.forget()
      void api().window.forgetWork(kind)
    },
  }
}

/** Gives this tab what a power cut has left. After a crash of the page alone it has all of it, to the last edit. */
export async function restoreWork(): Promise<void> {
  const restore = async (kind: WorkKind) => {
    const left = await api().window.getWork(kind)
    if (left.ok && left.value && tabStorage.read(keyOf(kind)) === undefined)
      tabStorage.write(keyOf(kind), JSON.stringify(left.value))
  }
  await Promise.all(WORK_KINDS.map(restore))
}

const owner = () => signedInAs(useSessionStore.getState())
