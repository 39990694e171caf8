/*
 * Checks which mix ownMixOf gives a musician for different strip and send scopes, and that it
 * gives none to somebody who needs the faders.
 */
import { expect, test } from 'vitest'
import { effectiveCapabilities, type PermissionPolicy, type StripScope } from '../../../shared/permissions/permissions'
import { ownMixOf } from './ownMix'

test.each<[what: string, strips: StripScope, sendTargets: StripScope, mix: string | undefined]>([
  ['a musician finds his mix', [], ['bus.2'], 'bus.2'],
  ['also when its master is his', ['bus.2'], ['bus.2'], 'bus.2'],
  ['also with the master of the one that he had before', ['bus.4'], ['bus.7'], 'bus.7'],
  ['who mixes a channel for others finds the faders', ['ch.1', 'bus.2'], ['bus.2'], undefined],
  ['who may send anywhere finds the faders', [], 'all', undefined],
])('%s', (_, strips, sendTargets, mix) => {
  // Without the mix.fader capability the strips wouldn't count: mixesOnlyForHimself returns true
  // before it looks at them.
  const policy: PermissionPolicy = {
    role: 'musician',
    grant: ['mix.fader'],
    deny: [],
    scope: { strips, sendTargets, visibleKinds: 'all' },
  }
  expect(ownMixOf({ policy, capabilities: effectiveCapabilities(policy) })?.strip).toBe(mix)
})
