/** One IPv4 address of this computer and its subnet mask, both dotted. */
export interface LocalNetwork {
  address: string
  netmask: string
}

/** The network as the console's own network page writes it: "192.168.1.x", or "10.0.0.0/16". */
export function describeNetwork({ address, netmask }: LocalNetwork): string {
  const bits = prefixLength(netmask)
  const host = parseIpv4(address) ?? 0
  return bits === 24
    ? `${formatIpv4(host).split('.').slice(0, 3).join('.')}.x`
    : `${formatIpv4(networkAddress(host, bits))}/${bits}`
}

/** What to tell the engineer when the console's address is on none of this computer's networks. */
export function networkHint(host: string, networks: readonly LocalNetwork[]): string | undefined {
  if (isNameOrThisComputer(host)) return undefined
  const usable = networks.filter(isUsable)
  const own = usable[0]
  if (!own || usable.some((network) => holds(network, host))) return undefined
  const net = describeNetwork(own)
  return (
    `${host} is on a different network from this computer (${own.address}, network ${net}), so it cannot answer. ` +
    `On the console, turn on DHCP or set its IP address to a free one on ${net}.`
  )
}

/**
 * Whether this computer can reach the host directly. False without any network (just woken, cable out):
 * an attempt that fails then says nothing about the console.
 */
export const onLocalNetwork = (host: string, networks: readonly LocalNetwork[]): boolean =>
  isNameOrThisComputer(host) || networks.some((network) => isUsable(network) && holds(network, host))

function isNameOrThisComputer(host: string): boolean {
  return parseIpv4(host) === undefined || host.trim().startsWith('127.')
}

/** Not loopback, and not an address that the computer gave itself for want of a DHCP server. */
const isUsable = ({ address, netmask }: LocalNetwork): boolean =>
  parseIpv4(address) !== undefined &&
  parseIpv4(netmask) !== undefined &&
  !address.startsWith('127.') &&
  !address.startsWith('169.254.')

function holds({ address, netmask }: LocalNetwork, host: string): boolean {
  const bits = prefixLength(netmask)
  return networkAddress(parseIpv4(address) ?? 0, bits) === networkAddress(parseIpv4(host) ?? 0, bits)
}

function parseIpv4(text: string): number | undefined {
  const parts = text.trim().split('.')
  if (parts.length !== 4 || !parts.every((part) => /^[0-9]{1,3}$/.test(part) && Number(part) <= 255)) {
    return undefined
  }
  return parts.reduce((value, part) => value * 256 + Number(part), 0)
}

const formatIpv4 = (value: number): string => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255).join('.')

const prefixLength = (netmask: string): number => (parseIpv4(netmask) ?? 0).toString(2).replaceAll('0', '').length

/** Plain arithmetic: the bit operators would give negative addresses from 128.0.0.0 on. */
function networkAddress(address: number, bits: number): number {
  const size = 2 ** (32 - bits)
  return Math.floor(address / size) * size
}
