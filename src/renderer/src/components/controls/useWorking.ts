import { useState } from 'react'

/** Whether what was started last is still going on, for buttons that are off meanwhile. */
export function useWorking(): [working: boolean, work: (task: () => Promise<unknown>) => Promise<void>] {
  const [working, setWorking] = useState(false)
  return [
    working,
    async (task) => {
      setWorking(true)
      try {
        await task()
      } finally {
        setWorking(false)
      }
    },
  ]
}
