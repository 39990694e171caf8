/*
 * Runs patch lists against made-up desk states, forwards and backwards. Forwards, `desk` builds
 * the parameter values, `planPatch` matches lines to channels, and `patchChanges` compares the
 * rows with those same values. Backwards, `captureLines` reads a list from the values and
 * `pickPlanValues` thins them out first. The expected changes are ordered arrays, so the sequence
 * in which a desk would receive them is tested as well.
 */
import { expect, test } from 'vitest'
import type { ParamValues } from '../../../../shared/domain/params'
import { captureLines, patchChanges, pickPlanValues, planPatch } from './patchPlan'

/** Channels by the inputs that feed them: "A 3", or nothing. */
function desk(sources: (string | undefined)[], more: ParamValues = {}): ParamValues {
  const values: ParamValues = {}
  // The default turns an undefined entry into group "OFF", which the plan reads as a channel
  // without a source.
  for (const [at, source = 'OFF 1'] of sources.entries()) {
    const [group = '', index] = source.split(' ')
    values[`ch.${at + 1}/input.source.group`] = group
    // It has to be a number: a plan treats an index of any other type as no source.
    values[`ch.${at + 1}/input.source.index`] = Number(index)
  }
  return { ...values, ...more }
}

/**
 * "Kick+" asks for 48 V, and "+" alone is a line without a name that still asks for it.
 */
const lines = (...texts: string[]) =>
  texts.map((text) => ({ name: text.replace('+', ''), phantom: text.endsWith('+') }))

/**
 * With 40 channels no list here runs past the desk. Both options are off by default, so a test
 * that wants 48 V or mono changes must ask for them.
 */
const changes = (values: ParamValues, list: string[], options: { phantom?: boolean; mono?: boolean } = {}) =>
  patchChanges(planPatch(lines(...list), values, 40), values, { phantom: false, mono: false, ...options }).map(
    ({ key, value }) => `${key} = ${value}`,
  )

test('each line says what stands in its way', () => {
  const values = desk([undefined, 'BUS 3', '$PLAY 1', 'A 1', 'A 1'], {
    'in.A.1/remote.active': 1,
    'in.A.1/name': 'Old',
  })
  const rows = planPatch(lines('a', 'b', 'c', 'd', 'e', 'f'), values, 5)
  // Rows without a problem show `shared` instead: channel 4 is the first on A 1, channel 5 the
  // second. Line "f" is the sixth on a desk of five.
  expect(rows.map(({ problem, shared }) => problem ?? shared)).toEqual([
    'no source',
    'internal source',
    'internal source',
    false,
    true,
    'no channel',
  ])
  expect(rows[1]?.source).toBe('Bus 2 L')
  expect(rows[3]).toMatchObject({ source: 'A 1', currentName: 'Old', hasPreamp: true, remoteHeld: true })
})

test('modes come first, then names, then 48 V on what has a preamp of its own', () => {
  // Channel 2 has no preamp, another desk holds the one of channel 3, channel 4 already has its
  // name, and the blank line leaves the 48 V of channel 5 on.
  const values = desk(['A 1', 'USR 2', 'A 3', 'A 4', 'A 5'], {
    'in.A.1/mode': 'ST',
    'in.A.3/remote.active': 1,
    'in.A.4/name': 'Vox',
    'ch.4/preamp.phantom': true,
    'ch.5/preamp.phantom': true,
  })
  const list = ['Kick+', 'Snare+', '+', 'Vox', '']
  expect(changes(values, list)).toEqual(['in.A.1/name = Kick', 'in.USR.2/name = Snare'])
  expect(changes(values, list, { phantom: true, mono: true })).toEqual([
    'in.A.1/mode = M',
    'in.A.1/name = Kick',
    'in.USR.2/name = Snare',
    'ch.1/preamp.phantom = true',
    'ch.4/preamp.phantom = false',
  ])
})

