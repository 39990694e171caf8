/*
 * Lists the four ways to restack widgets, from front to back, each with its step, label, icon and
 * shortcut.
 */
import FlipToBackIcon from '@mui/icons-material/FlipToBack'
import FlipToFrontIcon from '@mui/icons-material/FlipToFront'
import KeyboardArrowDownIcon from '@mui/icons-material/KeyboardArrowDown'
import KeyboardArrowUpIcon from '@mui/icons-material/KeyboardArrowUp'
import type { ReorderStep } from '../../state/layoutStore'

interface Stacking {
  step: ReorderStep
  label: string
  /** Of the shortcut; with Shift it goes all the way. */
  key: ']' | '['
  shift: boolean
  icon: typeof FlipToFrontIcon
}

/**
 * The shortcuts are spelled out again in withMod of useDesignerShortcuts, which doesn't read this
 * list: a key changed here must be changed there too.
 */
export const STACKING: readonly Stacking[] = [
  { step: 'front', label: 'Bring to front', key: ']', shift: true, icon: FlipToFrontIcon },
  { step: 'forward', label: 'Bring forward', key: ']', shift: false, icon: KeyboardArrowUpIcon },
  { step: 'backward', label: 'Send backward', key: '[', shift: false, icon: KeyboardArrowDownIcon },
  { step: 'back', label: 'Send to back', key: '[', shift: true, icon: FlipToBackIcon },
]
