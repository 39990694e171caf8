import Alert from '@mui/material/Alert'
import type { ReactNode } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { useConsoleStore } from '../../state/consoleStore'
import { isStripOpen } from '../../state/groupSelectors'
import { numberedName } from '../../state/identitySelectors'

const NAMED = 3

interface OpenStripsNoteProps {
  strips: readonly StripId[]
  /** What the audience would hear. */
  children: ReactNode
}

/** Names those strips that are open: whatever happens at their inputs is heard. */
export function OpenStripsNote({ strips, children }: OpenStripsNoteProps) {
  const open = useConsoleStore(({ values }) => {
    const names = strips.filter((strip) => isStripOpen(values, strip)).map((strip) => numberedName(values, strip))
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
