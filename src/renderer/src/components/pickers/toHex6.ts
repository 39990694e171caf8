/** What the system's colour picker can show of a colour; black when it is no plain hex colour. */
export function toHex6(color: string | undefined): string {
  const [, digits] = /^#([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(color ?? '') ?? []
  if (!digits) return '#000000'
  return `#${digits.length === 3 ? digits.replace(/./g, '$&$&') : digits}`.toLowerCase()
}
