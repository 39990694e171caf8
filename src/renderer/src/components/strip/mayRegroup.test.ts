import { beforeEach, expect, test } from 'vitest'
import type { ParamValues } from '../../../../shared/domain/params'
import { freshStores } from '../../services/testing/freshStores'
import { useConsoleStore } from '../../state/consoleStore'
import { useConfirmStore } from '../controls/confirm'
import { mayRegroup } from './mayRegroup'

const DESK: ParamValues = {
  'ch.1/name': 'Ines',
  'ch.1/tags': '#M1',
  'ch.2/tags': '#M1,#D1',
  'ch.1/fader': -5,
  'ch.2/fader': -5,
  'ch.1/send.main.1.on': true,
  'ch.1/send.main.1.level': 0,
  'ch.2/send.main.1.on': true,
  'ch.2/send.main.1.level': 0,
  'main.1/fader': 0,
  'mgrp.1/mute': true,
}

beforeEach(freshStores)

test.each<{ what: string; now?: ParamValues; asked?: string }>([
  { what: 'two open microphones', asked: 'CH 1 · Ines, CH 2 open at once' },
  { what: 'one that a DCA keeps silent, too', now: { 'dca.1/fader': -144 }, asked: 'CH 1 · Ines opens at once' },
  { what: 'one that is muted itself', now: { 'ch.1/mute': true }, asked: 'CH 2 opens at once' },
  { what: 'a group that is off', now: { 'mgrp.1/mute': false } },
  { what: 'a main that is muted', now: { 'main.1/mute': true } },
])('out of a mute group, $what: $asked', async ({ now, asked }) => {
  useConsoleStore.getState().hydrate({ ...DESK, ...now }, undefined, false)
  const answer = mayRegroup(
    (['ch.1', 'ch.2'] as const).map((strip) => ({ strip, kind: 'mgrp', index: 1, member: false })),
  )
  const { question } = useConfirmStore.getState()
  expect(question?.message.slice(0, asked?.length)).toBe(asked)
  question?.answer(false)
  expect(await answer).toBe(!asked)
})
