import { NOT } from './phantomMarks'

const CHANNEL_HEADING = /^\D*\b(?:ch|channel|kanal|voie|canale?)\b\D*$/i
/** "Console ch." goes before "Ch", and that before "Snake ch." */
export const NUMBER_HEADINGS = [
  /^\D*(?:desk|console|pult)\D*$/i,
  /^(?:ch|channel|kanal|voie|canale?)\b\D*$/i,
  CHANNEL_HEADING,
]
/** Each stage box may have its own numbers below it. */
export const ANY_NUMBER_HEADING = [...NUMBER_HEADINGS, /^(?:n[or°]|#|in)\.?$/i]
export const NAME_HEADING = /^(?:input |channel |ch\.? |kanal ?)?(?:names?|nome?|nombre)$/i
export const NAME_HEADINGS = [
  NAME_HEADING,
  /^(?:source|fuente|character|role|rolle|(?:in)?strument|instr?\.?|src\.?|signal|description|label|quelle|bezeichnung|beschreibung|belegung|d[ée]signation)[eosn]?$/i,
  /^(?:input|channel|eingang|kanal|entr[ée]e|voie|entrada|ingresso)s?$/i,
]
export const INPUT_HEADINGS = [CHANNEL_HEADING, /\binputs?\b/i]
export const ANY_HEADING = [...INPUT_HEADINGS, ...ANY_NUMBER_HEADING, ...NAME_HEADINGS]
export const isOneOf = (headings: readonly RegExp[], cell = '') => headings.some((heading) => heading.test(cell))

/** A cross below "No 48V" forbids it. */
export const PHANTOM_HEADING = new RegExp(
  String.raw`^(?!${NOT} ).*(?:\bp?48 ?v?\b|\bphant|\bfant(?:[oô]+m|asma)|\bph\.? ?(?:power|pwr)|speisung)`,
  'iu',
)
/** "Ph." may also be the phase, and "Power" a socket. */
export const PERHAPS_PHANTOM_HEADING = /^(?:ph|power|pwr|alim\S*)\.?$/i
