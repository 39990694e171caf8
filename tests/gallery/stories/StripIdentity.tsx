import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useState } from 'react'
import { StripIdentityDialog } from '../../../src/renderer/src/components/strip/StripIdentityDialog'
import { StripNameField } from '../../../src/renderer/src/components/strip/StripNameField'
import { ColorPickerButton } from '../../../src/renderer/src/features/channel/ColorPickerButton'
import type { StripId } from '../../../src/shared/domain/entities'
import { onDesk } from '../inside'

// Channel 1 shows its own name, channel 2 that of its input.
onDesk(
  {
    'ch.1/name': 'Snare',
    'ch.1/color': 7,
    'ch.2/name': 'Own name',
    'ch.2/link': true,
    'ch.2/input.source.group': 'LCL',
    'ch.2/input.source.index': 4,
    'ch.2/shown.name': 'Lead Vox',
    'ch.2/shown.color': 3,
    'in.LCL.4/name': 'Lead Vox',
    'in.LCL.4/color': 3,
  },
  { 'in.LCL.4/name': undefined, 'in.LCL.4/color': undefined },
)

const Heading = ({ strip }: { strip: StripId }) => (
  <Box sx={{ display: 'flex', gap: 1, alignItems: 'center' }}>
    <ColorPickerButton strip={strip} />
    <StripNameField strip={strip} size="heading" />
  </Box>
)

function Dialog() {
  const [open, setOpen] = useState(false)
  return (
    <>
      <Button onClick={() => setOpen(true)}>Edit</Button>
      <StripIdentityDialog strip="ch.1" open={open} onClose={() => setOpen(false)} />
    </>
  )
}

export const stories = {
  Headings: () => (
    <>
      <Heading strip="ch.1" />
      <Heading strip="ch.2" />
      <Heading strip="ch.3" />
    </>
  ),
  Fields: () => <StripNameField strip="ch.1" />,
  Dialog,
}
