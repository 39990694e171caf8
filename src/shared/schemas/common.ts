import { z } from 'zod'
import { STRIP_KINDS, type StripId } from '../domain/entities'
import { paramKeyForm } from '../domain/paramKeyText'
import type { ParamKey, ParamValues } from '../domain/params'
import { PATCH_LIST_MAX_LINES, PATCH_NAME_MAX } from '../domain/patchLists'
import { SCENE_SECTIONS } from '../domain/scenes'
import { optionalField } from './optionalField'

/**
 * A stored strip identifier. Index 0 and leading zeros were allowed once: refusing them now would cost
 * a user the whole document, so they are read and normalised.
 */
export const stripIdSchema = z
  .string('Invalid strip id')
  .overwrite(normaliseIndex)
  .regex(new RegExp(`^(?:${STRIP_KINDS.join('|')})\\.\\d+$`), 'Invalid strip id')
  .transform((id) => id as StripId)

export const stripScopeSchema = z.union([z.literal('all'), z.array(stripIdSchema)])

export const sceneScopeSchema = z.object({ sections: z.array(z.enum(SCENE_SECTIONS)), strips: stripScopeSchema })

export const patchLinesSchema = z
  .array(z.object({ name: z.string().max(PATCH_NAME_MAX), phantom: z.boolean() }))
  .max(PATCH_LIST_MAX_LINES)

export const hostSchema = z.string().min(1).max(255)
export const portSchema = z.int().min(1).max(65_535)

/** A console to connect to. */
export const targetSchema = z.object({ host: hostSchema, port: portSchema, nativePort: optionalField(portSchema) })

const STORED_PARAM_KEY = paramKeyForm('\\d+')

/** A stored parameter key, as lenient as `stripIdSchema`. */
export const paramKeySchema = z
  .string('Invalid parameter key')
  .overwrite(normaliseIndex)
  .regex(STORED_PARAM_KEY, 'Invalid parameter key')
  .transform((key) => key as ParamKey)

/** Values by key, as a scene holds them. */
export const paramValuesSchema = z.unknown().transform((stored, { issues }): ParamValues => {
  const values = readParamValues(stored)
  if (values) return values
  issues.push({ code: 'custom', message: 'Invalid parameter values', input: stored })
  return z.NEVER
})

/** "ch.01/fader" becomes "ch.1/fader". Indexes inside the path stay as they are. */
export function normaliseIndex<T>(value: T): T {
  if (typeof value !== 'string') return value
  return value.replace(OLD_INDEX, '$1') as T & string
}

const OLD_INDEX = /^([a-z]+\.(?:[A-Z$]+\.)?)0+(?=\d)/

/** A list that loses an item that no longer validates instead of failing the document around it. */
export function lenientArray<Item extends z.ZodType>(item: Item) {
  return z.array(z.unknown()).transform((stored) => validItems(item, stored))
}

function validItems<Item extends z.ZodType>(item: Item, stored: readonly unknown[]): z.output<Item>[] {
  const kept: z.output<Item>[] = []
  for (const value of stored) {
    const read = item.safeParse(value)
    if (read.success) kept.push(read.data)
  }
  return kept
}

/**
 * By hand and in one go: a console has 17,000 values, and faders wait while they are checked. A schema for each of them
 * takes a tenth of a second.
 */
function readParamValues(stored: unknown): ParamValues | undefined {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return undefined
  const values = stored as ParamValues
  let hasOldKeys = false
  for (const key in values) {
    if (!STORED_PARAM_KEY.test(key) || !isParamValue(values[key as ParamKey])) return undefined
    hasOldKeys ||= OLD_INDEX.test(key)
  }
  if (!hasOldKeys) return values
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [normaliseIndex(key), value]))
}

const isParamValue = (value: unknown): boolean =>
  typeof value === 'number' ? Number.isFinite(value) : typeof value === 'boolean' || typeof value === 'string'
