import { WING_STRIP_ROOT } from '../../src/main/protocol/wing/topology'
import { WING_LIB } from '../../src/main/protocol/wing/WingLibrary'
import type { ConsoleTopology } from '../../src/shared/domain/console'
import type { StripKind } from '../../src/shared/domain/entities'
import { followUp, refreshShownIdentity } from './followUps'
import type { Leaf, LeafValue, ParameterTree } from './ParameterTree'
import { type Show, ShowLibrary } from './ShowLibrary'
import { buildStartState } from './startState'

/** Some changes are told only when they were made at the desk itself. */
export type ChangedBy = 'remote' | 'surface'

type Tell = (address: string, leaf: Leaf) => void

/** The console without its network: its parameters, and what it does by itself when one changes. */
export class Desk {
  readonly tree: ParameterTree
  readonly library: ShowLibrary
  /** Hears every change that a subscriber is told, in order. */
  readonly tell: Tell

  constructor(topology: ConsoleTopology, show: Show | null, tell: Tell) {
    this.tree = buildStartState(topology)
    this.tell = tell
    refreshShownIdentity(this, 'remote')
    this.library = new ShowLibrary(this)
    this.library.open(show)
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
    if (!leaf) return
    leaf.value = value
    this.tell(address, leaf)
    if (address === WING_LIB.action) this.library.act(String(value))
    followUp(this, address, String(value), by)
  }

  /** Sets a value that follows from others. */
  derive(address: string, value: LeafValue, { silent = false } = {}): void {
    const leaf = this.tree.leaves.get(address)
    if (!leaf || leaf.value === value) return
    leaf.value = value
    if (!silent) this.tell(address, leaf)
  }
}
