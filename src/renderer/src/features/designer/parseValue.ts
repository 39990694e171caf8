import type { ParamType, ParamValue } from '../../../../shared/domain/params'

const SWITCH_WORDS = ['true', 'false', 'on', 'off']

/** The value that was meant by a typed text, given the parameter's type where it is known. */
export function parseValue(text: string, type?: ParamType): ParamValue {
  const trimmed = text.trim()
  const word = trimmed.toLowerCase()
  // An option of a list may read like a switch's word.
  if (type === 'string' || type === 'enum') return text
  if (type === 'bool' || SWITCH_WORDS.includes(word)) return ['true', 'on', '1'].includes(word)
  const number = Number(trimmed)
  return trimmed !== '' && Number.isFinite(number) ? number : text
}
