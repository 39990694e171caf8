/*
 * Lays each row's changes over a channel that is down but has an open pre-fader send, and checks
 * in which mixes pastFader still finds it.
 */
import { expect, test } from 'vitest'
import type { ParamValues } from '../../../shared/domain/params'
import { pastFader, sendKeys } from './pastFader'

const SENT: ParamValues = {
  'ch.1/fader': -144,
  'ch.1/send.bus.2.on': true,
  'ch.1/send.bus.2.mode': 'PRE',
  'ch.1/send.bus.2.level': 0,
  'bus.2/fader': 0,
  'dca.1/fader': 0,
}

// The DCA row raises the channel's own fader to 0, so that only the DCA at -144 holds it down.
test.each<[string, ParamValues, string[]]>([
  ['a strip that is down', {}, ['bus.2']],
  ['one that is up', { 'ch.1/fader': -20 }, []],
  ['one whose DCA is down', { 'ch.1/fader': 0, 'dca.1/fader': -144 }, ['bus.2']],
  ['a muted one', { 'ch.1/mute': true }, []],
  ['one in a muted group', { 'mgrp.1/mute': true }, []],
  ['a send behind the fader', { 'ch.1/send.bus.2.mode': 'POST' }, []],
  ['a send that is off', { 'ch.1/send.bus.2.on': false }, []],
  ['a send that is down', { 'ch.1/send.bus.2.level': -144 }, []],
  ['a mix that is muted', { 'bus.2/mute': true }, []],
])('%s still plays in: %j', (_, changed, mixes) => {
  // The row is spread last, so its values replace those of SENT.
  expect(pastFader({ ...SENT, ...changed }, 'ch.1', { dca: [1], mgrp: [1] }, [sendKeys('ch.1', 'bus.2')])).toEqual(
    mixes,
  )
})
