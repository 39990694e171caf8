import Alert from '@mui/material/Alert'
import type { ReactNode } from 'react'
import { isInputStrip, type StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { isStripOpen } from '../../state/groupSelectors'
import { numberedName } from '../../state/identitySelectors'
import { ALL_STRIPS } from '../../utils/allStrips'

const NAMED = 3

interface OpenStripsNoteProps {
  strips: readonly StripId[]
  /** What the audience would hear. */
  children: ReactNode
}

/** Names those strips that are open: whatever happens at their inputs is heard. */
export function OpenStripsNote({ strips, children }: OpenStripsNoteProps) {
  const open = useConsoleStore(({ values }) => {
    const inputOf = (strip: StripId) =>
      `${values[paramKey(strip, P.inputSourceGroup)]} ${values[paramKey(strip, P.inputSourceIndex)]}`
    const inputs = new Set(strips.map(inputOf))
    // Another strip may play the same input.
    const playing = ALL_STRIPS.filter(
      (strip) => strips.includes(strip) || (isInputStrip(strip) && inputs.has(inputOf(strip))),
    )
    const names = playing.filter((strip) => isStripOpen(values, strip)).map((strip) => numberedName(values, strip))
    return names.length > NAMED + 1
      ? `${names.slice(0, NAMED).join(', ')} and ${names.length - NAMED} more`
      : names.join(', ')
  })
  if (!open) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Open now: {open}. {children}
    </Alert>
  )
}
