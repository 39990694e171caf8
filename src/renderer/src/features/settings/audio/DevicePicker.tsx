/*
 * Picks the device for one side of the router among those with both inputs and outputs, and names
 * a saved one that isn't connected.
 */
import type { AudioDevice } from '../../../../../shared/domain/audioRouter'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import type { ShownSide } from './routerSides'

interface DevicePickerProps {
  label: string
  devices: readonly AudioDevice[]
  side: ShownSide
  onPick: (device: AudioDevice) => void
  disabled: boolean
}

export function DevicePicker({ label, devices, side: { device, savedName }, onPick, disabled }: DevicePickerProps) {
  // A saved name without its device is an error. With neither, nothing was chosen yet, and the
  // helper text is a single space.
  const isMissing = !device && Boolean(savedName)
  return (
    <ChoiceField
      label={label}
      value={device?.uid ?? ''}
      choices={devices
        .filter(({ inputs, outputs }) => inputs > 0 && outputs > 0)
        .map(({ uid, name }) => ({ value: uid, label: name }))}
      onChange={(uid) => {
        // The field gives back a uid, but `onPick` takes the device; a uid that `devices` lacks
        // picks nothing.
        const picked = devices.find((each) => each.uid === uid)
        if (picked) onPick(picked)
      }}
      helperText={
        device
          ? `${device.inputs} in · ${device.outputs} out · ${device.rate / 1000} kHz`
          : isMissing
            ? `${savedName} isn’t connected`
            : ' '
      }
      error={isMissing}
      disabled={disabled}
    />
  )
}
