import { type ParamKey, splitParamKey } from '../../shared/domain/params'
import { memoize } from '../../shared/utils/memoize'

/** What a pattern such as "ch.1-8/preamp.gain" or "in.USR.1/user.*" finds, in natural order. */
export function matchKeys(pattern: string, keys: readonly ParamKey[]): ParamKey[] {
  const cut = pattern.indexOf('/')
  if (cut < 0) return []
  const isEntity = entityPattern(pattern.slice(0, cut).trim())
  const isPath = wildcard(pattern.slice(cut + 1).trim())
  return keys
    .filter((key) => {
      const { entity, path } = splitParamKey(key)
      return isPath(path) && isEntity(entity)
    })
    .sort(naturalOrder())
}

type Test = (text: string) => boolean

function entityPattern(pattern: string): Test {
  const range = /^(.*)\.(\d+)-(\d+)$/.exec(pattern)
  if (!range) return wildcard(pattern)
  const prefix = `${range[1]}.`
  const [first, last] = [Number(range[2]), Number(range[3])]
  return (entity) => {
    if (!entity.startsWith(prefix)) return false
    const rest = entity.slice(prefix.length)
    return /^\d+$/.test(rest) && first <= Number(rest) && Number(rest) <= last
  }
}

/**
 * "*" stands for any run of characters. Not made a regular expression: one with ten stars would hold up the faders for
 * minutes, and it is the assistant that writes the pattern.
 */
function wildcard(pattern: string): Test {
  const [start = '', ...rest] = (pattern || '*').split('*')
  const end = rest.pop()
  if (end === undefined) return (text) => text === start
  const parts = rest.filter((part) => part !== '')
  return (text) => {
    if (!text.startsWith(start)) return false
    let at = start.length
    for (const part of parts) {
      const found = text.indexOf(part, at)
      if (found < 0) return false
      at = found + part.length
    }
    return text.length - end.length >= at && text.endsWith(end)
  }
}

/** "ch.2" comes before "ch.10". */
export const naturalOrder = memoize(() => new Intl.Collator('en', { numeric: true }).compare)
