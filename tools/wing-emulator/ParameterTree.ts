import type { WingWireType } from '../../src/main/protocol/wing/WingBinding'

export type LeafValue = number | string

/** One parameter of the console; switches are 0 and 1. */
export interface Leaf {
  readonly wire: WingWireType
  value: LeafValue
}

/** Everything that the console knows, by OSC address. */
export class ParameterTree {
  readonly leaves = new Map<string, Leaf>()
  /** What a node lists, in the console's order. */
  readonly nodes = new Map<string, readonly string[]>()

  put(address: string, wire: WingWireType, value: LeafValue): Leaf {
    const leaf = { wire, value }
    this.leaves.set(address, leaf)
    return leaf
  }

  text(address: string, ifMissing = ''): string {
    return String(this.leaves.get(address)?.value ?? ifMissing)
  }

  number(address: string, ifMissing = 0): number {
    return Number(this.leaves.get(address)?.value ?? ifMissing)
  }
}
