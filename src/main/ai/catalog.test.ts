/*
 * Compares the catalogue text for a handful of descriptors as a whole, then again after visible
 * has filtered them. The fixtures bring together a path shared by strips, a long list of choices,
 * a read-only value and an effect parameter that must not appear.
 */
import { expect, test } from 'vitest'
import type { ParamDescriptor } from '../../shared/domain/params'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { buildCatalog, visible } from './catalog'

const describe = (key: ParamDescriptor['key'], about: Partial<ParamDescriptor>): ParamDescriptor => ({
  key,
  type: 'float',
  syncPriority: 1,
  snapshot: true,
  ...about,
})
/**
 * A function, so each channel gets its own range object. They fail the comparison by identity in
 * isAlike and are merged only because their finished lines are equal.
 */
const gain = () => ({ unit: 'dB', range: { min: -3, max: 60, step: 0.5, scale: 'linear' } }) as const
/**
 * More than the 24 that are listed, so the line has to end in "… (30)".
 */
const models = Array.from({ length: 30 }, (_, at) => `M${at}`)
const DESCRIPTORS = [
  describe('ch.1/preamp.gain', gain()),
  describe('ch.2/preamp.gain', gain()),
  describe('bus.1/mute', { type: 'bool' }),
  describe('in.USR.1/user.tap', { type: 'enum', enumValues: ['PRE', 'POST'] }),
  describe('fx.1/model', { type: 'enum', enumValues: models }),
  describe('fx.1/param.decay', {}),
  describe('sys/clock.rate', { type: 'int', range: { min: 1, max: 2, step: 1, scale: 'linear' }, readOnly: true }),
]

test('what many strips have is one line', () => {
  expect(buildCatalog(DESCRIPTORS).split('\n')).toEqual([
    'Entities: ch ×2, bus ×1, in.USR ×1, fx ×1, sys ×1.',
    'Parameters (path  type unit range values  [entities that have it]):',
    'clock.rate  int 1..2 read-only  [sys]',
    `model  enum one of ${models.slice(0, 24).join('|')}|… (30)  [fx]`,
    'mute  bool  [bus]',
    'preamp.gain  float dB -3..60 step 0.5  [ch]',
    'user.tap  enum one of PRE|POST  [in.USR]',
  ])
})

test('strips that the user doesn’t see are left out', () => {
  const policy = { ...ADMIN_POLICY, scope: { ...ADMIN_POLICY.scope, visibleKinds: ['bus' as const] } }
  // Only ch disappears; fx and sys stay though the policy doesn't name them.
  expect(buildCatalog(visible(DESCRIPTORS, policy))).toMatch(/^Entities: bus ×1, in.USR ×1, fx ×1, sys ×1\.\n/)
})
