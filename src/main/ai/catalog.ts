import { type EntityId, STRIP_KINDS } from '../../shared/domain/entities'
import { type ParamDescriptor, type ParamPath, splitParamKey } from '../../shared/domain/params'
import type { PermissionPolicy } from '../../shared/permissions/permissions'

/** Longer lists of choices are cut: a wrong choice is refused, with what there is. */
const LISTED_VALUES = 24

/** Strips of a kind that the user doesn't see don't exist for the assistant either. */
export function visible(descriptors: readonly ParamDescriptor[], { scope }: PermissionPolicy) {
  const { visibleKinds } = scope
  if (visibleKinds === 'all') return descriptors
  const hidden = new Set<string>(STRIP_KINDS.filter((kind) => !visibleKinds.includes(kind)))
  return descriptors.filter(({ key }) => !hidden.has(key.slice(0, key.indexOf('.'))))
}

/**
 * Everything that the console has, compactly: a parameter that 40 channels have is one line. The same console always
 * gives the same text, since each question would cost its full price again otherwise.
 */
export function buildCatalog(descriptors: readonly ParamDescriptor[]): string {
  const entities = new Map<string, Set<EntityId>>()
  const kinds = new Map<ParamPath, Kind[]>()
  let current: EntityId | undefined
  let entityClass = ''
  for (const descriptor of descriptors) {
    const { entity, path } = splitParamKey(descriptor.key)
    if (entity !== current) {
      current = entity
      entityClass = entity.replace(/\.\d+$/, '') // "ch" for "ch.12", "in.USR" for "in.USR.3"
    }
    // They depend on the effect that is loaded: the assistant looks them up.
    if (entityClass === 'fx' && path.startsWith('param.')) continue
    entryOf(entities, entityClass, () => new Set()).add(entity)
    const known = entryOf(kinds, path, () => [])
    const kind = known.find(({ example }) => isAlike(example, descriptor))
    if (kind) kind.classes.add(entityClass)
    else known.push({ example: descriptor, classes: new Set([entityClass]) })
  }

  const owners = new Map<string, Set<string>>()
  for (const { example, classes } of [...kinds.values()].flat()) {
    const line = `${splitParamKey(example.key).path}  ${describe(example)}`
    for (const owner of classes) entryOf(owners, line, () => new Set()).add(owner)
  }
  const counts = Array.from(entities, ([name, members]) => `${name} ×${members.size}`)
  const lines = Array.from(owners, ([line, classes]) => `${line}  [${[...classes].sort().join(', ')}]`)
  return [
    `Entities: ${counts.join(', ')}.`,
    'Parameters (path  type unit range values  [entities that have it]):',
    ...lines.sort(),
  ].join('\n')
}

/** Parameters with one path that are described alike. */
interface Kind {
  example: ParamDescriptor
  classes: Set<string>
}

/** Strips share their ranges and lists: comparing those is far quicker than describing 17,000 parameters. */
const isAlike = (a: ParamDescriptor, b: ParamDescriptor): boolean =>
  a.range === b.range &&
  a.enumValues === b.enumValues &&
  a.type === b.type &&
  a.unit === b.unit &&
  a.readOnly === b.readOnly

function describe({ type, unit, range, enumValues, readOnly }: ParamDescriptor): string {
  const words: string[] = [type]
  if (unit) words.push(unit)
  if (range) {
    const { min, max, step } = range
    words.push(`${min}..${max}`)
    if (step && step !== 1) words.push(`step ${step}`)
  }
  if (enumValues) {
    const listed = enumValues.slice(0, LISTED_VALUES).join('|')
    const rest = enumValues.length > LISTED_VALUES ? `|… (${enumValues.length})` : ''
    words.push(`one of ${listed}${rest}`)
  }
  if (readOnly) words.push('read-only')
  return words.join(' ')
}

function entryOf<Key, Value>(map: Map<Key, Value>, key: Key, create: () => Value): Value {
  const known = map.get(key)
  if (known !== undefined) return known
  const created = create()
  map.set(key, created)
  return created
}
