/*
 * Spells out which channels are open to tablets, for requests, sends and events, and compares the
 * derived sets with that list. The sets follow from the reach of each operation, so widening one
 * there fails here until the list is changed as well.
 */
import { expect, test } from 'vitest'
import { REMOTE_ALLOWED_INVOKE, REMOTE_ALLOWED_SEND, REMOTE_FORWARDED_EVENTS } from './tabletAccess'

// Whoever opens another operation to tablets should have to think twice.
test('a tablet mixes the show and changes nothing about the computer', () => {
  // Equality works both ways: a channel that is gone fails as surely as one that is new, and so
  // does a whole group.
  expect(byGroup(REMOTE_ALLOWED_INVOKE)).toEqual({
    ai: 'apply ask reset status undo',
    app: 'info update-get',
    connection: 'connect disconnect discover get-state',
    emulator: 'get-state start stop',
    library: 'get recall refresh step',
    linked: 'get set values',
    logs: 'query',
    params:
      'addBypassedInserts bypassedInserts clearBypassedInserts descriptors press release set set-confirmed snapshot',
    patchLists: 'delete list save',
    profiles: 'get-active layouts-with-scene list switch-user',
    scenes: 'blank compare delete finish list recall rename save unfinished',
  })
  expect(byGroup(REMOTE_ALLOWED_SEND)).toEqual({ logs: 'write', params: 'set touch-begin touch-end' })
  expect(byGroup(REMOTE_FORWARDED_EVENTS)).toEqual({
    connection: 'state',
    emulator: 'state',
    library: 'state',
    linked: 'state',
    logs: 'entry',
    params: 'changes descriptors-changed',
    patchLists: 'changed',
    profiles: 'changed',
    scenes: 'changed unfinished-changed',
  })
})

/** "params:set" and "params:press" as { params: 'press set' }. */
function byGroup(channels: ReadonlySet<string>): Record<string, string> {
  const groups: Record<string, string> = {}
  // Sorts a copy of the whole names, which also puts the operations of each group in order, so
  // that moving a declaration changes nothing here.
  for (const channel of [...channels].sort()) {
    const [group = '', operation] = channel.split(':')
    groups[group] = groups[group] ? `${groups[group]} ${operation}` : `${operation}`
  }
  return groups
}
