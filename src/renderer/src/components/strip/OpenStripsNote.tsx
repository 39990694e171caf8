import Alert from '@mui/material/Alert'
import type { ReactNode } from 'react'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../../shared/domain/entities'
import { isStripOpen } from '../../../../shared/domain/outlets'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'

interface OpenStripsNoteProps {
  strips: readonly StripId[]
  /** It happens at their inputs, which other strips may play too. */
  atInputs?: boolean
  /** What the audience would hear. */
  children: ReactNode
}

/** Names those strips that are open: whatever happens to them is heard. */
export function OpenStripsNote({ strips, atInputs = false, children }: OpenStripsNoteProps) {
  const open = useConsoleStore(({ values }) => {
    const open = (atInputs ? playingInputsOf(strips, values) : strips).filter((strip) => isStripOpen(values, strip))
    return someNames(open.map((strip) => numberedName(values, strip)))
  })
  if (!open) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Open now: {open}. {children}
    </Alert>
  )
}

function playingInputsOf(strips: readonly StripId[], values: Readonly<ParamValues>): readonly StripId[] {
  const inputOf = (strip: StripId) => {
    const group = values[paramKey(strip, P.inputSourceGroup)]
    return group && group !== 'OFF' ? `${group} ${values[paramKey(strip, P.inputSourceIndex)]}` : strip
  }
  const inputs = new Set(strips.map(inputOf))
  return ALL_STRIPS.filter((strip) => isInputStrip(strip) && inputs.has(inputOf(strip)))
}
