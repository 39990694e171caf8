/*
 * Checks that a reader is woken only for values it has read, and that what it reads while already
 * subscribed counts from then on. The helpers change the plain object behind the noting proxy
 * first and wake the readers second, so a woken reader sees the new value.
 */
import { expect, test, vi } from 'vitest'
import { isOn, type ParamValues } from '../../../shared/domain/params'
import { ValueReaders } from './ValueReaders'

test('who shows a value hears of its changes, also where only another one made him look at it', () => {
  const readers = new ValueReaders()
  const desk: ParamValues = { 'ch.1/fader': -10, 'ch.1/mute': false }
  const values = readers.noting(desk)
  const label = readers.add()
  const show = () => label.read(() => (isOn(values['ch.1/mute']) ? 'muted' : values['ch.1/fader']))
  const told = vi.fn(() => show())
  const move = (key: keyof typeof desk, value: number | boolean) => {
    desk[key] = value
    readers.wake([{ key, value }])
  }

  desk['ch.1/mute'] = true
  expect(show()).toBe('muted')
  const stop = label.subscribe(told)
  move('ch.1/fader', -20)
  expect(told).not.toHaveBeenCalled()
  // Unmuting makes show() go on to the fader, which is thereby followed.
  move('ch.1/mute', false)
  move('ch.1/fader', -30)
  move('ch.2/fader', 0)
  expect(told.mock.results.map(({ value }) => value)).toEqual([-20, -30])
  readers.wake('all')
  stop()
  move('ch.1/fader', 0)
  expect(told).toHaveBeenCalledTimes(3)
})
