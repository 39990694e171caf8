import { execFile } from 'node:child_process'
import { hostname } from 'node:os'

/** What this computer is called. */
interface MacNames {
  /** The name that people know it by. */
  display: string
  /** In lower case: the names under which tablets may reach it. */
  hosts: string[]
}

export function hostOnlyNames(host = hostname()): MacNames {
  const short = host.split('.')[0] || host
  return { display: short, hosts: hostNames(host, short, `${short}.local`) }
}

export type SystemName = 'ComputerName' | 'LocalHostName'

/** A Mac also has a name that people gave it and one of its own on the local network. Elsewhere the host name has to do. */
export async function readMacNames(host = hostname(), readName = readSystemName): Promise<MacNames> {
  const [computer, local] = await Promise.all([readName('ComputerName'), readName('LocalHostName')])
  const { display, hosts } = hostOnlyNames(host)
  return { display: computer || display, hosts: local ? hostNames(...hosts, local, `${local}.local`) : hosts }
}

const hostNames = (...names: string[]) => [...new Set(names.map((name) => name.toLowerCase()))]

/** Empty when the system has no such name. */
const readSystemName = (name: SystemName): Promise<string> =>
  new Promise((resolve) => {
    if (process.platform !== 'darwin') return resolve('')
    execFile('/usr/sbin/scutil', ['--get', name], { timeout: 2000 }, (error, output) =>
      resolve(error ? '' : output.trim()),
    )
  })
