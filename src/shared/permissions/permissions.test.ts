/*
 * Checks how a policy and a parameter key become a yes or no. Two hand-made policies, one narrow
 * and one wide, go the whole way from key through request to decision, while the last table checks
 * the step from key to request alone. A failure in that table as well points at the rules, not at
 * the scopes. The policies are shared but only read, so the tests don't depend on their order.
 */
import { expect, test } from 'vitest'
import type { ParamKey } from '../domain/params'
import {
  type AccessRequest,
  ADMIN_POLICY,
  accessRequestForParam,
  CAPABILITIES,
  canWriteParam,
  effectiveCapabilities,
  evaluateAccess,
  type PermissionPolicy,
  ROLE_CAPABILITIES,
} from './permissions'

/**
 * No strip is in scope, yet sends to bus.5 and mtx.1 may be changed from each visible strip. The
 * kind of main.1 isn't visible, so its send to mtx.1 is refused although that mix is listed.
 */
const musician: PermissionPolicy = {
  role: 'musician',
  grant: [],
  deny: [],
  scope: { strips: [], sendTargets: ['bus.5', 'mtx.1'], visibleKinds: ['ch', 'aux', 'bus'] },
}
/**
 * scenes.manage is in both lists so that the denial has a grant to beat. bus.1 is in scope as a
 * strip but not as a visible kind, which tells the two limits apart.
 */
const engineer: PermissionPolicy = {
  role: 'engineer',
  grant: ['users.manage', 'scenes.manage'],
  deny: ['scenes.manage'],
  scope: { strips: ['ch.1', 'ch.2', 'bus.1'], sendTargets: 'all', visibleKinds: ['ch'] },
}

// ch.3/fader fails for lack of mix.fader; ch.3/solo has its capability but no strip in scope. Keys
// of sys name no strip, so the capability decides alone. ch.9/send.bus.5.level passes although
// ch.9 is out of scope, because a send is judged by its target.
test.each<[string, PermissionPolicy, ParamKey, boolean]>([
  ['administrator', ADMIN_POLICY, 'main.1/fader', true],
  ['musician', musician, 'ch.3/send.bus.5.level', true],
  ['musician', musician, 'ch.3/send.bus.6.level', false],
  ['musician', musician, 'main.1/send.mtx.1.level', false],
  ['musician', musician, 'ch.3/fader', false],
  ['musician', musician, 'ch.3/solo', false],
  ['musician', musician, 'sys/solo.mode', true],
  ['musician', musician, 'sys/osc.readOnly', false],
  ['engineer', engineer, 'ch.1/fader', true],
  ['engineer', engineer, 'ch.9/fader', false],
  ['engineer', engineer, 'bus.1/fader', false],
  ['engineer', engineer, 'ch.9/send.bus.5.level', true],
])('%s %j %s: %s', (_, policy, key, allowed) => {
  expect(canWriteParam(policy, key)).toBe(allowed)
})

test('a denial wins over the role and over a grant', () => {
  const held = effectiveCapabilities(engineer)
  const asked = ['scenes.manage', 'scenes.recall', 'users.manage', 'settings.edit'] as const
  expect(asked.map((capability) => held.has(capability))).toEqual([false, true, true, false])
  expect(evaluateAccess(engineer, { capability: 'scenes.manage' })).toEqual({
    allowed: false,
    reason: 'Role "engineer" lacks capability scenes.manage',
  })
})

test('an engineer may do all but settings, profiles and users', () => {
  // Engineers get whatever isn't set apart for administrators, so a new capability would be theirs
  // by default. The fixed count makes such an addition fail here first.
  expect(CAPABILITIES).toHaveLength(22)
  const kept = CAPABILITIES.filter((capability) => !ROLE_CAPABILITIES.engineer.includes(capability))
  expect(kept).toEqual(['settings.edit', 'profiles.manage', 'users.manage'])
})

test.each<[ParamKey, AccessRequest]>([
  ['ch.1/preamp.gain', { capability: 'preamp.edit', strip: 'ch.1' }],
  ['ch.1/input.polarity', { capability: 'preamp.edit', strip: 'ch.1' }],
  ['ch.1/input.balance', { capability: 'routing.edit', strip: 'ch.1' }],
  ['ch.1/input.source.group', { capability: 'routing.edit', strip: 'ch.1' }],
  ['ch.1/link', { capability: 'mix.name', strip: 'ch.1' }],
  ['ch.1/proc.order', { capability: 'processing.edit', strip: 'ch.1' }],
  ['bus.1/delay.on', { capability: 'processing.edit', strip: 'bus.1' }],
  ['bus.1/busMono', { capability: 'mix.pan', strip: 'bus.1' }],
  ['ch.3/tags', { capability: 'dca.edit', strip: 'ch.3' }],
  ['ch.3/shown.name', { capability: 'fx.edit', strip: 'ch.3' }],
  ['ch.4/send.mtx.2.on', { capability: 'sends.edit', strip: 'ch.4', sendTarget: 'mtx.2' }],
  ['dca.1/fader', { capability: 'dca.edit', strip: 'dca.1' }],
  ['dca.1/soloSafe', { capability: 'dca.edit', strip: 'dca.1' }],
  ['dca.1/solo', { capability: 'mix.solo', strip: 'dca.1' }],
  ['mgrp.2/mute', { capability: 'mix.mute' }],
  ['mgrp.2/name', { capability: 'dca.edit' }],
  ['out.LCL.1/source.group', { capability: 'routing.edit' }],
  ['in.A.3/name', { capability: 'routing.edit' }],
  ['in.A.3/preamp.phantom', { capability: 'preamp.edit' }],
  ['fx.1/mix', { capability: 'fx.edit' }],
  ['sys/rta.source', { capability: 'metering.view' }],
  ['sys/talk.A.on', { capability: 'mix.solo' }],
  ['sys/main.link', { capability: 'routing.edit' }],
  ['sys/clock.rate', { capability: 'settings.edit' }],
])('%s needs %j', (key, request) => {
  expect(accessRequestForParam(key)).toEqual(request)
})
