/*
 * Shows controls that are tied to console parameters by key: faders, a knob and a toggle in one
 * strip, then the group toggles and icon pickers. The values are put on the console when the
 * module loads, before a story renders. Some keys are left without a value on purpose of the
 * display, such as 'ch.9/fader' and 'ch.3/icon', so the controls are also seen with nothing behind
 * them.
 */
import Box from '@mui/material/Box'
import { useTheme } from '@mui/material/styles'
import { useState } from 'react'
import { ParamFader } from '../../../src/renderer/src/components/bound/ParamFader'
import { ParamKnob } from '../../../src/renderer/src/components/bound/ParamKnob'
import { ParamToggle } from '../../../src/renderer/src/components/bound/ParamToggle'
import { GroupToggles } from '../../../src/renderer/src/features/channel/GroupToggles'
import { IconPicker } from '../../../src/renderer/src/features/channel/IconPicker'
import { onDesk } from '../inside'

// `Math.fround` gives the number as a 32-bit float holds it, here about -20.3700008, so a display
// has to round it. Only the two keys of the second argument get descriptors: pan with its range,
// and tags without one because its range is undefined.
onDesk(
  {
    'ch.1/fader': Math.fround(-20.37),
    'ch.2/fader': -40,
    'ch.1/pan': -30,
    'ch.1/mute': true,
    'ch.1/tags': '#D1,#M2,encore',
    'ch.1/icon': 200,
    'ch.2/icon': 177,
    'dca.1/name': 'Band',
  },
  { 'ch.1/pan': { min: -100, max: 100, step: 1, scale: 'linear' }, 'ch.1/tags': undefined },
)

/** Channel 1 as a strip shows it. The bank button puts channel 2 on the same faders, or takes them away. */
function Strip() {
  const { wing } = useTheme()
  // From 1 to 2 React keeps the same fader and only changes its `param`, so the fader has to
  // follow a new key while mounted. Undefined removes it from the page.
  const [channel, setChannel] = useState<1 | 2 | undefined>(1)
  return (
    <Box sx={{ display: 'flex', gap: 2, alignItems: 'flex-start', p: 2, background: 'var(--cv-strip-bg)' }}>
      {channel && <ParamFader param={`ch.${channel}/fader`} aria-label="Fader" height={344} width={50} />}
      <ParamFader param="ch.9/fader" aria-label="Silent" width={50} />
      <ParamKnob param="ch.1/pan" label="Pan" size={40} bipolar defaultValue={0} />
      <ParamKnob param="ch.1/unheard-of" label="Mix" />
      <ParamToggle param="ch.1/mute" activeColor={wing.colors.mute} aria-label="Vox mute">
        MUTE
      </ParamToggle>
      <button type="button" onClick={() => setChannel(2)}>
        Bank
      </button>
      <button type="button" onClick={() => setChannel(undefined)}>
        Away
      </button>
    </Box>
  )
}

export const stories = {
  Strip,
  // Channel 1 has the tags '#D1,#M2,encore', of which 'encore' has no # form; channel 2 is given
  // no tags.
  Groups: () => (
    <Box sx={{ width: 420, p: 2, background: 'var(--cv-strip-bg)' }}>
      <GroupToggles strip="ch.1" />
      <GroupToggles strip="ch.2" />
    </Box>
  ),
  // Channels 1 and 2 start from icons 200 and 177, and channel 3 from none.
  Icons: () => (
    <Box sx={{ display: 'flex', gap: 2, p: 2, background: 'var(--cv-strip-bg)' }}>
      <IconPicker param="ch.1/icon" />
      <IconPicker param="ch.2/icon" label="Source icon" width={220} />
      <IconPicker param="ch.3/icon" />
    </Box>
  ),
}
