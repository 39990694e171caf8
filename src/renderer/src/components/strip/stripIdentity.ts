import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { useShownColor, useShownName } from '../../state/identitySelectors'
import { useSessionStore } from '../../state/sessionStore'
import { stripColor } from '../../theme/createAppTheme'

/** The name that the console shows for a strip, or else what the strip is: "CH 3". */
export const useStripLabel = (strip: StripId): string => useShownName(strip) || stripDefaultLabel(strip)

/** The colour that the console shows for a strip, as the active theme paints it. */
export function useStripAccent(strip: StripId): string {
  const color = useShownColor(strip)
  return useSessionStore(({ theme }) => stripColor(theme, color))
}
