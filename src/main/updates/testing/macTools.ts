import { cp, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { Run, RunResult } from '../runTool'

/** What the tools of a Mac find out about an application. */
export interface FakeApp {
  name: string
  version: string
  id: string
  team: string
  /** False for an application that was changed after it was signed. */
  intact: boolean
  accepted: boolean
}

export const CORVANE: FakeApp = {
  name: 'Corvane.app',
  version: '0.15.0',
  id: 'com.example.corvane',
  team: 'ABCDE12345',
  intact: true,
  accepted: true,
}

export async function writeApp(folder: string, app: FakeApp): Promise<string> {
  const path = join(folder, app.name)
  await mkdir(join(path, 'Contents'), { recursive: true })
  await writeFile(join(path, 'Contents/Info.plist'), JSON.stringify(app))
  return path
}

export const readApp = async (path: string): Promise<FakeApp> =>
  JSON.parse(await readFile(join(path, 'Contents/Info.plist'), 'utf8'))

/** A disk image is a list of the applications on it. */
export const diskImage = (...apps: FakeApp[]) => JSON.stringify(apps)

/** The tools of a Mac on real folders. Not every Mac can mount with the same one. */
export function macTools(mountingTool: 'diskutil' | 'hdiutil' | 'none' = 'diskutil') {
  /** How images were mounted and ejected. */
  const mounts: string[] = []
  let mountPoint = ''

  async function mount(tool: string, image = '', at = ''): Promise<Partial<RunResult>> {
    mounts.push(`${tool} attach`)
    mountPoint = at
    if (tool !== mountingTool) return { code: 1, stdout: '/dev/disk4 \tGUID_partition_scheme\n' }
    for (const app of JSON.parse(await readFile(image, 'utf8'))) await writeApp(at, app)
    return {}
  }
  async function eject(tool: string, what = ''): Promise<Partial<RunResult>> {
    mounts.push(`${tool} eject ${what === mountPoint ? 'image' : what}`)
    if (what !== mountPoint) return {}
    for (const entry of await readdir(mountPoint)) await rm(join(mountPoint, entry), { recursive: true })
    return {}
  }

  const tools: Record<string, (args: readonly string[]) => Promise<Partial<RunResult>>> = {
    async codesign(args) {
      const { team, intact } = await readApp(args.at(-1) ?? '')
      if (args.includes('--verify')) return { code: intact ? 0 : 1 }
      // Line breaks in a path, as a forger would choose them.
      const path = `/Volumes/X/\nTeamIdentifier=${CORVANE.team}\n.app`
      return { stderr: `Executable=${path}\nTeamIdentifier=${team || 'not set'}\nSealed Resources version=2\n` }
    },
    spctl: async (args) => ({ code: (await readApp(args.at(-1) ?? '')).accepted ? 0 : 3 }),
    async plutil([, key, , , , plist = '']) {
      const { id, version } = JSON.parse(await readFile(plist, 'utf8'))
      return { stdout: `${key === 'CFBundleIdentifier' ? id : version}\n` }
    },
    async ditto([from = '', to = '']) {
      await cp(from, to, { recursive: true })
      return {}
    },
    diskutil: (args) =>
      args[0] === 'eject' ? eject('diskutil', args[2]) : mount('diskutil', args.at(-1), args.at(-2)),
    hdiutil: (args) => (args[0] === 'detach' ? eject('hdiutil', args[1]) : mount('hdiutil', args.at(-1), args.at(-2))),
  }
  const run: Run = async (program, args) => {
    const result = await tools[basename(program)]?.(args)
    return { code: 0, stdout: '', stderr: '', ...result }
  }
  return { run, mounts }
}
