import Alert from '@mui/material/Alert'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { P, paramKey } from '../../../../shared/domain/params'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { identityKey } from '../../../../shared/domain/strips'
import { type ConsoleStore, useConsoleStore } from '../../state/consoleStore'
import { lookUpIn } from '../../state/selectors'

/** For who leaves the patch to the house: after the next band's list “Snare” would go on standing over the kick drum. */
export function InputNamesNote({ sections }: { sections: readonly SceneSection[] }) {
  const isLeftOut = sections.includes('config') && !sections.includes('routing')
  const isNeeded = useConsoleStore((desk) => isLeftOut && showsInputNames(desk))
  if (!isNeeded) return null
  return (
    <Alert severity="info" sx={{ my: 1 }}>
      Strips that take their names from their inputs get them back only with Routing.
    </Alert>
  )
}

const showsInputNames = ({ values, descriptors }: ConsoleStore) =>
  ALL_STRIPS.some((strip) => {
    const own = paramKey(strip, P.name)
    return identityKey(own, lookUpIn(values), (key) => key in descriptors) !== own
  })
