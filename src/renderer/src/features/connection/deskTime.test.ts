/*
 * Checks parsing and formatting in one go: the parsed time moves on by 3.2 s and the fraction is
 * cut off, so 23:59:58 ends as 00:00:01.
 */
import { expect, test } from 'vitest'
import { formatDeskTime, parseDeskTime } from './deskTime'

test.each([
  ['16:29:57', '16:30:00'],
  ['4:29 PM', '4:29:03 PM'],
  ['11:59:58 am', '12:00:01 PM'],
  ['12:05:00 AM', '12:05:03 AM'],
  ['23:59:58', '00:00:01'],
  ['--:--', undefined],
  ['16:29:57 UTC', undefined],
])('3 s after the desk said %s it is %s', (said, shown) => {
  const seconds = parseDeskTime(said)
  expect(seconds === undefined ? undefined : formatDeskTime(seconds + 3.2, /m$/i.test(said))).toBe(shown)
})
