/** Between a strip's number and its name. */
const BETWEEN = ' · '

/**
 * The options found for a typed text, in the order in which Enter should take them: what bears that very name or number,
 * then what holds the text as it was typed. "Choir L" holds the letters of "Choir R" too, and "30" those of "3". Groups
 * stay whole.
 */
export function bestFirst<Option>(
  found: readonly Option[],
  typed: string,
  labelOf: (option: Option) => string,
  groupOf: (option: Option) => string = () => '',
): Option[] {
  const text = typed.trim().toLowerCase()
  const ranks = new Map(found.map((option) => [option, rankOf(labelOf(option).toLowerCase(), text)]))
  const byRank = [...found].sort((a, b) => (ranks.get(a) ?? 0) - (ranks.get(b) ?? 0))
  const groups = [...new Set(byRank.map(groupOf))]
  return groups.flatMap((group) => byRank.filter((option) => groupOf(option) === group))
}

function rankOf(label: string, text: string): number {
  const [number = '', ...names] = label.split(BETWEEN)
  if (number === text || number.endsWith(` ${text}`) || names.includes(text)) return 0
  return label.includes(text) ? 1 : 2
}
