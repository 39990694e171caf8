/*
 * Puts a real AiService in surroundings held in memory: a map of values as the console, FakeClaude
 * as the messages service, and one mutable desk object for connection, policy and key. The
 * dependencies read desk at each call, so a change to desk.serial or desk.policy takes effect at
 * the service's next look. Confirmed changes land in the same map that the service reads from.
 */
import type { BetaMessage } from '@anthropic-ai/sdk/resources/beta/messages'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue, ParamValues } from '../../../shared/domain/params'
import { isSwitched } from '../../../shared/domain/switches'
import { fail, ok } from '../../../shared/ipc/results'
import { ADMIN_POLICY } from '../../../shared/permissions/permissions'
import { nullLogger } from '../../logging/Logger'
import { WING_DEFAULT_TOPOLOGY } from '../../protocol/wing/topology'
import { AiService, type AiServiceDeps } from '../AiService'
import type { AiActions } from '../actions'

import { FakeClaude } from './FakeClaude'

const GAIN = { min: -3, max: 60, step: 0.5, scale: 'linear' } as const

/** An assistant with its key, at a console with these values, talking to a messages service that follows a script. */
export function assistantAtDesk(values: ParamValues, actions: Partial<AiActions> = {}) {
  const held = new Map(Object.entries(values) as [ParamKey, ParamValue][])
  const claude = new FakeClaude()
  const desk = {
    claude,
    held,
    switchedAt: new Map<ParamKey, number>(),
    serial: 'FOH' as string | undefined,
    scenesLoaded: 0,
    policy: ADMIN_POLICY,
    /** What the service answers a new key with. */
    keyStatus: 200,
    /** On the console, though nobody has read them. */
    unread: [] as ParamKey[],
    key: 'old' as string | undefined,
  }
  const write = (changes: readonly ParamChange[]) => {
    for (const { key, value } of changes) {
      // Has to come before the new value is stored, or there would be no old one to compare with.
      if (isSwitched(held.get(key), value)) desk.switchedAt.set(key, performance.now())
      held.set(key, value)
    }
    return ok({ missing: [] })
  }
  const deps: AiServiceDeps = {
    keys: {
      get: async () => desk.key,
      set: async (key) => void Object.assign(desk, { key }),
      clear: async () => void Object.assign(desk, { key: undefined }),
    },
    makeClient: () => ({ create: async (request) => claude.answer(request) as BetaMessage }),
    verifyKey: async () => {
      if (desk.keyStatus !== 200) throw Object.assign(new Error('No'), { status: desk.keyStatus })
    },
    hostKind: 'Mac',
    // Worked out anew at each call. An unread key has a descriptor but no value, so it exists
    // without being known.
    descriptors: () => [...held.keys(), ...desk.unread].map((key) => descriptorOf(key, held.get(key))),
    value: (key) => held.get(key),
    switchedAt: (key) => desk.switchedAt.get(key) ?? 0,
    topology: () => WING_DEFAULT_TOPOLOGY,
    policy: () => desk.policy,
    serial: () => desk.serial,
    scenesLoaded: () => desk.scenesLoaded,
    lookForScene: async () => {},
    reachInputs: async () => {},
    // Without a serial the desk counts as disconnected, and nothing is written.
    setConfirmed: async (changes) => (desk.serial ? write(changes) : fail('NOT_CONNECTED', 'No console connected')),
    actions: actions as AiActions,
    log: nullLogger,
  }
  // Adds to desk itself. A spread copy would cut the returned object off from the one that the
  // closures read.
  return Object.assign(desk, { ai: new AiService(deps) })
}

function descriptorOf(key: ParamKey, value: ParamValue | undefined): ParamDescriptor {
  // Judged by the held value: "Kick" gives a string, true a bool, and -5 a float with the gain
  // range. An unread key, being undefined, counts as a float too.
  const type = typeof value === 'string' ? 'string' : typeof value === 'boolean' ? 'bool' : 'float'
  const readOnly = key.startsWith('sys/clock.')
  return { key, type, ...(type === 'float' && { range: GAIN }), readOnly, syncPriority: 1, snapshot: true }
}
