/*
 * Puts a strip's default label before the name it is shown with.
 */
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { useShownName } from '../../state/identitySelectors'

/** "BUS 3 · Wedge Vox". */
export function useTargetLabel(strip: StripId): string {
  const name = useShownName(strip)
  // An empty name adds nothing, not even the dot.
  return `${stripDefaultLabel(strip)}${name && ` · ${name}`}`
}
