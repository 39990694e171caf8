/*
 * Draws an outlined border round the control that it is given, with nothing but CSS behind it. The
 * disabled and error flags become data attributes that the frame's selectors read, while hover and
 * focus come from the browser and need no render. The border is a fieldset laid over the control,
 * whose legend makes the gap for the label.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'

interface FieldFrameProps {
  /** Stands in the border. It is drawn only: give the control inside its name. */
  label: string | undefined
  width: number | string
  /**
   * It only dims the frame: the control inside has to be disabled by itself.
   */
  disabled: boolean
  error?: boolean
  children: ReactNode
}

/** Looks like the library's outlined fields, at a fifth of their cost: some pages have a hundred of them. */
export const FieldFrame = ({ label, width, disabled, error = false, children }: FieldFrameProps) => (
  <Frame style={{ width }} data-disabled={disabled} data-error={error}>
    {children}
    <fieldset aria-hidden>{label && <legend>{label}</legend>}</fieldset>
  </Frame>
)

/**
 * The border selectors weigh the same, so the later one wins: an error keeps its colour under
 * focus. Padding gives up the pixel that the focused border gains, 1 + 8 = 2 + 7, so the label
 * doesn't shift.
 */
const Frame = styled('div')(({ theme: { palette, shape } }) => ({
  position: 'relative',
  display: 'flex',
  alignItems: 'center',
  boxSizing: 'border-box',
  minHeight: 44,
  borderRadius: shape.borderRadius,
  '& > fieldset': {
    position: 'absolute',
    inset: '-5px 0 0',
    minWidth: 0,
    margin: 0,
    padding: '0 8px',
    overflow: 'hidden',
    border: `1px solid ${palette.mode === 'dark' ? 'rgb(255 255 255 / 23%)' : 'rgb(0 0 0 / 23%)'}`,
    borderRadius: shape.borderRadius,
    textAlign: 'left',
    pointerEvents: 'none',
  },
  '& > fieldset:empty': { inset: 0 },
  '& legend': {
    height: 11,
    padding: '0 4px',
    fontSize: 12,
    lineHeight: '11px',
    whiteSpace: 'nowrap',
    color: palette.text.secondary,
  },
  '&:hover > fieldset': { borderColor: palette.text.primary },
  '&:focus-within > fieldset': { borderColor: palette.primary.main, borderWidth: 2, padding: '0 7px' },
  '&:focus-within legend': { color: palette.primary.main },
  '&[data-error=true] > fieldset': { borderColor: palette.error.main },
  '&[data-error=true] legend': { color: palette.error.main },
  '&[data-disabled=true]': { opacity: 0.5 },
  '&[data-disabled=true] > fieldset': { borderColor: palette.divider },
}))
