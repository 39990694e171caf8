import type { ParamValue } from '../../../../shared/domain/params'

/** What was typed as the value of a key: a switch's state, a number, or else a text. */
export function typedValue(typed: string): ParamValue {
  const text = typed.trim()
  if (text === 'true' || text === 'false') return text === 'true'
  const number = Number(text)
  return text !== '' && Number.isFinite(number) ? number : text
}
