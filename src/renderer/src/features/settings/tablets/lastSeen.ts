/** When a tablet was last connected, as one would say it. Both times in ms since 1970. */
export function lastSeenText(lastSeenAt: number | undefined, now: number): string {
  if (!lastSeenAt) return 'never connected'
  const minutes = Math.round((now - lastSeenAt) / 60_000)
  if (minutes < 1) return 'last seen just now'
  if (minutes < 60) return `last seen ${minutes} min ago`
  const hours = Math.round(minutes / 60)
  return hours < 48 ? `last seen ${hours} h ago` : `last seen ${new Date(lastSeenAt).toLocaleDateString()}`
}
