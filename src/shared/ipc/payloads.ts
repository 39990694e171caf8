/*
 * Holds the zod schemas for the arguments of operations, by group and method, as a tuple in the
 * order of the arguments. Small schemas for keys, values, ids and texts come first and are shared,
 * so a changed limit reaches each operation that uses it. The mapped types at the end derive the
 * shape of the table from the signatures in `Operations`, which ties the two together at compile
 * time.
 */
import { z } from 'zod'
import type { IoId } from '../domain/entities'
import { LINKED_READ_MAX } from '../domain/linkedDesk'
import { LOG_CATEGORIES, LOG_LEVELS, PAGE_MESSAGE_MAX } from '../domain/logs'
import { METER_MAX_FPS, METER_MIN_FPS } from '../domain/meters'
import type { ParamKey } from '../domain/params'
import type { SentProfile } from '../domain/sentProfile'
import { PIN_PATTERN } from '../permissions/permissions'
import { routerSettingsSchema } from '../schemas/audioRouter'
import { patchLinesSchema, sceneScopeSchema, targetSchema } from '../schemas/common'
import { optionalField } from '../schemas/optionalField'
import type { StreamDeckConfig } from '../schemas/streamDeck'
import type { AnySignature, OperationGroup, Operations, Request, Send } from './operations'
import { DEVICE_NAME_MAX } from './tabletProtocol'

// Only the main process loads this module, so that pages carry no schemas of what they send.

const ENTITY = String.raw`(?:(?:ch|aux|bus|main|mtx|dca|fx|mgrp)\.\d+|(?:in|out)\.[A-Z$]+\.\d+|sys)`
/**
 * Anchored at both ends, with exactly one slash: "ch.12/eq.model" and "sys/name" pass, while
 * "ch/fader" lacks its number and "ch.1/a/b" has a slash too many. The outer group in `ENTITY`
 * keeps its alternatives together, or the anchor would bind to the first of them only.
 */
const PARAM_KEY = new RegExp(`^${ENTITY}/[A-Za-z0-9_.$-]+$`)

/**
 * The value can be of any type here, so its type is tested before its length, and the length
 * before the pattern runs.
 */
const isParamKey = (key: unknown): key is ParamKey =>
  typeof key === 'string' && key.length <= 128 && PARAM_KEY.test(key)

/** What a page may name as a parameter. Stored documents and typed keys have rules of their own. */
const paramKey = z.custom<ParamKey>(isParamKey, 'Invalid parameter key')
/**
 * An empty list passes, and so does a key that is named twice.
 */
const paramKeys = z.array(paramKey).max(1000)
/**
 * Says nothing of whether the value suits its key: a text for a fader passes here, as does a
 * number outside the fader's range.
 */
const paramValue = z.union([z.number(), z.boolean(), z.string().max(256)])
/**
 * Kept apart from the list below because `setConfirmed` extends it with `input`. An object schema
 * drops fields it doesn't name, so an `input` sent with a plain change is lost without an error.
 */
const paramChange = z.object({ key: paramKey, value: paramValue })
/**
 * The limit counts changes, not distinct keys, and the list keeps its order.
 */
const paramChanges = z.array(paramChange).max(10_000)
/** Is only compared with the input that feeds the strip. */
const input = optionalField(z.custom<IoId>((id) => typeof id === 'string' && id.length <= 32, 'Invalid input'))

/** Keys that are looked up among those that exist, so that their form needs no check. */
const knownKey = z.custom<ParamKey>((key) => typeof key === 'string' && key.length <= 200, 'Invalid parameter key')

/** Names a file, and no system has longer names than 255. */
const id = z.string().regex(/^[A-Za-z0-9_-]{1,200}$/)
/**
 * Serves as the second argument of `app.exportFile` as well as in several profile operations, so a
 * limit set here would cap that too.
 */
const anyText = z.string()
/**
 * Demands an answer, not a yes: false passes and reaches the operation, while a missing value is
 * refused.
 */
const confirmed = z.boolean()

const deviceId = z.string().max(64)

/**
 * Saving and renaming share this rule. Unlike the name of a patch list, it may be empty.
 */
const sceneName = z.string().max(64)
const notes = z.string().max(2000)

/**
 * Each field may be left out, and `logs.query` turns a missing or null query into an empty one, so
 * its receiver gets an object either way. A `limit` of 0 or 5001 is refused, not clamped.
 */
const logQuery = z.object({
  minLevel: optionalField(z.enum(LOG_LEVELS)),
  categories: optionalField(z.array(z.enum(LOG_CATEGORIES))),
  search: optionalField(z.string().max(200)),
  limit: optionalField(z.int().min(1).max(5000)),
  sinceSeq: optionalField(z.int()),
})

/**
 * `ask` and `reset` must share this, or a conversation could be begun that can't be reset.
 */
const conversation = z.string().min(1).max(100)
const proposalId = z.string().min(1).max(100)

