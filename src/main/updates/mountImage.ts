import type { Run } from './runTool'

const DISKUTIL = '/usr/sbin/diskutil'
const HDIUTIL = '/usr/bin/hdiutil'

/** Opens a disk image in that folder. Answers how to eject it: only the tool that mounted it surely can. */
export async function mountImage(
  image: string,
  mountPoint: string,
  run: Run,
): Promise<(() => Promise<unknown>) | undefined> {
  const attached = await run(DISKUTIL, [
    ...['image', 'attach', '--readOnly', '--nobrowse'],
    ...['--mountPoint', mountPoint, image],
  ])
  if (attached.code === 0) return () => run(DISKUTIL, ['eject', 'force', mountPoint])

  // It may have attached the image and then failed to mount it, which would keep the other tool from it.
  const device = /^\/dev\/disk\d+/m.exec(`${attached.stdout}\n${attached.stderr}`)?.[0]
  if (device) await run(DISKUTIL, ['eject', 'force', device])

  // Older systems don't know "diskutil image".
  const mounted = await run(HDIUTIL, [
    ...['attach', '-nobrowse', '-readonly', '-noautoopen'],
    ...['-mountpoint', mountPoint, image],
  ])
  return mounted.code === 0 ? () => run(HDIUTIL, ['detach', mountPoint, '-force']) : undefined
}
