/*
 * Draws twelve colour buttons as a radio group and sends the one pressed to the console. One key,
 * worked out from the strip, serves for the current colour, the right to write and the write
 * itself, so the three can't part. The swatches keep no choice of their own: the mark follows the
 * value read for that key.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { consoleService } from '../../services/consoleService'
import { useIdentityKey } from '../../state/identitySelectors'
import { useCanWrite, useNumber } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { stripColor } from '../../theme/createAppTheme'

interface ColorSwatchesProps {
  strip: StripId
  /** After each press, also on the colour that the strip has already. */
  onPicked?: (() => void) | undefined
}

/** The console's colours, by their numbers. */
const COLORS = Array.from({ length: 12 }, (_, place) => place + 1)

/** Paints a strip, or its input source where the strip shows that one's colour. */
export function ColorSwatches({ strip, onPicked }: ColorSwatchesProps) {
  const key = useIdentityKey(strip, 'color')
  const current = useNumber(key, 1)
  const canWrite = useCanWrite(key)
  const theme = useSessionStore((session) => session.theme)
  return (
    <Grid role="radiogroup" aria-label={`${stripDefaultLabel(strip)} colour`}>
      {COLORS.map((color) => (
        <Swatch
          key={color}
          role="radio"
          aria-checked={color === current}
          aria-label={`Colour ${color}`}
          disabled={!canWrite}
          style={{ background: stripColor(theme, color) }}
          onClick={() => {
            // The colour it has already isn't sent again. The write isn't waited for, so onPicked
            // comes before its outcome is known.
            if (color !== current) void consoleService.set(key, color)
            onPicked?.()
          }}
        />
      ))}
    </Grid>
  )
}

/**
 * Twelve colours fill two rows of six, or three rows of four in a small window.
 */
const Grid = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(6, 44px)',
  gap: 8,
  [theme.breakpoints.down('sm')]: { gridTemplateColumns: 'repeat(4, 44px)' },
}))

/**
 * The mark hangs on aria-checked, so what is seen and what is spoken can't differ. The focus
 * outline has the same specificity and must stay after it to win on a swatch that has both.
 */
const Swatch = styled(ButtonBase)(({ theme }) => ({
  width: 44,
  height: 44,
  borderRadius: theme.shape.borderRadius,
  '&[aria-checked=true]': { outline: `2px solid ${theme.palette.text.primary}`, outlineOffset: 2 },
  '&.Mui-focusVisible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 2 },
  '&:disabled': { opacity: 0.4 },
}))
