/*
 * Checks that editing one group membership leaves the other tags alone, and that groups are read
 * by number rather than by spelling.
 */
import { expect, test } from 'vitest'
import { groupsInTags, groupTag, isGroupMember, parseTags, setTagMembership } from './groupTags'

test.each([
  ['vocals', '#D3', true, 'vocals,#D3'],
  ['vocals;  #d3', '#D3', true, 'vocals,#d3'],
  ['', '#M2', true, '#M2'],
  [undefined, '#M2', false, ''],
  ['#d3,vocals,#M1,#D3', '#D3', false, 'vocals,#M1'],
  ['#D12,#D1', '#D1', false, '#D12'],
  ['#D01,vocals', '#D1', false, 'vocals'],
  ['#D01,vocals', '#D1', true, '#D01,vocals'],
])('%j with %s set to %s is %j', (text, tag, member, expected) => {
  expect(setTagMembership(text, tag, member)).toBe(expected)
})

test('membership is read by number, beside the user’s own tags', () => {
  const tags = '#D12,#D01; #M3\t#Dx #D0 #D #D1 band'
  // The separators leave eight tags, but `#Dx`, `#D0` and `#D` hold no number above 0, and `#D01`
  // and `#D1` count as one group.
  expect(parseTags(tags)).toHaveLength(8)
  expect(groupsInTags(tags, 'dca')).toEqual([1, 12])
  expect(groupsInTags(tags, 'mgrp')).toEqual([3])
  expect(isGroupMember(groupTag('dca', 12), 'dca', 1)).toBe(false)
})
