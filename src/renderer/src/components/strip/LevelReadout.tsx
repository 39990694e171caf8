/*
 * Shows a parameter's level in dB as drawn text.
 */
import { useTheme } from '@mui/material/styles'
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { useNumber } from '../../state/selectors'
import { DrawnText } from '../controls/DrawnText'

export function LevelReadout({ param }: { param: ParamKey }) {
  // DrawnText takes its colour as a prop, so it is read from the theme here and changes with it.
  const { primary } = useTheme().palette.text
  return (
    <DrawnText text={formatDb(useNumber(param, FADER_MIN_DB))} sizePx={13} weight={600} color={primary} style={PLACE} />
  )
}

/** As wide as "-89.9". */
const PLACE = { minWidth: 46, height: 18 }
