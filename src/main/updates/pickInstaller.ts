import type { Installer, LatestRelease } from './latestRelease'

/** The installers that run on each computer, the best one first. */
const SUITABLE: Record<string, { arm64: string[]; other: string[] }> = {
  win32: { arm64: ['windows-arm', 'windows'], other: ['windows'] },
  darwin: { arm64: ['macos-arm', 'macos-intel', 'macos'], other: ['macos-intel', 'macos'] },
}

/** The installer for this computer, if the release has one. */
export function pickInstaller(release: LatestRelease, platform: string, arch: string): Installer | undefined {
  const { platforms, download } = release
  const isArm = arch === 'arm64'
  for (const key of SUITABLE[platform]?.[isArm ? 'arm64' : 'other'] ?? []) {
    if (platforms[key]?.url) return platforms[key]
  }
  // Nobody knows what it was built for: an Apple Silicon Mac runs either kind, an Intel Mac doesn't.
  const runsEither = platform === 'darwin' && isArm
  return runsEither && download && Object.keys(platforms).length === 0 ? { url: download } : undefined
}

/** The processor of the machine, also for an application that runs translated. */
export const machineArch = (isTranslated: boolean, ownArch: string = process.arch): string =>
  isTranslated ? 'arm64' : ownArch
