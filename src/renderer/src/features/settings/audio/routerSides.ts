import {
  type AudioDevice,
  type AudioRouterState,
  findDevice,
  type RouterSide,
} from '../../../../../shared/domain/audioRouter'

/** One end of the router as the page shows it. */
export interface ShownSide {
  device: AudioDevice | undefined
  /** Of the interface that was chosen, whether it is there or not. */
  savedName: string | undefined
  name: string
}

/** Channels offered while nobody can tell how many there are. */
const UNKNOWN_CHANNELS = 64

export function routerSides({ settings, devices }: AudioRouterState): Record<RouterSide, ShownSide> {
  const { interfaceUid, interfaceName, madiUid, madiName } = settings
  return {
    interface: shownSide(findDevice(devices, interfaceUid, interfaceName), interfaceName, 'Interface'),
    madi: shownSide(findDevice(devices, madiUid, madiName), madiName, 'MADI'),
  }
}

const shownSide = (device: AudioDevice | undefined, savedName: string | undefined, fallback: string): ShownSide => ({
  device,
  savedName,
  name: device?.name || savedName || fallback,
})

/** Counted from 1. A stored channel that the interface doesn't have stays in the list. */
export const channelsOf = ({ device }: ShownSide, direction: 'inputs' | 'outputs', current: number): number[] =>
  Array.from({ length: Math.max(device?.[direction] ?? UNKNOWN_CHANNELS, current) }, (_, at) => at + 1)
