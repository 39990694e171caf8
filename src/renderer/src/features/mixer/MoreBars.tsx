import MoreHorizIcon from '@mui/icons-material/MoreHoriz'
import IconButton from '@mui/material/IconButton'
import Popover from '@mui/material/Popover'
import { styled } from '@mui/material/styles'
import { type ReactNode, useState } from 'react'
import { HintTooltip } from '../../components/controls/HintTooltip'

/** In a small window: what else stands above the faders, behind one button. It lies over them and moves none. */
export function MoreBars({ children }: { children: (close: () => void) => ReactNode }) {
  const [anchor, setAnchor] = useState<Element>()
  const close = () => setAnchor(undefined)
  return (
    <>
      <HintTooltip title="Strips, scenes, mute groups">
        <IconButton
          aria-label="More mixer controls"
          aria-haspopup="dialog"
          onClick={({ currentTarget }) => setAnchor(currentTarget)}
          sx={{ flexShrink: 0, width: 44, height: 44 }}
        >
          <MoreHorizIcon />
        </IconButton>
      </HintTooltip>
      <Popover
        open={anchor !== undefined}
        anchorEl={anchor ?? null}
        onClose={close}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
        slotProps={{ paper: { role: 'dialog', 'aria-label': 'More mixer controls' } }}
      >
        <Controls>{children(close)}</Controls>
      </Popover>
    </>
  )
}

const Controls = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 10,
  maxWidth: 480,
  padding: 10,
})
