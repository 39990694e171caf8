/*
 * Finds consoles by sending a UDP probe to broadcast addresses and collecting the replies until
 * the time is up. The message handler fills a map keyed by console address while the main function
 * just waits, then closes the socket and returns the map's values. A failed send is only logged,
 * but a failed bind rejects the whole round.
 */
import { createSocket, type Socket } from 'node:dgram'
import { networkInterfaces } from 'node:os'
import { DEFAULT_WING_DISCOVERY_PORT, type DiscoveredConsole } from '../../../shared/domain/console'
import { type LocalNetwork, networkHint } from '../../../shared/domain/network'
import type { CategoryLogger } from '../../logging/Logger'
import { parseWingIdentity } from './identity'

/** A console answers each probe once. Somebody else on the network may answer for thousands that don't exist. */
const ANSWERS_OF_ONE = 20

/** Where a round looks for consoles. */
export interface DiscoveryScope {
  port?: number
  addresses?: readonly string[]
}

/** The consoles that answer within the time, in the order of their answers. */
export async function discoverWingConsoles(
  log: CategoryLogger,
  timeoutMs = 1500,
  { port = DEFAULT_WING_DISCOVERY_PORT, addresses = ['255.255.255.255', ...broadcastAddresses()] }: DiscoveryScope = {},
): Promise<DiscoveredConsole[]> {
  const found = new Map<string, DiscoveredConsole>()
  const answers = new Map<string, number>()
  const socket = createSocket({ type: 'udp4', reuseAddr: true })
  socket.on('message', (bytes, sender) => {
    // Counting comes before parsing, so unreadable messages use up the allowance too. From the
    // 21st message on, a sender is ignored without a log entry.
    const count = (answers.get(sender.address) ?? 0) + 1
    answers.set(sender.address, count)
    if (count > ANSWERS_OF_ONE) return
    const identity = parseWingIdentity(bytes.toString('utf8'), sender.address)
    // The key is the address stated in the reply, not the sender's, and the first reply for it
    // wins.
    if (!identity || found.has(identity.ip)) return
    const hint = networkHint(identity.ip, localNetworks())
    found.set(identity.ip, { identity, discoveredAt: Date.now(), ...(hint && { networkHint: hint }) })
    const { ip, name, firmware } = identity
    log.info('Discovered WING console', { ip, name, firmware, ...(hint && { otherNetwork: true }) })
  })

  try {
    await bind(socket)
    // The listener used during binding is gone by now, and a socket error without any listener
    // would be thrown as an uncaught exception.
    socket.on('error', ({ message }) => log.debug('Discovery socket error', { err: message }))
    // Needs a bound socket, and without it the system refuses to send to broadcast addresses.
    socket.setBroadcast(true)
    for (const target of new Set(addresses)) {
      socket.send('WING?', port, target, (error) => {
        if (error) log.debug('Discovery send failed', { target, err: error.message })
      })
    }
    await new Promise((resolve) => setTimeout(resolve, timeoutMs))
  } finally {
    // Runs after a failed bind as well, so no round leaves a socket open.
    socket.close()
  }
  return [...found.values()]
}

/** This computer's IPv4 addresses that others can reach. */
export function localNetworks(): LocalNetwork[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address, netmask }) => ({ address, netmask }))
}

/** A limited broadcast leaves through one interface only; these reach the others. */
export function broadcastAddresses(): string[] {
  // Sets all host bits of the address: octet 71 under mask 0 gives 71 | 255 = 255, while 168 under
  // mask 255 stays 168. The & 255 cuts the inverted mask back to one byte.
  return localNetworks().map(({ address, netmask }) => {
    const mask = netmask.split('.').map(Number)
    return address
      .split('.')
      .map((octet, i) => Number(octet) | (~(mask[i] ?? 255) & 255))
      .join('.')
  })
}

function bind(socket: Socket): Promise<void> {
  return new Promise((resolve, reject) => {
    // Turns a failed bind into a rejection. It is removed on success so that later errors go to
    // the caller's own listener.
    socket.once('error', reject)
    socket.bind(0, () => {
      socket.off('error', reject)
      resolve()
    })
  })
}
