/*
 * Checks which parameters of a scene a restricted user may set, by asking the predicate that
 * `ownPart` builds from a policy, the scene's changes and what the desk holds. Both tables share
 * one desk and one scene, so a changed value there can turn cases in either. The first narrows
 * strips and send targets, the second only the kinds of strip that are visible.
 */
import { expect, test } from 'vitest'
import type { StripId } from '../../../shared/domain/entities'
import type { ParamChange, ParamKey, ParamValues } from '../../../shared/domain/params'
import { ADMIN_POLICY } from '../../../shared/permissions/permissions'
import { ownPart } from './ownPart'

const patched = (strip: string, index: number): ParamValues => ({
  [`${strip}/input.source.group`]: 'A',
  [`${strip}/input.source.index`]: index,
})
/**
 * Input A.8 has three players, ch.8, ch.40 and aux.4, so a guest with ch.8 alone shares it. A.1 is
 * stereo, which makes A.2 its other half.
 */
const desk: ParamValues = {
  ...{ ...patched('ch.1', 1), ...patched('ch.8', 8), ...patched('ch.40', 8), 'in.A.1/mode': 'ST' },
  ...{ ...patched('aux.3', 4), ...patched('aux.4', 8) },
  ...{ 'ch.1/tags': '#M1,#M2', 'ch.8/tags': '#M1', 'ch.40/tags': '#M2' },
  // The subs' EQ.
  ...{ 'main.2/tags': '#M8', 'fx.9/host.strip': 66 },
}
/**
 * The desk holds no slot for this insert: only the scene's value leads from ch.1 to the effect and
 * its host.
 */
const scene: ParamChange[] = [{ key: 'ch.1/insert.pre.slot', value: 'FX9' }]

test.each<[string, ParamKey, boolean]>([
  ['his gain', 'ch.1/preamp.gain', true],
  ['the gain of an input that the compere has, too', 'ch.8/preamp.gain', false],
  ['his fader on that input', 'ch.8/fader', true],
  ['the other half of his stereo input', 'in.A.2/name', true],
  ['the compere’s name', 'in.A.8/name', false],
  ['a mute group of his own strips', 'mgrp.1/mute', true],
  ['one that holds the compere', 'mgrp.2/mute', false],
  ['what the compere sends to a monitor that is his', 'ch.40/send.bus.1.level', true],
  ['what he sends to the PA, though its fader is his, too', 'ch.40/send.main.1.on', false],
  ['what he sends to the stream, whose fader is his', 'ch.40/send.main.4.on', true],
  ['his insert, which would take the subs’ EQ', 'ch.1/insert.pre.slot', false],
  ['whether that insert is on, which now names another effect', 'ch.1/insert.pre.on', false],
  ['his other insert', 'ch.1/insert.post.slot', true],
])('a guest’s scene sets %s (%s): %s', (_, key, isSet) => {
  const scope = {
    strips: ['ch.1', 'ch.8', 'main.1', 'main.4'] as StripId[],
    sendTargets: ['bus.1', 'main.1', 'main.4'] as StripId[],
  }
  const policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, ...scope } }
  expect(ownPart(policy, scene, (asked) => desk[asked])(key)).toBe(isSet)
})

// Here an input is withheld only if hidden strips alone play it: aux.3 is A.4's one player, while
// A.8 has visible channels too, and A.40 has no player at all.
test.each<[string, ParamKey, boolean]>([
  ['the outputs', 'out.A.1/source.group', true],
  ['a mute group of the mains', 'mgrp.8/mute', true],
  ['a room', 'fx.1/param.1', true],
  ['an effect in an insert that he doesn’t see', 'fx.9/model', false],
  ['the name of an input that only a strip plays that he doesn’t see', 'in.A.4/name', false],
  ['the name of one that a channel plays, too', 'in.A.8/name', true],
  ['the name of one that nobody plays', 'in.A.40/name', true],
])('a scene of whoever runs the desk without seeing its mains sets %s (%s): %s', (_, key, isSet) => {
  // No `strips` here: the admin's own value stays, so mgrp.8 passes though no visible strip is in
  // it.
  const scope = { visibleKinds: ['ch' as const, 'bus' as const] }
  const policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, ...scope } }
  expect(ownPart(policy, scene, (asked) => desk[asked])(key)).toBe(isSet)
})
