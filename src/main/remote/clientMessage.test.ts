/*
 * Checks the limit on the parts of a message from both sides.
 */
import { expect, test } from 'vitest'
import { readClientMessage } from './clientMessage'

test('the largest request is read, and megabytes of brackets are not', () => {
  const call = (args: string) => readClientMessage(`{"t":"call","id":1,"ch":"params:set","args":${args}}`)
  // The commas and brackets inside texts count too: about five parts a change, so some 50,000 of
  // the 100,000 allowed.
  const changes = Array.from({ length: 10_000 }, () => ({ key: 'ch.1/name', value: 'Vox, lead [wet]' }))
  expect(call(JSON.stringify([changes]))?.t).toBe('call')
  expect(call('['.repeat(1_000_000) + ']'.repeat(1_000_000))).toBeUndefined()
})
