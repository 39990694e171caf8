/** What says 48 V beside a name. */
const MARK = '(?:[+p]?48 ?v|[+p]48|phantom(?: power)?)'
export const MARK_ALONE = new RegExp(`^${MARK}$`, 'i')
/** "KMS 105 (48V)" among the microphones. */
export const MARK_CELL = new RegExp(`^(?:.* )?\\(${MARK}\\)$|^${MARK}$`, 'i')
export const MARK_FIRST = new RegExp(`^${MARK}`, 'i')
export const NOT = `(?:${[
  "no|not|never|without|w/o(?:ut)?|minus|off|avoid|disable|(?:do|does|need)n['’]?t",
  'nein|keine?|nicht|nie(?:mals)?|ohne|geen|niet|zonder|ikke|ingen|inte|ej|uden|uten|utan|bez',
  'non|pas|sans|jamais|aucune?|sin|sem|não|nada|nunca|senza|niente',
  // A tick box that is empty or crossed out.
  '[[(][ _-]?[\\])]|[☐□✗✘❌]',
].join('|')})`
/** Also "do not use 48V" and "jamais de 48V". */
const NOT_ASKED = `(?:do )?${NOT} (?:\\p{L}+ ){0,3}`
export const MARK_BEHIND_NAME = new RegExp(`[\\s,;]+(?:[-/:] )?(${NOT_ASKED})?(?:${MARK}|\\(${MARK}\\))$`, 'iu')

/** What says yes below a heading. */
const YES = '(?:x|y|yes|on|true|1|ja?|an|ein|wahr|oui|vrai|s[iíì]m?|[✓✔☑✅●•*]\\uFE0F?|p?\\+?48 ?v?|phantom)'
/** Nothing else counts: 48 V that "n/a", "on request" or "ribbon" had turned on could destroy a microphone. */
export const ASKS = new RegExp(`^${YES}(?: ${YES})*[.!]?(?:$| ?[(,;])(?!.*\\b${NOT}\\b)`, 'iu')
export const REFUSES = new RegExp(
  `^(?:${MARK},? )?(?:${NOT}(?![\\p{L}\\d])|(?:n|n/?a|none|aus|false|falsch|faux|[-0])[.!]*$)`,
  'iu',
)
export const REFUSAL = new RegExp(`(?:^|[^\\p{L}])${NOT_ASKED}\\(?${MARK}`, 'iu')
export const MENTION = new RegExp(`^(?:.*?\\W)?(${MARK}(?!\\w).*)$`, 'iu')
export const isAnswer = (cell: string) => ASKS.test(cell) || REFUSES.test(cell)

/** "Condenser, 48V please": nobody can tell all the words that may stand around it. */
export function mentionIn(text: string): string | undefined {
  const mention = REFUSAL.test(text) ? undefined : MENTION.exec(text)?.[1]
  return mention && !REFUSES.test(mention) ? mention : undefined
}
