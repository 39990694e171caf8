/*
 * Checks an emitter whose listeners throw, leave or join during a delivery, or register twice.
 * Each test builds its own emitter, so no listener carries over.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { Emitter } from './Emitter'

afterEach(() => vi.restoreAllMocks())

test('a failing listener is reported and the next one still hears', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  const emitter = new Emitter<number>()
  const heard: number[] = []
  emitter.on(() => {
    throw new Error('broken')
  })
  emitter.on((value) => heard.push(value))
  emitter.emit(7)
  expect(heard).toEqual([7])
  expect(report).toHaveBeenCalledExactlyOnceWith('Event listener failed', expect.any(Error))
})

test('changes during a delivery count at once', () => {
  const emitter = new Emitter<string>()
  const heard: string[] = []
  const stopFirst = emitter.on((value) => {
    heard.push(`first ${value}`)
    stopFirst()
    // Declared further down, which works because this listener first runs at emit.
    stopSecond()
    emitter.on((late) => heard.push(`late ${late}`))
  })
  const stopSecond = emitter.on((value) => heard.push(`second ${value}`))
  emitter.emit('a')
  emitter.emit('b')
  // "late" joins during "a" and still hears it. By "b" it is the only one left.
  expect(heard).toEqual(['first a', 'late a', 'late b'])
})

test('a used unsubscribe function leaves a later registration alone', () => {
  const emitter = new Emitter<number>()
  const listener = vi.fn()
  const stop = emitter.on(listener)
  // The map keeps one entry per function, so it is called once, and one stop ends both
  // registrations.
  emitter.on(listener)
  emitter.emit(1)
  expect(listener).toHaveBeenCalledTimes(1)
  stop()
  expect(emitter.size).toBe(0)

  const stopAgain = emitter.on(listener)
  stop()
  expect(emitter.size).toBe(1)
  emitter.clear()
  emitter.on(listener)
  stopAgain()
  expect(emitter.size).toBe(1)
})