// Two channels on one input get one name and one 48 V change, the latter under the last channel
// that lists the input. In the stereo case "Kick" on A 1 also lands on A 2, so "Vox" is sent again
// although A 2 already had it.
test.each([
  {
    what: 'of two lines on one input only the later one counts',
    values: desk(['A 1', 'A 1'], { 'in.A.1/name': 'Old', 'ch.1/preamp.phantom': true, 'ch.2/preamp.phantom': true }),
    list: ['Kick+', 'Vox+'],
    expected: ['in.A.1/name = Vox'],
  },
  {
    what: 'a singer whose input feeds a second channel keeps the 48 V that only the first line names',
    values: desk(['A 1', 'A 1'], { 'ch.1/preamp.phantom': false, 'ch.2/preamp.phantom': false }),
    list: ['Vox+', 'Vox FX'],
    expected: ['in.A.1/name = Vox FX', 'ch.2/preamp.phantom = true'],
  },
  {
    what: 'a name given to half of a stereo pair does not stay on the other half',
    values: desk(['A 1', 'A 2'], {
      'in.A.1/mode': 'ST',
      'in.A.2/mode': 'ST',
      'in.A.2/name': 'Vox',
      'ch.1/preamp.phantom': false,
      'ch.2/preamp.phantom': true,
    }),
    expected: ['in.A.1/name = Kick', 'in.A.2/name = Vox'],
  },
  {
    what: 'a stereo pair that the list leaves blank is not made mono, the one that it names half of is',
    values: desk(['A 1', 'A 2', 'A 3', 'A 4'], {
      'in.A.1/mode': 'ST',
      'in.A.2/mode': 'ST',
      'in.A.3/mode': 'ST',
      'in.A.4/mode': 'ST',
      'ch.3/preamp.phantom': false,
    }),
    list: ['', '', 'Vox', ''],
    mono: true,
    expected: ['in.A.3/mode = M', 'in.A.4/mode = M', 'in.A.3/name = Vox'],
  },
])('$what', ({ values, list = ['Kick', 'Vox+'], mono = false, expected }) => {
  expect(changes(values, list, { phantom: true, mono })).toEqual(expected)
})

test('a list taken from a desk changes nothing there, and the name of a spare channel stays off the speaker’s strip', () => {
  const values = desk(['A 1', 'A 1', 'A 3'], {
    'in.A.1/name': 'Dr Amari',
    'ch.1/shown.name': 'Dr Amari',
    'ch.1/link': true,
    'ch.2/shown.name': 'Spare',
    'ch.2/link': false,
    'in.A.3/name': 'Audience L',
    'ch.3/shown.name': 'Stream',
    'ch.3/link': false,
  })
  const taken = captureLines(values, 3).map(({ name }) => name)
  expect(taken).toEqual(['Dr Amari', 'Spare', 'Stream'])
  // "Stream" differs from the input's "Audience L", but channel 3 shows it as a name of its own,
  // so the input isn't renamed.
  expect(changes(values, taken)).toEqual([])
  // Channel 1 is linked to A 1, so "Dr Bell" counts before the later "Spare 2". A 3 has no linked
  // channel, and there "Crowd" does rename the input.
  expect(changes(values, ['Dr Bell', 'Spare 2', 'Crowd'])).toEqual(['in.A.1/name = Dr Bell', 'in.A.3/name = Crowd'])
})

test('a desk becomes a list whose lines stay with their channels', () => {
  const values = desk(['A 1', 'A 2', undefined, undefined, 'A 5', 'USB 1'], {
    'ch.1/shown.name': ' Kick ',
    'in.A.2/name': 'The name of a long input',
    'ch.5/shown.name': '',
    'ch.5/name': 'Own',
    'ch.5/link': 1,
    'ch.5/preamp.phantom': true,
    'ch.6/preamp.phantom': true, // of the microphone that it played before
  })
  expect(captureLines(values, 6).map(({ name, phantom }) => `${name}${phantom ? '+' : ''}`)).toEqual([
    'Kick',
    'The name of a lo',
    '',
    '',
    '+',
  ])
  const picked = pickPlanValues({ ...values, 'ch.1/fader': -10 }, 6)
  expect(captureLines(picked, 6)).toEqual(captureLines(values, 6))
  // The path is an array because a plain string would be split at its dot.
  expect(picked).not.toHaveProperty(['ch.1/fader'])
})