/** What the arguments of each operation must be, in their order. The window's own operations check theirs where they end. */
export const PAYLOADS: Payloads = {
  connection: {
    connect: [targetSchema],
    discover: [z.number().min(200).max(10_000).optional()],
  },
  params: {
    set: [paramChanges],
    setConfirmed: [z.array(paramChange.extend({ input })).max(10_000)],
    setFast: [paramChanges],
    beginTouch: [paramKeys, paramChanges.optional()],
    endTouch: [paramKeys],
    press: [paramKey, paramValue, paramValue],
    release: [paramKey],
    addBypassedInserts: [z.array(knownKey).max(400)],
  },
  meters: {
    setRate: [z.number().min(METER_MIN_FPS).max(METER_MAX_FPS)],
  },
  scenes: {
    save: [
      z.object({
        id: optionalField(id),
        name: sceneName,
        notes: optionalField(notes),
        scope: sceneScopeSchema,
        overwrite: optionalField(z.boolean()),
      }),
    ],
    recall: [
      z.object({ id, scope: optionalField(sceneScopeSchema), confirmed, comparedAt: optionalField(z.number()) }),
    ],
    compare: [id, sceneScopeSchema],
    rename: [id, sceneName],
    delete: [id, confirmed],
    blank: [z.object({ keepRouting: z.boolean(), confirmed })],
  },
  patchLists: {
    save: [
      z.object({
        id: optionalField(id),
        editedFrom: optionalField(z.number()),
        name: z.string().min(1).max(64),
        notes: optionalField(notes),
        lines: patchLinesSchema,
      }),
    ],
    delete: [id, confirmed],
  },
  linked: {
    link: [targetSchema],
    setLabels: [z.string().max(64), z.string().max(64)],
    getValues: [z.array(knownKey).max(LINKED_READ_MAX)],
    set: [z.array(z.object({ key: knownKey, value: paramValue, input })).max(LINKED_READ_MAX)],
  },
  audioRouter: {
    save: [routerSettingsSchema],
  },
  library: {
    recall: [z.int().min(1).max(16_384), confirmed, z.string().max(256).optional(), z.string().max(256).optional()],
    step: [z.enum(['next', 'prev']), confirmed],
  },
  profiles: {
    get: [anyText],
    getLayoutsWith: [id],
    findStartUser: [anyText, z.string().max(32)],
    activate: [anyText, z.string().max(32).optional()],
    // The profile service checks the whole document.
    save: [z.custom<SentProfile>()],
    create: [z.string().min(1).max(64), anyText.optional()],
    delete: [anyText],
    exportToFile: [anyText],
    switchUser: [anyText, z.string().max(32).optional()],
    setUserPin: [anyText, z.string().regex(PIN_PATTERN).nullable()],
  },
  logs: {
    query: [logQuery.nullish().transform((query) => query ?? {})],
    write: [
      z.object({
        level: z.enum(LOG_LEVELS),
        category: z.enum(LOG_CATEGORIES),
        message: z.string().max(PAGE_MESSAGE_MAX),
        data: optionalField(z.record(z.string(), z.unknown())),
      }),
    ],
  },
  streamDeck: {
    // The Stream Deck service checks it.
    setConfig: [z.custom<StreamDeckConfig>()],
    press: [z.int().min(0).max(127)],
    showPage: [z.int().min(0).max(49)],
  },
  app: {
    exportFile: [z.string().min(1).max(255), anyText],
  },
  ai: {
    setKey: [z.string().min(1).max(400)],
    ask: [conversation, z.string().min(1).max(4000)],
    apply: [proposalId],
    undo: [proposalId],
    reset: [conversation],
  },
  remote: {
    setConfig: [z.object({ enabled: z.boolean(), port: z.int().min(1024).max(65_535) })],
    rename: [deviceId, z.string().min(1).max(DEVICE_NAME_MAX)],
    revoke: [deviceId],
  },
}

/** A rule for every operation that takes arguments: one that is missing does not compile. */
type Payloads = {
  /**
   * A key mapped to `never` disappears. Without this, a group whose operations all go without
   * arguments would still need an empty entry in the table.
   */
  [Group in Exclude<OperationGroup, 'window'> as keyof PayloadsOf<Group> extends never
    ? never
    : Group]: PayloadsOf<Group>
}

type PayloadsOf<Group extends OperationGroup> = {
  /**
   * Only an empty argument list drops a method. One whose single argument is optional, such as
   * `discover`, doesn't extend `[]` and keeps its place.
   */
  [Method in keyof Operations[Group] as ArgumentsOf<Operations[Group][Method]> extends [] ? never : Method]: SchemasOf<
    ArgumentsOf<Operations[Group][Method]>
  >
}

/**
 * Unwraps the signature of a request or a send. Whatever is neither yields an empty list, and so
 * falls out of the table.
 */
type ArgumentsOf<Operation> =
  Operation extends Request<infer Signature extends AnySignature>
    ? Parameters<Signature>
    : Operation extends Send<infer Signature extends AnySignature>
      ? Parameters<Signature>
      : []

/**
 * `Required` takes the optional marks off the positions, so that the tuple can't be cut short:
 * `discover` needs its one schema although its argument may be absent.
 */
type SchemasOf<Arguments extends readonly unknown[]> = {
  /**
   * The type is looked up in the arguments as declared, so that an optional one may still be
   * undefined and its schema may end in `.optional()`.
   */
  [Position in keyof Required<Arguments>]: z.ZodType<Arguments[Position]>
}
