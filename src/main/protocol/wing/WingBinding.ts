import type { EntityId } from '../../../shared/domain/entities'
import {
  type ParamDescriptor,
  type ParamKey,
  type ParamPath,
  type ParamRange,
  type ParamUnit,
  paramKey,
} from '../../../shared/domain/params'

export type WingWireType = 'float' | 'int' | 'bool' | 'string'

/** One parameter and the one console address at which it lives. */
export interface WingBinding {
  readonly key: ParamKey
  readonly address: string
  readonly wire: WingWireType
  readonly descriptor: ParamDescriptor
  /**
   * The address follows another parameter: a preamp lives at the input that its channel is patched to. Or it is that of an
   * input which no strip plays, bound for a while and listed nowhere.
   */
  readonly dynamic?: 'preamp' | 'input'
}

/** How the console keeps a parameter, and what it may hold. */
export interface Field {
  wire: WingWireType
  unit?: ParamUnit
  range?: ParamRange
  enumValues?: readonly string[]
  priority?: ParamDescriptor['syncPriority']
  snapshot?: boolean
  readOnly?: true
}

/** A parameter of every entity of one kind, which becomes a binding for each of them. */
export interface Row {
  path: ParamPath
  /** Below the entity's root, or a full address when it begins with "/". */
  token: string
  wire: WingWireType
  about: Omit<ParamDescriptor, 'key'>
}

/** Everything about a parameter but whose it is: made once, then shared by all strips that have it. */
export function row(path: ParamPath, token: string, field: Field, more?: Partial<Field>): Row {
  const { wire, priority = 1, readOnly, snapshot = !readOnly, ...limits } = { ...field, ...more }
  const type = wire !== 'string' ? wire : limits.enumValues ? 'enum' : 'string'
  return {
    path,
    token,
    wire,
    about: { type, ...limits, ...(readOnly && { readOnly }), syncPriority: priority, snapshot },
  }
}

export function bind(entity: EntityId, root: string, { path, token, wire, about }: Row): WingBinding {
  const key = paramKey(entity, path)
  return {
    key,
    address: token.startsWith('/') ? token : `${root}/${token}`,
    wire,
    descriptor: { key, ...about },
  }
}

export const numbers = (count: number): number[] => Array.from({ length: count }, (_, at) => at + 1)

export const bindAll = (
  count: number,
  entityOf: (n: number) => EntityId,
  rootOf: (n: number) => string,
  rows: readonly Row[],
): WingBinding[] => numbers(count).flatMap((n) => rows.map((row) => bind(entityOf(n), rootOf(n), row)))

export const TEXT: Field = { wire: 'string' }
export const SWITCH: Field = { wire: 'bool' }
export const WHOLE: Field = { wire: 'int' }
export const NUMBER: Field = { wire: 'float' }
export const choice = (enumValues: readonly string[]): Field => ({ wire: 'string', enumValues })
export const whole = (range: ParamRange): Field => ({ wire: 'int', range })
export const number = (range: ParamRange, unit?: ParamUnit): Field => ({ wire: 'float', range, ...(unit && { unit }) })

export const FIRST = { priority: 0 } as const
export const DETAIL = { priority: 2 } as const
export const SHOWN = { readOnly: true } as const
export const OUTSIDE_SCENES = { snapshot: false } as const
