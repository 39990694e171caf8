import Alert from '@mui/material/Alert'
import type { ReactNode } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { isStripHeard } from '../../../../shared/domain/outlets'
import type { ParamValues } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { playingInputsOf } from '../routing/patching'

interface OpenStripsNoteProps {
  strips: readonly StripId[]
  /** It happens at their inputs, which other strips may play too. */
  atInputs?: boolean
  /** What the audience would hear. */
  children: ReactNode
}

/** Names those strips that are open, also to a wedge alone: whatever happens to them is heard. */
export function OpenStripsNote({ strips, atInputs = false, children }: OpenStripsNoteProps) {
  const open = useConsoleStore(({ values }) => openNames(values, atInputs ? playingInputsOf(strips, values) : strips))
  if (!open) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Open now: {open}. {children}
    </Alert>
  )
}

export const openNames = (values: Readonly<ParamValues>, strips: readonly StripId[]): string =>
  someNames(strips.filter((strip) => isStripHeard(values, strip)).map((strip) => numberedName(values, strip)))
