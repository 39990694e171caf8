import { useEffect, useState } from 'react'
import type { PatchList } from '../../../../shared/domain/patchLists'
import { api } from '../../services/api'

/** The stored lists, also as others save them: an old one would be applied, or saved over the new one. */
export function usePatchLists(): readonly PatchList[] {
  const [lists, setLists] = useState<readonly PatchList[]>([])
  useEffect(() => {
    let latest = 0
    const read = async () => {
      latest++
      const asked = latest
      const answer = await api().patchLists.list()
      if (answer.ok && asked === latest) setLists(answer.value)
    }
    void read()
    const stop = api().patchLists.onChanged(() => void read())
    return () => {
      latest++
      stop()
    }
  }, [])
  return lists
}
