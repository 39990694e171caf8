/** Consoles and the emulator speak IPv4 only, and a typed address may carry blanks. */
export function ipv4Host(host: string): string {
  const typed = host.trim()
  return typed === '::1' ? '127.0.0.1' : typed
}
