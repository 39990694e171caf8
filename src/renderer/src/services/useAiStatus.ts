import { useEffect, useState } from 'react'
import type { AiStatus } from '../../../shared/ipc/records'
import { api } from './api'

/** Whether the assistant has its key. Nothing until the computer has answered; whoever changes it puts in the new one. */
export function useAiStatus() {
  const [status, setStatus] = useState<AiStatus>()
  useEffect(() => {
    let shown = true
    void api()
      .ai.status()
      .then((answer) => shown && answer.ok && setStatus(answer.value))
    return () => {
      shown = false
    }
  }, [])
  return [status, setStatus] as const
}
