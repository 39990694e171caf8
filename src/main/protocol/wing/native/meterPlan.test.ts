/*
 * Checks a meter plan in both directions: the bytes that ask the console for a layout, and the
 * decibels that come out of the words it reports. Requests are compared as hex text. The reports
 * are written by hand, in blocks of eight words for each strip with the analyser bands behind
 * them.
 */
import { expect, test } from 'vitest'
import type { MeterLayout, MeterSlot } from '../../../../shared/domain/meters'
import { WING_DEFAULT_TOPOLOGY } from '../topology'
import { buildMeterPlan, buildWingMeterLayout, parseMeterPacket } from './meterPlan'

const level = (strip: MeterSlot['strip'], channel: 0 | 1 = 0): MeterSlot => ({ strip, signal: 'level', channel })
const layoutOf = (...slots: MeterSlot[]): MeterLayout => ({ version: 1, slots })
const requestOf = (layout: MeterLayout, udpPort = 0x3737, reportId = 2) =>
  Buffer.from(buildMeterPlan(layout).requestPayload(udpPort, reportId)).toString('hex')

// Read in pieces: d3 3737 is the port, d4 00000002 the report id, and dc to de the collection. In
// it, a0 00 01 08 stands for channels 1, 2 and 9, and a2 0f for bus 16, as indices count from
// zero.
test('asks for each strip once, under one type byte for strips of a kind', () => {
  expect(requestOf(layoutOf(level('ch.1'), level('ch.1', 1), level('ch.2'), level('ch.9'), level('bus.16')))).toBe(
    'd33737d400000002dca0000108a20fde',
  )
})

test('the whole console has a slot for every meter, in the order in which it reports them', () => {
  const layout = buildWingMeterLayout(WING_DEFAULT_TOPOLOGY)
  // 76 strips give 152 level slots; the other 108 are gain reductions.
  expect(layout.slots).toHaveLength(260)
  const slotsOf = (strip: string) =>
    layout.slots.filter((slot) => slot.strip === strip).map(({ signal, channel }) => `${signal} ${channel}`)
  expect(slotsOf('ch.1')).toEqual(['level 0', 'level 1', 'gateGr 0', 'dynGr 0'])
  expect(slotsOf('aux.8')).toEqual(['level 0', 'level 1'])
  expect(slotsOf('mtx.8')).toEqual(['level 0', 'level 1', 'dynGr 0'])
  expect(slotsOf('dca.1')).toEqual([])
  // Each strip takes its eight words even where the layout uses fewer.
  expect(buildMeterPlan(layout).wordCount).toBe(76 * 8 + 120)
  expect(requestOf(layout)).toMatch(/a40001020304050607aade$/)
})

test('a report becomes levels and gain reductions in dB', () => {
  const one = { ch: 1, aux: 0, bus: 1, main: 0, mtx: 0, dca: 4 }
  const plan = buildMeterPlan(buildWingMeterLayout({ ...WING_DEFAULT_TOPOLOGY, strips: one }))
  // Outputs are words 2 and 3 of a block: -1536 / 256 = -6 dB. Gate gain is word 5, 128 / 256 * 60
  // = 30, and dynamics gain word 7, 256 / 256 * 20 = 20. The bus block starts at word 8 and has no
  // gate slot.
  const words = [-2560, -2560, -1536, -3072, 0, 128, 0, -256, 0, 0, -20000, 256, 0, 0, 0, 64]
  const report = Buffer.alloc(4 + 2 * words.length + 1) // an odd last byte means nothing
  // The top bit is set, so a signed read would give a negative id.
  report.writeUInt32BE(0x80000007)
  for (const [i, word] of words.entries()) report.writeInt16BE(word, 4 + 2 * i)

  const packet = parseMeterPacket(report)
  expect(packet?.reportId).toBe(0x80000007)
  expect([...plan.decode(packet?.words ?? [])]).toEqual([-6, -12, 30, 20, -78.125, 1, 5, ...Array(120).fill(-90)])
  expect(parseMeterPacket(report.subarray(0, 3))).toBeUndefined()
})

test('analyser bands follow the strips, and what is missing reads as silence', () => {
  const plan = buildMeterPlan({ ...layoutOf(level('ch.1')), rtaBands: 3 })
  // The bands start at word 8, behind the only strip. The last one, -32768 / 256 = -128, is raised
  // to the floor of -90.
  expect([...plan.decode([0, 0, -2560, 0, 0, 0, 0, 0, -5120, -7680, -32768])]).toEqual([-10, -20, -30, -90])
  expect([...plan.decode([])]).toEqual([-90, -90, -90, -90])
})
