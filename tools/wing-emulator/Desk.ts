import { WING_STRIP_ROOT } from '../../src/main/protocol/wing/topology'
import type { ConsoleTopology } from '../../src/shared/domain/console'
import type { StripKind } from '../../src/shared/domain/entities'
import type { Leaf, LeafValue, ParameterTree } from './ParameterTree'
import { buildStartState } from './startState'

/** Some changes are told only when they were made at the desk itself. */
export type ChangedBy = 'remote' | 'surface'

type Tell = (address: string, leaf: Leaf) => void
type Consequence = (address: string, value: LeafValue, by: ChangedBy) => void

/** The console without its network: its parameters, and what it does by itself when one changes. */
export class Desk {
  readonly tree: ParameterTree
  /** Hears every change that a subscriber is told, in order. */
  readonly tell: Tell
  /** What is written here from afar is heard, and not kept: it is out of range. */
  readonly fixed = new Set<string>()
  readonly #consequences: Consequence[] = []

  constructor(topology: ConsoleTopology, tell: Tell) {
    this.tree = buildStartState(topology)
    this.tell = tell
  }

  /** Runs after each change, behind those that were there before it. */
  follow(consequence: Consequence): void {
    this.#consequences.push(consequence)
  }

  /** Where the strips of these kinds live: "/ch/1", "/ch/2" … */
  *roots(...kinds: readonly StripKind[]): Generator<string> {
    for (const kind of kinds) {
      const node = `/${WING_STRIP_ROOT[kind]}`
      for (const index of this.tree.nodes.get(node) ?? []) yield `${node}/${index}`
    }
  }

  /** Stores and tells a value, then does what follows from it. Does nothing where the console has no such address. */
  change(address: string, value: LeafValue, by: ChangedBy): void {
    const leaf = this.tree.leaves.get(address)
    if (!leaf || (by === 'remote' && this.fixed.has(address))) return
    leaf.value = value
    this.tell(address, leaf)
    for (const run of this.#consequences) run(address, value, by)
  }

  /** Sets a value that follows from others. */
  derive(address: string, value: LeafValue, { silent = false } = {}): void {
    const leaf = this.tree.leaves.get(address)
    if (!leaf || leaf.value === value) return
    leaf.value = value
    if (!silent) this.tell(address, leaf)
  }
}
