import type { ParamDescriptor, ParamKey, ParamPath, ParamValue, ParamValues } from '../domain/params'
import { IPC_CHANNELS } from './operations'
import type { ConsoleSnapshot } from './records'

export interface Packing {
  pack(answer: unknown): unknown
  unpack(packed: unknown): unknown
}

/**
 * The large answers that each tablet reads as it opens, by channel. Packed, the console takes a seventh of the network: its
 * 17,000 parameters are a few hundred, said again for each strip, too far apart for gzip to see. The order stays.
 */
export const PACKINGS: ReadonlyMap<string, Packing> = new Map([
  [IPC_CHANNELS.getDescriptors, packing(packDescriptors, unpackDescriptors)],
  [IPC_CHANNELS.getSnapshot, packing(packSnapshot, unpackSnapshot)],
  // Its lines are alike too, but the socket would send most of them as they are. What is packed is fetched, and so compressed.
  [IPC_CHANNELS.queryLogs, { pack: (log) => log, unpack: (log) => log }],
])

function packing<Answer, Packed>(pack: (answer: Answer) => Packed, unpack: (packed: Packed) => Answer): Packing {
  return { pack: (answer) => pack(answer as Answer), unpack: (packed) => unpack(packed as Packed) }
}

type About = Omit<ParamDescriptor, 'key'>

interface PackedDescriptors {
  keys: PackedKeys
  /** All that differ. */
  abouts: About[]
  /** Which of them each key has. */
  which: number[]
}

function packDescriptors(descriptors: readonly ParamDescriptor[]): PackedDescriptors {
  const keys = new KeyPacker()
  const abouts: About[] = []
  const places = new Map<string, number>()
  /** By path: the same parameter of the strip before is most often alike, which is quicker to see than to write out. */
  const latest = new Map<ParamPath, { like: ParamDescriptor; at: number }>()
  const which = descriptors.map((descriptor) => {
    const path = keys.add(descriptor.key)
    const known = latest.get(path)
    if (known && isAlike(known.like, descriptor)) return known.at
    const { key: _, ...about } = descriptor
    const text = JSON.stringify(about)
    const at = places.get(text) ?? abouts.push(about) - 1
    places.set(text, at)
    latest.set(path, { like: descriptor, at })
    return at
  })
  return { keys: keys.end(), abouts, which }
}

function unpackDescriptors({ keys, abouts, which }: PackedDescriptors): ParamDescriptor[] {
  return unpackKeys(keys).map((key, at) => ({ key, ...(abouts[which[at] as number] as About) }))
}

/** Strips share the parts of their descriptors, so that nothing has to be looked into. */
const isAlike = (one: ParamDescriptor, other: ParamDescriptor) =>
  ABOUT_FIELDS.every((field) => one[field] === other[field])

const ABOUT_FIELDS = Object.keys({
  type: 0,
  unit: 0,
  range: 0,
  enumValues: 0,
  readOnly: 0,
  syncPriority: 0,
  snapshot: 0,
} satisfies Record<keyof About, 0>) as (keyof About)[]

interface PackedSnapshot extends Omit<ConsoleSnapshot, 'values'> {
  keys: PackedKeys
  list: ParamValue[]
}

function packSnapshot({ values, ...rest }: ConsoleSnapshot): PackedSnapshot {
  const keys = new KeyPacker()
  const list: ParamValue[] = []
  for (const key in values) {
    keys.add(key as ParamKey)
    list.push(values[key as ParamKey] as ParamValue)
  }
  return { ...rest, keys: keys.end(), list }
}

function unpackSnapshot({ keys, list, ...rest }: PackedSnapshot): ConsoleSnapshot {
  const values: ParamValues = {}
  unpackKeys(keys).forEach((key, at) => {
    values[key] = list[at] as ParamValue
  })
  return { ...rest, values }
}

interface PackedKeys {
  /** Paths that stand together, a line each: said once for all entities that have the same. */
  paths: string[]
  /** An entity with its slash, then which paths. */
  runs: [string, number][]
}

class KeyPacker {
  readonly #places = new Map<string, number>()
  readonly #runs: PackedKeys['runs'] = []
  #entity: string | undefined
  #paths: ParamPath[] = []

  /** Gives the key's path. */
  add(key: ParamKey): ParamPath {
    if (this.#entity === undefined || !key.startsWith(this.#entity)) {
      this.#endRun()
      this.#entity = key.slice(0, key.indexOf('/') + 1)
    }
    const path = key.slice(this.#entity.length)
    this.#paths.push(path)
    return path
  }

  end(): PackedKeys {
    this.#endRun()
    return { paths: [...this.#places.keys()], runs: this.#runs }
  }

  #endRun(): void {
    if (this.#entity === undefined) return
    const text = this.#paths.join('\n')
    const at = this.#places.get(text) ?? this.#places.size
    this.#places.set(text, at)
    this.#runs.push([this.#entity, at])
    this.#paths = []
  }
}

function unpackKeys({ paths, runs }: PackedKeys): ParamKey[] {
  const lists = paths.map((text) => text.split('\n'))
  const keys: ParamKey[] = []
  for (const [entity, at] of runs) for (const path of lists[at] ?? []) keys.push(`${entity}${path}` as ParamKey)
  return keys
}
