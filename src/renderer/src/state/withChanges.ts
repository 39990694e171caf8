import type { ParamChange, ParamKey, ParamValues } from '../../../shared/domain/params'

/** More changed keys than this go into a new base. */
const RECENT_MAX = 1000

interface Layers {
  readonly base: Readonly<ParamValues>
  /** What has changed since the base, copied at each change. */
  readonly recent: Readonly<ParamValues>
}

const layersOf = new WeakMap<Readonly<ParamValues>, Layers>()

/**
 * The values with the changes in them, or the same record when they change nothing. Copying a console's
 * 17,000 values for each step of a moving fader would take longer than the step lasts, so only the keys
 * that change now and then are copied; the record that comes out reads like any other.
 */
export function withChanges(held: Readonly<ParamValues>, changes: readonly ParamChange[]): Readonly<ParamValues> {
  const { base, recent } = layersOf.get(held) ?? { base: held, recent: {} }
  let next: ParamValues | undefined
  for (const { key, value } of changes) {
    if (Object.is((next ?? recent)[key] ?? base[key], value)) continue
    next ??= { ...recent }
    next[key] = value
  }
  if (!next) return held
  return Object.keys(next).length > RECENT_MAX ? { ...base, ...next } : layered({ base, recent: next })
}

function layered(layers: Layers): Readonly<ParamValues> {
  const { base, recent } = layers
  const read = (key: PropertyKey) => recent[key as ParamKey] ?? base[key as ParamKey]
  const values = new Proxy<ParamValues>(
    {},
    {
      get: (_, key) => read(key),
      has: (_, key) => key in recent || key in base,
      // New keys come last, in their order of arrival.
      ownKeys: () => [...Object.keys(base), ...Object.keys(recent).filter((key) => !(key in base))],
      getOwnPropertyDescriptor(_, key) {
        const value = Object.hasOwn(recent, key) || Object.hasOwn(base, key) ? read(key) : undefined
        return value === undefined ? undefined : { value, enumerable: true, configurable: true, writable: true }
      },
    },
  )
  layersOf.set(values, layers)
  return values
}
