/*
 * Shows a strip's colour as a square button and opens a popover with the swatches from it. The
 * clicked element is the one piece of state: it places the popover and, by being set, tells that
 * it is open. Picking a colour, closing the popover and the useDeskLeft callback all clear it.
 */
import ButtonBase from '@mui/material/ButtonBase'
import Popover from '@mui/material/Popover'
import Tooltip from '@mui/material/Tooltip'
import { useState } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { ColorSwatches } from '../../components/strip/ColorSwatches'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { useIdentityKey } from '../../state/identitySelectors'
import { useCanWrite } from '../../state/selectors'
import { useDeskLeft } from '../../state/useDeskLeft'

interface ColorPickerButtonProps {
  strip: StripId
  /** The side of the square, in pixels. */
  size?: number | undefined
}

/** Shows a strip's colour and offers the others. */
export function ColorPickerButton({ strip, size = 44 }: ColorPickerButtonProps) {
  const accent = useStripAccent(strip)
  // Without the right to write the colour, the square still shows it, but dimmed and not
  // clickable.
  const canWrite = useCanWrite(useIdentityKey(strip, 'color'))
  const [anchor, setAnchor] = useState<Element>()
  useDeskLeft(() => setAnchor(undefined))
  // The tooltip hangs on the span because a disabled button fires no pointer events. The patch
  // inside is 16 px smaller than the button, so 28 px at the default size of 44.
  return (
    <>
      <Tooltip title="Strip colour" describeChild>
        <span style={{ display: 'inline-flex', flexShrink: 0 }}>
          <ButtonBase
            aria-label={`${stripDefaultLabel(strip)} colour`}
            aria-haspopup="dialog"
            disabled={!canWrite}
            onClick={({ currentTarget }) => setAnchor(currentTarget)}
            sx={{ width: size, height: size, borderRadius: 1, '&:disabled': { opacity: 0.4 } }}
          >
            <span style={{ width: size - 16, height: size - 16, borderRadius: 4, background: accent }} />
          </ButtonBase>
        </span>
      </Tooltip>
      {anchor && (
        <Popover
          open
          anchorEl={anchor}
          anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
          onClose={() => setAnchor(undefined)}
          slotProps={{ paper: { variant: 'outlined', sx: { p: 1.5 } } }}
        >
          <ColorSwatches strip={strip} onPicked={() => setAnchor(undefined)} />
        </Popover>
      )}
    </>
  )
}
