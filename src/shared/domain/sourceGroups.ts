import type { ConsoleTopology } from './console'

/** In mono legs: an odd number is the left and the next one the right of a stereo signal. */
const INTERNAL_SIZES: ReadonlyMap<string, number> = new Map([
  ['BUS', 32],
  ['MAIN', 8],
  ['MTX', 16],
  ['SEND', 32],
  ['MON', 4],
])

export const isInternalGroup = (group: string): boolean => INTERNAL_SIZES.has(group)

export function sourceGroupSize(group: string, topology: ConsoleTopology | undefined): number {
  if (group === 'OFF') return 0
  const sizes = topology?.sourceGroups
  const told = sizes && Object.hasOwn(sizes, group) ? sizes[group] : undefined
  return told ?? INTERNAL_SIZES.get(group) ?? 0
}

const SOCKETS: ReadonlySet<string> = new Set(['LCL', 'AUX', 'A', 'B', 'C', 'SC'])

/**
 * The console knows which sockets have a gain and 48 V. No recording, mix or user signal has any: what a strip's parameters
 * still hold then belongs to its last input.
 */
export const mayHavePreamp = (group: string): boolean => SOCKETS.has(group)
