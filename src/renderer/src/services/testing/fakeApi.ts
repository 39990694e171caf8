/*
 * Builds the page's API from the shared list of operations, with a recorder in place of each
 * operation that is not an event. A call is written down first, then answered by the newest given
 * answers that have a function for it, then by the defaults at the end, and failing those by an
 * error result. Events keep the members that `buildApi` made, which subscribe to one emitter per
 * channel, so a test can push payloads to the page's own listeners. Calls, answers and emitters
 * belong to one installation: installing again starts with none of them.
 */
import { createDefaultProfile } from '../../../../shared/defaults/profile'
import { EMPTY_CONSOLE_LIBRARY } from '../../../../shared/domain/consoleLibrary'
import { DEFAULT_LINKED_DESK } from '../../../../shared/domain/linkedDesk'
import { buildApi, type CorvaneApi } from '../../../../shared/ipc/api'
import { allOperations } from '../../../../shared/ipc/operations'
import type { MeterPortMessage } from '../../../../shared/ipc/records'
import { fail, ok } from '../../../../shared/ipc/results'
import { Emitter } from '../../../../shared/utils/Emitter'
import { setApi } from '../api'

export type FakeAnswers = { [Group in keyof CorvaneApi]?: Partial<CorvaneApi[Group]> }

/**
 * The mapped type gives a union of names for each group, and the index at its end joins these into
 * one, with members such as 'params.set'.
 */
type MemberName = {
  [Group in keyof CorvaneApi]: `${Group}.${Extract<keyof CorvaneApi[Group], string>}`
}[keyof CorvaneApi]

/**
 * Splits the name again: 'params.set' gives the group 'params' and the method 'set', and so the
 * type of that very member.
 */
type MemberOf<Name extends MemberName> = Name extends `${infer Group extends keyof CorvaneApi}.${infer Method}`
  ? Method extends keyof CorvaneApi[Group]
    ? CorvaneApi[Group][Method]
    : never
  : never

type ArgsOf<Name extends MemberName> = MemberOf<Name> extends (...args: infer Args) => unknown ? Args : never
/**
 * Only a member that takes a single listener has a payload. For others this is `never`, so
 * emitting 'params.set' does not compile.
 */
type PayloadOf<Name extends MemberName> = ArgsOf<Name> extends [(payload: infer Payload) => void] ? Payload : never

export interface FakeApi {
  api: CorvaneApi
  /** Gives other answers from now on; the rest stay. */
  answer(answers: FakeAnswers): void
  /** The arguments of each call so far, oldest first: `calls('params.set')`. */
  calls<Name extends MemberName>(name: Name): ArgsOf<Name>[]
  /** The names of all calls so far, in order. */
  log: MemberName[]
  /** What the computer pushes to its pages: `emit('params.onChanges', batch)`. */
  emit<Name extends MemberName>(event: Name, payload: PayloadOf<Name>): void
  sendMeters(message: MeterPortMessage): void
}

/**
 * Stands in for the whole computer behind a page, and is what `api()` gives from now on. Unless told
 * otherwise it answers as a computer on which nothing has happened yet.
 */
export function installFakeApi(answers: FakeAnswers = {}): FakeApi {
  // Newest first, as the search below stops at the first function it finds.
  const given = [answers]
  const made: { name: MemberName; args: unknown[] }[] = []
  const events = new Map<string, Emitter<unknown>>()
  const meters = new Emitter<MeterPortMessage>()

  const api = buildApi({
    invoke: async () => fail('INTERNAL', 'Replaced below'),
    send: () => undefined,
    on(channel, listener) {
      // Made by the first listener and shared by later ones on the same channel. A payload emitted
      // before that reaches nobody and is not kept.
      const emitter = events.get(channel) ?? new Emitter<unknown>()
      events.set(channel, emitter)
      return emitter.on(listener)
    },
    connectMeters: (onMessage) => meters.on(onMessage),
    watchMeters: () => {},
  })

  const groups = api as Record<string, Record<string, unknown>>
  for (const { group, method, kind } of allOperations) {
    // Replacing an event's member would cut its listeners off from the emitters. It also means
    // that subscribing does not show up in the log.
    if (kind === 'event') continue
    const name = `${group}.${method}` as MemberName
    const members = groups[group] as Record<string, unknown>
    members[method] = (...args: unknown[]) => {
      // Before the answer, so that a call whose answer fails or throws is counted too. The
      // arguments are kept as they are, not copied.
      made.push({ name, args })
      // Searched anew at every call, so answers given later also hold for an API already in use.
      // It goes method by method: giving only `params.set` leaves `params.press` to the defaults.
      const answer = [...given, FRESH_COMPUTER]
        .map((each) => (each as Record<string, Record<string, unknown> | undefined>)[group]?.[method])
        .find((member) => typeof member === 'function')
      if (answer) return answer(...args)
      // A missing answer comes as a failed result, not a rejection, so the page takes its ordinary
      // path for errors and the message names the call.
      return kind === 'send' ? undefined : Promise.resolve(fail('INTERNAL', `This test has no answer to ${name}`))
    }
  }
  setApi(api)

  return {
    api,
    answer: (next) => void given.unshift(next),
    calls: <Name extends MemberName>(name: Name) =>
      made.filter((call) => call.name === name).map((call) => call.args as ArgsOf<Name>),
    // A getter, so each read gives a new list of the calls up to then; a list taken out earlier
    // does not grow.
    get log() {
      return made.map((call) => call.name)
    },
    emit(event, payload) {
      // Tests name an event by group and method, but the emitters are kept by channel, so the name
      // is looked up first.
      const operation = allOperations.find(({ group, method }) => `${group}.${method}` === event)
      if (operation) events.get(operation.channel)?.emit(payload)
    },
    sendMeters: (message) => meters.emit(message),
  }
}

/**
 * Read only when a member is called, which is why it can stand below the function that uses it.
 */
const FRESH_COMPUTER: FakeAnswers = {
  connection: {
    connect: async (target) => ok({ status: 'connecting', target }),
    disconnect: async () => ok(),
    discover: async () => ok([]),
    getState: async () => ok({ status: 'idle' }),
  },
  emulator: { getState: async () => ok({ status: 'stopped' }) },
  params: {
    set: async () => ok(),
    setConfirmed: async () => ok({ missing: [] }),
    press: async () => ok(),
    release: async () => ok(),
    getSnapshot: async () => ok({ values: {}, fromCache: false }),
    getDescriptors: async () => ok([]),
    getBypassedInserts: async () => ok([]),
    addBypassedInserts: async () => ok(),
    clearBypassedInserts: async () => ok(),
  },
  scenes: { list: async () => ok([]), getUnfinished: async () => ok(null) },
  patchLists: { list: async () => ok([]) },
  linked: { getState: async () => ok({ settings: DEFAULT_LINKED_DESK, connection: { status: 'idle' } }) },
  library: { get: async () => ok(EMPTY_CONSOLE_LIBRARY) },
  profiles: {
    getActive: async () => ok(createDefaultProfile('profile-1', 'Tour', 0)),
    save: async (profile) => ok(profile),
  },
  logs: { query: async () => ok([]) },
  app: {
    getInfo: async () =>
      ok({ name: 'Corvane', version: '1.0.0', platform: 'darwin', runtime: '', userDataPath: '/data' }),
    getUpdateStatus: async () => ok({ state: 'idle', current: '1.0.0' }),
  },
}
