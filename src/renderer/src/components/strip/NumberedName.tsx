import type { StripId } from '../../../../shared/domain/entities'
import { useNumberedName } from '../../state/identitySelectors'

/** "BUS 3 · Wedge Vox". A new name redraws this and nothing around it. */
export const NumberedName = ({ strip }: { strip: StripId }) => useNumberedName(strip)
