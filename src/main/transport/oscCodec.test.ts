/*
 * Pins the OSC codec to bytes written out as hex, in groups of four bytes, the unit to which OSC
 * pads. Messages are encoded and decoded back first; then come packets that are only decoded,
 * bundles, packets that must throw, and the line for the traffic log.
 */
import { expect, test } from 'vitest'
import { decodeOsc, describeOsc, encodeOsc, type OscMessage, oscf, osci, oscs } from './oscCodec'

const bytes = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex')
/**
 * A header of 16 bytes, the name with its NUL and an empty time tag, then each element behind its
 * length: a message of 8 bytes follows 00000008.
 */
const bundle = (...elements: Buffer[]) =>
  Buffer.concat([
    Buffer.from('#bundle\0'),
    Buffer.alloc(8),
    ...elements.flatMap((element) => [bytes(element.length.toString(16).padStart(8, '0')), element]),
  ])

// Halves round upward, so -2.5 travels as -2, FFFFFFFE. "Solo" needs a fifth byte for its NUL and
// is padded to eight.
test.each<[string, OscMessage, string]>([
  ['a query without arguments', { address: '/?', args: [] }, '2F3F0000 2C000000'],
  ['a fader', { address: '/ch/1/fdr', args: [oscf(-6)] }, '2F63682F 312F6664 72000000 2C660000 C0C00000'],
  ['a whole number', { address: '/a', args: [osci(-2.5)] }, '2F610000 2C690000 FFFFFFFE'],
  ['a text that fills its four bytes', { address: '/a', args: [oscs('Solo')] }, '2F610000 2C730000 536F6C6F 00000000'],
  ['a name in another alphabet', { address: '/a', args: [oscs('Bäß')] }, '2F610000 2C730000 42C3A4C3 9F000000'],
])('%s travels as the console reads it', (_, message, hex) => {
  expect(encodeOsc(message).toString('hex')).toBe(bytes(hex).toString('hex'))
  // Equality holds because osci has already rounded, and because -6 fits a 32-bit float exactly.
  expect(decodeOsc(bytes(hex))).toEqual([message])
})

test('a number that no whole-number argument can hold is refused, not bent', () => {
  // NaN fails the codec's own integer test; 2 ** 31 passes it, but is one more than writeInt32BE
  // accepts.
  for (const value of [Number.NaN, 2 ** 31]) {
    expect(() => encodeOsc({ address: '/a', args: [osci(value)] })).toThrow(RangeError)
  }
})

// N and the time tag yield no argument, yet the tag's eight bytes must be skipped to reach the 5.
// Further lines are looked for only beyond the padded text, so the stray 42 in "padding that is
// not clean" is dropped.
test.each<[string, string, OscMessage['args']]>([
  [
    'the console’s form of a switch',
    '2F610000 2C736669 00000000 31000000 3F800000 00000001',
    [oscs('1'), oscf(1), osci(1)],
  ],
  ['types without a value', '2F610000 2C544E46 00000000', [osci(1), osci(0)]],
  ['64-bit numbers', '2F610000 2C686400 0000000000000007 3FF8000000000000', [osci(7), oscf(1.5)]],
  ['a time tag in front', '2F610000 2C746900 0000000000000001 00000005', [osci(5)]],
  ['a text whose lines are joined by NUL', '2F610000 2C730000 41004200 43000000', [oscs('A'), oscs('B'), oscs('C')]],
  ['padding that is not clean', '2F610000 2C730000 41004200', [oscs('A')]],
  ['no list of types', '2F610000', []],
])('reads %s', (_, hex, args) => {
  expect(decodeOsc(bytes(hex))).toEqual([{ address: '/a', args }])
})

test('a bundle gives its messages in order, nested ones too', () => {
  const [a, b, c] = ['/a', '/b', '/c'].map((address) => encodeOsc({ address, args: [] })) as [Buffer, Buffer, Buffer]
  expect(decodeOsc(bundle(a, bundle(b), c)).map(({ address }) => address)).toEqual(['/a', '/b', '/c'])
})

// Read as unsigned, the blob length FFFFFFF0 is far too large; as -16 it would slip past the size
// check.
test.each([
  ['nothing', ''],
  ['text', '48656C6C6F'],
  ['an address without an end', '2F616263'],
  ['a number cut short', '2F610000 2C660000 C0C0'],
  ['a blob longer than its datagram', '2F610000 2C620000 7FFFFFFF 00'],
  ['a blob of negative length', '2F610000 2C620000 FFFFFFF0 00000000'],
  ['an unknown type', '2F610000 2C780000 00000000'],
  ['a bundle whose message is cut short', '2362756E646C6500 0000000000000000 00000020 2F610000'],
  ['a bundle that is nothing but a name', '2362756E646C6500'],
])('refuses %s', (_, hex) => {
  expect(() => decodeOsc(bytes(hex))).toThrow()
})

test('the traffic log shows a message in one line', () => {
  const blob = { type: 'b', value: new Uint8Array(3) } as const
  expect(describeOsc({ address: '/ch/1/name', args: [oscs('Kick "in"'), osci(1), blob] })).toBe(
    '/ch/1/name s:"Kick \\"in\\"" i:1 b[3]',
  )
  expect(describeOsc({ address: '/?', args: [] })).toBe('/?')
})
