import type { ParamDescriptor, ParamValue } from '../../shared/domain/params'

/** More choices than that tell the assistant no better what is wrong. */
const LISTED_VALUES = 20

type Coerced = { value: ParamValue; problem?: undefined } | { problem: string }

/** Reads a value that the assistant has written, or says what is wrong with it. */
export function coerce(descriptor: ParamDescriptor, given: string): Coerced {
  const { type, enumValues } = descriptor
  const text = given.trim()
  if (text === '') return type === 'string' && !enumValues ? { value: '' } : { problem: 'no value given' }
  if (type === 'bool') return coerceSwitch(text)
  if (type === 'float' || type === 'int') return coerceNumber(descriptor, text)
  if (!enumValues) return { value: text }
  const wanted = text.toLowerCase()
  const listed = enumValues.find((value) => value.toLowerCase() === wanted)
  if (listed !== undefined) return { value: listed }
  return { problem: `"${text}" is not one of ${enumValues.slice(0, LISTED_VALUES).join(', ')}` }
}

function coerceSwitch(text: string): Coerced {
  if (/^(true|on|yes|1)$/i.test(text)) return { value: true }
  if (/^(false|off|no|0)$/i.test(text)) return { value: false }
  return { problem: `"${text}" is not true/false` }
}

/** The console writes minus infinity as "-oo". */
const MINUS_INFINITY = /^-?(inf|oo)$/i
const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)$/

function coerceNumber({ type, range }: ParamDescriptor, text: string): Coerced {
  const bare = text
    .replace('−', '-') // as typesetters write it
    .replace(/(dB|Hz|ms|%)$/i, '')
    .trimEnd()
  const isLowest = MINUS_INFINITY.test(bare)
  // Without a range nothing says what minus infinity is here.
  if (isLowest ? !range : !DECIMAL.test(bare)) return { problem: `"${text}" is not a number` }
  const number = isLowest && range ? range.min : Number(bare)
  if (range && (number < range.min || number > range.max))
    return { problem: `${text} is outside ${range.min}..${range.max}` }
  return { value: type === 'int' ? Math.round(number) : number }
}
