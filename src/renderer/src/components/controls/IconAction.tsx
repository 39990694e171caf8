import IconButton, { type IconButtonProps } from '@mui/material/IconButton'
import { styled } from '@mui/material/styles'
import type { ElementType, ReactNode } from 'react'
import { HintTooltip } from './HintTooltip'

interface IconActionProps extends Omit<IconButtonProps, 'aria-label' | 'children'> {
  /** The button's name, and its hint unless that says more. */
  label: string
  /** What it does; for one that is off, why. */
  hint?: string | undefined
  /** The keys that do the same. */
  keys?: string | undefined
  icon: ReactNode
  component?: ElementType
  /** For a link. */
  to?: string
}

/** A button that is a picture alone: its name is for screen readers, its hint for whoever rests on it. */
export const IconAction = ({ label, hint = label, keys, icon, ...button }: IconActionProps) => (
  <HintTooltip title={keys ? `${hint} (${keys})` : hint}>
    <Face aria-label={label} {...button}>
      {icon}
    </Face>
  </HintTooltip>
)

const Face = styled(IconButton)({ width: 44, height: 44 })
