/*
 * Turns values, keys and times into short readable texts. A label joins the spoken entity, the
 * name found through the caller's lookup and the path.
 */
import { isStripId } from '../../shared/domain/entities'
import { P, type ParamKey, type ParamValue, paramKey, splitParamKey } from '../../shared/domain/params'
import { type ParamLookup, shownStripName } from '../../shared/domain/strips'
import { memoize } from '../../shared/utils/memoize'

/** For the assistant: a text stands in quotes, so that "1" is no number. */
export function showValue(value: ParamValue | undefined): string {
  if (value === undefined) return '(unknown)'
  // Rounded to three decimals, so 0.30000000000000004 shows as 0.3. Quotes inside a string come
  // out escaped.
  return JSON.stringify(typeof value === 'number' ? Math.round(value * 1000) / 1000 : value)
}

/** "CH 1 · Kick · preamp.gain" */
export function label(key: ParamKey, value: ParamLookup): string {
  const { entity, path } = splitParamKey(key)
  const owner = spoken(entity)
  const name = isStripId(entity) ? shownStripName(entity, value) : value(paramKey(entity, P.name))
  // A name that is empty or repeats the owner is left out: "CH 1 · fader".
  return [owner, ...(name && name !== owner ? [name] : []), path].join(' · ')
}

function spoken(entity: string): string {
  // in.USR.3 becomes "USR 3", out.USR.3 "Out USR 3".
  const point = /^(in|out)\.(.+)\.(\d+)$/.exec(entity)
  if (point) return `${point[1] === 'out' ? 'Out ' : ''}${point[2]} ${point[3]}`
  // ch.1 becomes "CH 1"; an entity that fits neither pattern stays as it is.
  const numbered = /^([a-z]+)\.(\d+)$/.exec(entity)
  return numbered ? `${numbered[1]?.toUpperCase()} ${numbered[2]}` : entity
}

/** Not made with the module: that would cost every start 10 ms. */
const dateAndTime = memoize(
  () =>
    new Intl.DateTimeFormat('en-GB', {
      day: 'numeric',
      month: 'short',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
    }),
)

/** "18 Nov 2026, 15:40" */
export const dayAndMinute = (at: number): string => dateAndTime().format(at)
