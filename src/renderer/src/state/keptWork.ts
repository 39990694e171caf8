import { tabStorage } from '../utils/textStorage'
import { useSessionStore } from './sessionStore'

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

function owner(): string {
  const { profile, user } = useSessionStore.getState()
  return `${profile?.id} ${user?.id}`
}
