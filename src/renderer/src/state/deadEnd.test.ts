import { expect, test } from 'vitest'
import type { ParamValues } from '../../../shared/domain/params'
import { deadEnd } from './deadEnd'

const OPEN: ParamValues = {
  'ch.1/fader': -5,
  'ch.1/input.source.group': 'LCL',
  'ch.1/send.main.1.on': true,
  'ch.1/send.main.1.level': 0,
  'main.1/fader': 0,
}
const MUTED = { 'main.1/mute': true }

test.each<[string, ParamValues, string | undefined]>([
  ['an open strip', {}, undefined],
  ['one without a source', { 'ch.1/input.source.group': 'OFF' }, 'noSource'],
  ['one whose main is muted', MUTED, 'mainMuted'],
  ['one whose main is down', { 'main.1/fader': -144 }, 'mainDown'],
  ['one that another main has, too', { ...MUTED, 'ch.1/send.main.2.on': 1, 'ch.1/send.main.2.level': 0 }, undefined],
  ['one that is muted itself', { ...MUTED, 'ch.1/mute': true }, undefined],
])('%s is told apart from one that nobody hears: %j', (_, values, expected) => {
  expect(deadEnd({ ...OPEN, ...values }, 'ch.1')).toBe(expected)
})
