/*
 * Runs mayRegroup against small desk settings and checks the exact question it raises, or that it
 * raises none. Each case lays its own values over a shared desk, loads them into the console store
 * and regroups channels 1 and 2 together. The question is then read from the confirm store and
 * declined, so one helper covers both the wording and the returned answer.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ParamValues } from '../../../../shared/domain/params'
import type { MembershipEdit } from '../../services/groupService'
import { freshStores } from '../../services/testing/freshStores'
import { useConsoleStore } from '../../state/consoleStore'
import { useConfirmStore } from '../controls/confirm'
import { mayRegroup } from './mayRegroup'

/**
 * Both channels are open to main 1 and held silent only by mute group 1. Channel 2 alone is also
 * in DCA 1, so closing that DCA leaves channel 1 as the only one to open.
 */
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

/** What was asked; nothing when the edit went through without a question. */
async function askedBefore(change: Omit<MembershipEdit, 'strip'>, now: ParamValues): Promise<string | undefined> {
  useConsoleStore.getState().hydrate({ ...DESK, ...now }, undefined, false)
  const answer = mayRegroup((['ch.1', 'ch.2'] as const).map((strip) => ({ strip, ...change })))
  const { question } = useConfirmStore.getState()
  // The question must be answered before the await, as the promise would otherwise stay pending.
  // Declining gives false, while an edit that needs no question gives true by itself.
  question?.answer(false)
  expect(await answer).toBe(!question)
  return question?.message
}

test.each<{ what: string; now?: ParamValues; asked?: string }>([
  { what: 'two open microphones', asked: 'CH 1 · Ines, CH 2 open at once: only the group keeps them silent.' },
  {
    what: 'one that a DCA keeps silent, too',
    now: { 'dca.1/fader': -144 },
    asked: 'CH 1 · Ines opens at once: only the group keeps it silent.',
  },
  {
    what: 'one that is muted itself',
    now: { 'ch.1/mute': true },
    asked: 'CH 2 opens at once: only the group keeps it silent.',
  },
  { what: 'a group that is off', now: { 'mgrp.1/mute': false } },
  { what: 'a main that is muted', now: { 'main.1/mute': true } },
])('out of a mute group, $what: $asked', async ({ now = {}, asked }) => {
  expect(await askedBefore({ kind: 'mgrp', index: 1, member: false }, now)).toBe(asked)
})

/**
 * Channel 2 then reaches only bus 1, taken before the fader, so leaving a DCA changes nothing that
 * is heard of it.
 */
const TO_WEDGE_ONLY: ParamValues = {
  ...{ 'ch.2/send.main.1.on': false, 'ch.2/send.bus.1.on': true },
  ...{ 'ch.2/send.bus.1.level': 0, 'ch.2/send.bus.1.mode': 'PRE' },
}
// The limit is a rise of 6 dB. Leaving a DCA at -20 gives 0 - (-20) = 20 and asks; leaving one at
// -3 gives 3 and passes. Joining one at -20 only gets quieter, and joining one at 8 rises by 8.
test.each<{ what: string; member?: boolean; dcaDb: number; now?: ParamValues; asked?: string }>([
  { what: 'out of it', dcaDb: -20, asked: 'CH 1 · Ines, CH 2 get 20 dB louder at once.' },
  { what: 'one that is muted', dcaDb: -20, now: { 'ch.1/mute': true }, asked: 'CH 2 gets 20 dB louder at once.' },
  {
    what: 'one that only a wedge takes, before its fader',
    dcaDb: -20,
    now: TO_WEDGE_ONLY,
    asked: 'CH 1 · Ines gets 20 dB louder at once.',
  },
  { what: 'out of it', dcaDb: -3 },
  { what: 'into it', member: true, dcaDb: -20, now: { 'ch.1/tags': '', 'ch.2/tags': '' } },
  {
    what: 'into it',
    member: true,
    dcaDb: 8,
    now: { 'ch.1/tags': '', 'ch.2/tags': '' },
    asked: 'CH 1 · Ines, CH 2 get 8 dB louder at once.',
  },
])('a DCA at $dcaDb dB, $what: $asked', async ({ member = false, dcaDb, now, asked }) => {
  // These tags replace the desk's, so the muted group no longer holds either channel. The case's
  // own values come last, which lets the joining cases start with no tags.
  const grouped = { 'ch.1/tags': '#D1', 'ch.2/tags': '#D1', 'dca.1/fader': dcaDb, ...now }
  expect(await askedBefore({ kind: 'dca', index: 1, member }, grouped)).toBe(asked)
})
