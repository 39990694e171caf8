import { expect, test } from 'vitest'
import { REMOTE_ALLOWED_INVOKE, REMOTE_ALLOWED_SEND, REMOTE_FORWARDED_EVENTS } from './tabletAccess'

test('a tablet mixes the show and changes nothing about the computer', () => {
  const reachable = [...REMOTE_ALLOWED_INVOKE, ...REMOTE_ALLOWED_SEND, ...REMOTE_FORWARDED_EVENTS]
  expect(reachable).toEqual(expect.arrayContaining(['params:set', 'scenes:recall', 'profiles:switch-user']))
  const ofTheComputer =
    /^(window|remote|audioRouter|streamdeck|meters):|^profiles:(save|create|delete|set|im|ex|act)|key$/
  expect(reachable.filter((channel) => ofTheComputer.test(channel))).toEqual([])
  // Whoever opens another operation to tablets should have to think twice.
  expect([REMOTE_ALLOWED_INVOKE.size, REMOTE_ALLOWED_SEND.size, REMOTE_FORWARDED_EVENTS.size]).toEqual([43, 4, 8])
})
