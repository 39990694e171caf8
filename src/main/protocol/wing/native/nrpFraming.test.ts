/*
 * Checks the framing that lets several channels share one byte stream: first the exact bytes that
 * the encoder writes, then that a decoder gives each channel its data back however the stream is
 * cut. The encoder remembers its channel between calls, so the order of the expectations matters.
 */
import { expect, test } from 'vitest'
import { NrpDecoder, NrpEncoder } from './nrpFraming'

/**
 * The spaces have to go, as Buffer stops reading hex at the first character that is no digit.
 */
const bytes = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex')
const hexOf = (data: Uint8Array) =>
  Buffer.from(data)
    .toString('hex')
    .toUpperCase()
    .replace(/..(?!$)/g, '$& ')

function decodeInChunks(stream: Uint8Array, size: number) {
  const channels: Record<number, string> = {}
  const decoder = new NrpDecoder((channel, data) => {
    // Pieces are joined, so it does not matter in how many calls a channel's data arrives.
    channels[channel] = [channels[channel], hexOf(data)].filter(Boolean).join(' ')
  })
  for (let at = 0; at < stream.length; at += size) decoder.push(stream.subarray(at, at + size))
  return channels
}

test('data that looks like a channel switch is protected', () => {
  const encoder = new NrpEncoder()
  const encoded = (channel: number, data: string) => hexOf(encoder.encode(channel, bytes(data)))
  expect(encoded(0, 'D7 02 DF AF 0E 02')).toBe('DF D0 D7 02 DF AF 0E 02')
  expect(encoded(1, 'D7 02 DF DF 0E 02')).toBe('DF D1 D7 02 DF DF 0E 02')
  // DF D1 within the data would read as a switch to channel 1, so DE is put between.
  expect(encoded(0, 'D7 02 DF D1 0E 02')).toBe('DF D0 D7 02 DF DE D1 0E 02')
  // The channel is unchanged, so no switch is written. A closing DF gets its DE at once, as the
  // byte after it is not known yet.
  expect(encoded(0, 'D3 DF DF')).toBe('D3 DF DF DE')
  expect(encoded(1, '')).toBe('DF D1')
  // After a reset even the channel used last is announced again.
  encoder.reset()
  expect(encoded(1, '')).toBe('DF D1')
  expect(() => encoder.encode(14, [])).toThrow(new RangeError('Invalid NRP channel 14'))
})

test('wherever the stream is cut, each channel gets back its own bytes', () => {
  const encoder = new NrpEncoder()
  const stream = Buffer.concat([
    bytes('01 02'), // before any channel: nobody's
    encoder.encode(3, bytes('D3 DF D1')),
    encoder.encode(1, bytes('DF DF DF D0 DE 00 DF')),
    encoder.encode(3, bytes('00 DF')),
    encoder.encode(3, bytes('DF DE')),
  ])
  // Size 1 parts every DF from the byte that gives it its meaning.
  for (const size of [1, 2, 3, stream.length]) {
    expect(decodeInChunks(stream, size)).toEqual({ 3: 'D3 DF D1 00 DF DF DE', 1: 'DF DF DF D0 DE 00 DF' })
  }
})
