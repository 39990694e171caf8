import type { Socket } from 'node:net'

/** A page that loads takes half a dozen places for a moment, and after a restart all tablets of a venue load theirs. */
const PLACES = 300

/**
 * The connections of everybody who hasn't said who he is. When their places are taken, whoever takes most of them
 * loses one: a tablet that comes back finds a place among any crowd.
 */
export class UnpairedConnections {
  /** In the order in which they came. */
  readonly #connections = new Set<Socket>()

  admit(connection: Socket): void {
    this.#connections.add(connection)
    connection.once('close', () => this.#connections.delete(connection))
    if (this.#connections.size > PLACES) this.#longestOfMost()?.destroy()
  }

  /** Known from now on. */
  letIn(connection: Socket): void {
    this.#connections.delete(connection)
  }

  #longestOfMost(): Socket | undefined {
    const byAddress = new Map<string | undefined, Socket[]>()
    for (const connection of this.#connections) {
      const others = byAddress.get(connection.remoteAddress)
      if (others) others.push(connection)
      else byAddress.set(connection.remoteAddress, [connection])
    }
    const [most] = [...byAddress.values()].sort((a, b) => b.length - a.length)
    return most?.[0]
  }
}
