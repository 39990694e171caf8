/**
 * Turns the desk's clock text into seconds since midnight and back, so that a caller can add
 * elapsed time in between. Text that doesn't match the pattern gives `undefined`, not an error.
 */
const DAY = 86_400
const DESK_TIME = /^\s*(\d{1,2}):(\d{2})(?::(\d{2}))?\s*(AM|PM)?\s*$/i

/** Seconds since midnight. The desk writes 24 hours or AM and PM, as it is set. */
export function parseDeskTime(text: string): number | undefined {
  const [matched, hours, minutes, seconds = '0', half] = DESK_TIME.exec(text) ?? []
  if (matched === undefined) return undefined
  return to24Hours(Number(hours), half?.toUpperCase()) * 3600 + Number(minutes) * 60 + Number(seconds)
}

/**
 * Twelve is the special hour: 12 AM becomes 0 and 12 PM stays 12, while 4 PM becomes 16.
 */
function to24Hours(hours: number, half: string | undefined): number {
  if (half === 'PM' && hours < 12) return hours + 12
  return half === 'AM' && hours === 12 ? 0 : hours
}

export function formatDeskTime(seconds: number, twelveHour: boolean): string {
  // Wraps into one day, also from below zero: 86401.2 gives 1 and -1 gives 86399.
  const ofDay = ((Math.floor(seconds) % DAY) + DAY) % DAY
  const hours = Math.floor(ofDay / 3600)
  const rest = `${twoDigits(Math.floor(ofDay / 60) % 60)}:${twoDigits(ofDay % 60)}`
  return twelveHour ? `${hours % 12 || 12}:${rest} ${hours < 12 ? 'AM' : 'PM'}` : `${twoDigits(hours)}:${rest}`
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
