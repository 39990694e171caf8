import { lookup } from 'node:dns/promises'

/** Consoles and the emulator speak IPv4 only, and a typed address may carry blanks. */
export function ipv4Host(host: string): string {
  const typed = host.trim()
  return typed === '::1' ? '127.0.0.1' : typed
}

/** The numeric address of a host that may be given by its name. */
export async function resolveIPv4(host: string): Promise<string> {
  return (await lookup(ipv4Host(host), { family: 4 })).address
}
