import type { SavedConnection } from '../schemas/profile'
import { createId } from '../utils/createId'
import { uniqueName } from '../utils/uniqueName'
import { type ConnectionTarget, type ConsoleIdentity, isSameDesk } from './console'

interface Answering {
  target: ConnectionTarget
  /** As whoever connects calls it. */
  name?: string | undefined
  identity?: Pick<ConsoleIdentity, 'name' | 'serial'> | undefined
  at: number
}

/** The saved consoles once one has answered: it is the one that was used last. */
export function withAnswering(
  connections: readonly SavedConnection[],
  { target, name, identity, at }: Answering,
): SavedConnection[] {
  const told = name || identity?.name
  const saved = connections.find((each) => isSameDesk(each, target))
  const known = { lastConnectedAt: at, ...(identity?.serial && { lastKnownSerial: identity.serial }) }
  if (!saved) return [...connections, { ...newConnection(target, connections, told), ...known }]
  const others = connections.filter((each) => each !== saved)
  // Under the name of the console that had this address before, somebody would mix the wrong one.
  const isOther = saved.lastKnownSerial && identity?.serial && identity.serial !== saved.lastKnownSerial
  const newName = isOther && identity.name ? nameAmong(others, identity.name) : nameToKeep(saved, told)
  return connections.map((each) => (each === saved ? { ...saved, name: newName, ...known } : each))
}

export const newConnection = (
  { host, port }: ConnectionTarget,
  connections: readonly SavedConnection[],
  name?: string,
): SavedConnection => ({ id: createId(), name: nameAmong(connections, name || host), host, port, autoConnect: false })

/** Two consoles as they came from the factory have one name, and so have two emulators. */
const nameAmong = (connections: readonly SavedConnection[], name: string) => uniqueName(fitted(name), connections)

/** An engineer may have renamed it. An address is only a name until the console tells its own. */
const nameToKeep = (saved: SavedConnection, name?: string) =>
  saved.name === saved.host && name ? fitted(name) : saved.name

/** Hosts and consoles may have longer names than a profile takes, and one too long would stop the whole save. */
const fitted = (name: string) => name.slice(0, 64)
