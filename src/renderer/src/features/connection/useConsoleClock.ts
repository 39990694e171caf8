import { useEffect, useState } from 'react'
import { P, paramKey } from '../../../../shared/domain/params'
import { useConnectionStore } from '../../state/connectionStore'
import { useBool, useString } from '../../state/selectors'
import { formatDeskTime, parseDeskTime } from './deskTime'

export const CLOCK_ERROR_HINT =
  'The console reports a clock error: its clock has probably lost time while unpowered. Set the date and time on the desk.'

interface ConsoleClockReading {
  time: string
  date: string
  error: boolean
}

/** The console's own clock, while one is connected. */
export function useConsoleClock(): ConsoleClockReading | undefined {
  const reported = useString(paramKey('sys', P.clockTime))
  const date = useString(paramKey('sys', P.clockDate))
  const error = useBool(paramKey('sys', P.clockError))
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  const time = useTicking(reported, connected)
  return connected && reported !== '' ? { time, date, error } : undefined
}

/** The desk says the time about every 15 s; in between it goes on here. What is no time stands as it is. */
function useTicking(reported: string, running: boolean): string {
  const [time, setTime] = useState(reported)
  useEffect(() => {
    const seconds = running ? parseDeskTime(reported) : undefined
    if (seconds === undefined) {
      setTime(reported)
      return undefined
    }
    const twelveHour = /[AP]M/i.test(reported)
    const readAt = heardAt(reported)
    let timer: ReturnType<typeof setTimeout>
    const tick = () => {
      const elapsedMs = performance.now() - readAt
      setTime(formatDeskTime(seconds + elapsedMs / 1000, twelveHour))
      timer = setTimeout(tick, 1000 - (elapsedMs % 1000))
    }
    tick()
    return () => clearTimeout(timer)
  }, [reported, running])
  return time
}

let heard = { text: '', at: 0 }

/** When the desk said this time. A clock that is opened later shows the same as the others. */
function heardAt(text: string): number {
  if (heard.text !== text) heard = { text, at: performance.now() }
  return heard.at
}
