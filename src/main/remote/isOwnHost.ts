const IPV6 = /^\[[0-9a-f:.]+(%[\w.-]+)?\](:\d+)?$/i
const IPV4 = /^\d{1,3}(\.\d{1,3}){3}$/

/**
 * Whether a Host header really names this computer. A page elsewhere can point a domain of its own at our address,
 * and would then be served as one of ours; its browser still sends the foreign name.
 */
export function isOwnHost(host: string | undefined, names: readonly string[]): boolean {
  if (host?.startsWith('[')) return IPV6.test(host)
  const name = host?.replace(/:\d+$/, '').toLowerCase()
  if (!name) return false
  return IPV4.test(name) || name === 'localhost' || names.includes(name)
}
