/*
 * Each row hands a one-step function to a loop that calls it a million times, repeats that loop
 * seven times and holds the fastest run against a lower limit. Addresses and the messages to
 * decode are built once beforehand, so their cost stays out of the timing.
 */
import { decodeOsc, encodeOsc, oscf, oscs } from '../../src/main/transport/oscCodec'
import { atLeast, type BenchRow } from './figures'

const MESSAGES = 1_000_000
const RUNS = 7
const LEAST_PER_SECOND = 3_000_000

/** What a fader message costs on its way to the console and back. */
export async function bench(): Promise<BenchRow[]> {
  const addresses = Array.from({ length: 40 }, (_, i) => `/ch/${i + 1}/fdr`)
  const sent = addresses.map((address) => encodeOsc({ address, args: [oscf(-3)] }))
  // The console reports a fader as text, position and level.
  const reported = addresses.map((address) => encodeOsc({ address, args: [oscs('-3.0'), oscf(0.675), oscf(-3)] }))
  return [
    row('fader messages encoded', (i) => encodeOsc({ address: pick(addresses, i), args: [oscf(-(i % 90))] }).length),
    row('fader messages decoded', (i) => decodeOsc(pick(sent, i)).length),
    row('fader reports decoded', (i) => decodeOsc(pick(reported, i)).length),
  ]
}

function row(name: string, step: (i: number) => number): BenchRow {
  // The fastest run counts, as the others also hold warm-up and whatever else the computer did.
  const value = Math.max(...Array.from({ length: RUNS }, () => ratePerSecond(step)))
  return atLeast(name, value, 'a second', LEAST_PER_SECOND)
}

function ratePerSecond(step: (i: number) => number): number {
  const startedAt = performance.now()
  let seen = 0
  // Using the result keeps the call from being optimised away.
  for (let i = 0; i < MESSAGES; i++) seen += step(i) > 0 ? 1 : 0
  return (seen * 1000) / (performance.now() - startedAt)
}

/**
 * Wraps round: with 40 addresses, i = 40 gives the first again. The list must not be empty.
 */
const pick = <T>(list: readonly T[], i: number): T => list[i % list.length] as T
