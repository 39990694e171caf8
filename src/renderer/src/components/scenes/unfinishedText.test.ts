/*
 * Checks the order and the wording of the notice for a scene recalled in part.
 */
import { expect, test } from 'vitest'
import type { RecallEffects } from '../../../../shared/domain/scenes'
import { unfinishedText } from './unfinishedText'

test('half a scene names first what it leaves open, but no strip that a group has muted since', () => {
  const effects = { silenced: ['ch.1', 'ch.2'], unpowered: ['ch.3'] } as Partial<RecallEffects> as RecallEffects
  // Mute group 1 is on and holds CH 2, so of the two silenced strips only CH 1 is called open.
  const values = { 'ch.2/tags': '#M1', 'mgrp.1/mute': true }
  expect(unfinishedText({ name: 'Song', missing: 3, effects }, values)).toBe(
    'CH 1 is still open. 48V is still on at CH 3. “Song” is on the console only in part: 3 settings stand otherwise.',
  )
})
