import { useEffect, useState } from 'react'
import type { RemoteStatus } from '../../../../shared/ipc/records'
import { api } from '../../services/api'

/** Which tablets may work with this computer, as others change it too. */
export function useRemoteStatus() {
  const [status, setStatus] = useState<RemoteStatus>()
  useEffect(() => {
    let shown = true
    const { remote } = api()
    const stop = remote.onStatus(setStatus)
    void remote.get().then((answer) => shown && answer.ok && setStatus(answer.value))
    return () => {
      shown = false
      stop()
    }
  }, [])
  return [status, setStatus] as const
}
