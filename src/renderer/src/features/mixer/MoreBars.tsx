/*
 * Puts controls into a popover behind one button. The children are a function that receives close,
 * so a control inside can shut the popover once it has done its work, while others leave it open
 * for the next tap.
 */
import MoreHorizIcon from '@mui/icons-material/MoreHoriz'
import Popover from '@mui/material/Popover'
import { styled } from '@mui/material/styles'
import { type ReactNode, useState } from 'react'
import { IconAction } from '../../components/controls/IconAction'

/** In a small window: what else stands above the faders, behind one button. It lies over them and moves none. */
export function MoreBars({ children }: { children: (close: () => void) => ReactNode }) {
  // Element and open state in one: undefined means closed.
  const [anchor, setAnchor] = useState<Element>()
  const close = () => setAnchor(undefined)
  // The popover mounts its content while it is open, so state that must survive closing belongs
  // outside.
  return (
    <>
      <IconAction
        label="More mixer controls"
        hint="Strips, scenes, mute groups"
        icon={<MoreHorizIcon />}
        aria-haspopup="dialog"
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      />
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

/**
 * The controls wrap within 480 px.
 */
const Controls = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 10,
  maxWidth: 480,
  padding: 10,
})
