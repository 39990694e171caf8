import { mkdtemp, readdir, rm, rmdir } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { selfUpdateBlocker, stagedPath } from './appBundle'
import { mountImage } from './mountImage'
import { defaultRun, type Run } from './runTool'
import { versionCompare } from './versionCompare'

/** An update that has passed every check and waits beside the application. */
export interface StagedUpdate {
  ok: true
  /** The application that it replaces. */
  appPath: string
  staged: string
  version: string
}

export type Prepared = StagedUpdate | { ok: false; reason: string }

interface RunningCopy {
  appPath: string
  currentVersion: string
}

/**
 * Checks a downloaded disk image and copies its application beside the running one. Nothing in it is run: it has to be
 * this application, newer, from the same developer and accepted by the system.
 */
export async function prepareUpdate(image: string, running: RunningCopy, run: Run = defaultRun): Promise<Prepared> {
  const { appPath } = running
  const blocker = await selfUpdateBlocker(appPath)
  if (blocker) return refuse(blocker)
  const team = await teamOf(appPath, run)
  if (!team) return refuse('This copy of Corvane is not signed, so it cannot check the update')
  const bundleId = await infoOf(appPath, 'CFBundleIdentifier', run)

  const mountPoint = await mkdtemp(join(tmpdir(), 'qova-update-'))
  const eject = await mountImage(image, mountPoint, run)
  try {
    if (!eject) return refuse('Could not open the downloaded disk image')
    return await stageFrom(mountPoint, { ...running, team, bundleId }, run)
  } finally {
    await eject?.()
    // Never with its contents. It stays when the image could not be ejected, until the system clears its own folder.
    await rmdir(mountPoint).catch(() => {})
  }
}

const refuse = (reason: string) => ({ ok: false, reason }) as const

type Known = RunningCopy & { team: string; bundleId: string }

async function stageFrom(folder: string, { appPath, currentVersion, team, bundleId }: Known, run: Run) {
  const [name, ...others] = (await readdir(folder)).filter((entry) => entry.endsWith('.app'))
  if (!name || others.length > 0) return refuse('The disk image does not contain exactly one app')
  const update = join(folder, name)
  const succeeds = async (program: string, ...args: string[]) => (await run(program, args)).code === 0

  if (!(await succeeds(CODESIGN, '--verify', '--deep', '--strict', update))) {
    return refuse('The update failed its code-signature check')
  }
  if ((await teamOf(update, run)) !== team) {
    return refuse('The update is not signed by the same developer as this copy of Corvane')
  }
  if (!(await succeeds('/usr/sbin/spctl', '--assess', '--type', 'execute', update))) {
    return refuse('macOS Gatekeeper did not accept the update (not notarised?)')
  }
  const updateId = await infoOf(update, 'CFBundleIdentifier', run)
  if (!updateId || updateId !== bundleId) return refuse('The download is a different app')
  const version = await infoOf(update, 'CFBundleShortVersionString', run)
  if (!version || versionCompare(version, currentVersion) <= 0) {
    return refuse(`The download is version ${version || 'unknown'}, not newer than ${currentVersion}`)
  }

  const staged = stagedPath(appPath)
  const clear = () => rm(staged, { recursive: true, force: true })
  await clear()
  if (!(await succeeds('/usr/bin/ditto', update, staged))) {
    await clear()
    return refuse('Could not copy the update next to Corvane')
  }
  return { ok: true, appPath, staged, version } as const
}

const CODESIGN = '/usr/bin/codesign'

/** Who signed an application; empty when nobody did. */
async function teamOf(app: string, run: Run): Promise<string> {
  const { stdout, stderr } = await run(CODESIGN, ['-dv', '--verbose=2', app])
  // The last such line is codesign's own: a path with line breaks in it could bring an earlier one.
  const line = `${stdout}\n${stderr}`.match(/^TeamIdentifier=.*$/gm)?.at(-1) ?? ''
  return /=([A-Z0-9]{6,})$/.exec(line)?.[1] ?? ''
}

async function infoOf(app: string, key: string, run: Run): Promise<string> {
  const plist = join(app, 'Contents/Info.plist')
  const { code, stdout } = await run('/usr/bin/plutil', ['-extract', key, 'raw', '-o', '-', plist])
  return code === 0 ? stdout.trim() : ''
}
