import { useEffect, useState } from 'react'
import type { AiStatus } from '../../../shared/ipc/records'
import { api } from './api'

const LOOK_AGAIN_MS = 3000

/** Whether the assistant has its key. Nothing until the computer has answered; whoever changes it puts in the new one. */
export function useAiStatus() {
  const [status, setStatus] = useState<AiStatus>()
  const isReady = status?.configured === true
  useEffect(() => {
    if (isReady) return
    let shown = true
    const look = async () => {
      const answer = await api().ai.status()
      if (shown && answer.ok) setStatus(answer.value)
    }
    void look()
    // Whoever reads on a tablet that the key is missing waits for somebody to enter it at the computer.
    const looking = setInterval(look, LOOK_AGAIN_MS)
    return () => {
      shown = false
      clearInterval(looking)
    }
  }, [isReady])
  return [status, setStatus] as const
}
