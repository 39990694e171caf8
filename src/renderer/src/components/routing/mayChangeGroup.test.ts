/*
 * Checks when changing a source group needs the user's consent. For each case a desk is loaded
 * into the console store, the change is requested, and the pending question is read from the
 * confirm store and answered with no. The promise must then settle: false if a question was open,
 * true if none was needed.
 */
import { beforeEach, expect, test } from 'vitest'
import type { ParamKey, ParamValues } from '../../../../shared/domain/params'
import { freshStores } from '../../services/testing/freshStores'
import { useConsoleStore } from '../../state/consoleStore'
import { useConfirmStore } from '../controls/confirm'
import { mayChangeGroup } from './mayChangeGroup'

const MAIN: ParamKey = 'ch.1/input.source.group'
const ALT: ParamKey = 'ch.1/input.altSource.group'
const DESK: ParamValues = {
  'ch.1/fader': -5,
  'ch.1/input.altSource.on': false,
  'ch.1/send.bus.1.on': true,
  'ch.1/send.bus.1.level': 0,
  'ch.1/send.bus.1.mode': 'PRE',
  'bus.1/fader': 0,
  'in.A.1/name': 'Ines',
  'out.LCL.3/source.group': 'MAIN',
  'out.LCL.3/source.index': 1,
  'main.1/name': 'PA',
}
/**
 * Closing the fader doesn't silence CH 1 here: its send to bus 1 is PRE. Only with bus 1 muted as
 * well does the change go through unasked.
 */
const DOWN = { 'ch.1/fader': -144 }

beforeEach(freshStores)

test.each<{ point: string; key: ParamKey; group?: string; now?: ParamValues; asked?: string }>([
  { point: 'an open strip', key: MAIN, asked: 'CH 1 will play AES50 A 1 · Ines at once' },
  { point: 'one that a wedge takes before its fader', key: MAIN, now: DOWN, asked: 'CH 1 will play' },
  { point: 'a strip that is down', key: MAIN, now: { ...DOWN, 'bus.1/mute': true } },
  { point: 'a muted strip', key: MAIN, now: { 'ch.1/mute': true } },
  { point: 'an alt source that nobody hears', key: ALT },
  { point: 'an alt source that is on', key: ALT, now: { 'ch.1/input.altSource.on': true }, asked: 'CH 1 will play' },
  {
    point: 'an output',
    key: 'out.LCL.3/source.group',
    asked: 'Takes MAIN 1 · PA off Local 3. Local 3 will play AES50 A 1 · Ines at once, an input, past every mute',
  },
  { point: 'a strip that becomes silent', key: MAIN, group: 'OFF' },
  {
    point: 'an output that becomes silent',
    key: 'out.LCL.3/source.group',
    group: 'OFF',
    asked: 'Takes MAIN 1 · PA off Local 3. Local 3 falls silent at once.',
  },
])('another source group for $point asks: $asked', async ({ key, group = 'A', now, asked }) => {
  useConsoleStore.getState().hydrate({ ...DESK, ...now }, undefined, false)
  const indexKey = key.replace('group', 'index') as ParamKey
  // Not awaited yet: the promise stays pending until the question is answered, so awaiting it here
  // would hang.
  const answer = mayChangeGroup({ groupKey: key, indexKey }, group, 1)
  const { question } = useConfirmStore.getState()
  // Without `asked` both sides are undefined, so a question that opens needlessly fails the case.
  expect(question?.message.slice(0, asked?.length)).toBe(asked)
  question?.answer(false)
  expect(await answer).toBe(!asked)
})
