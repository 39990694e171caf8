import { styled, useTheme } from '@mui/material/styles'
import { useMemo } from 'react'
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { useNumber } from '../../state/selectors'
import { type Draw, DrawnCanvas } from '../controls/DrawnCanvas'

/** A level in figures, drawn beside the fader that tells it to screen readers. */
export function LevelReadout({ param }: { param: ParamKey }) {
  const { palette, wing } = useTheme()
  const text = formatDb(useNumber(param, FADER_MIN_DB))
  const draw = useMemo<Draw>(
    () => (pen, width, height) => {
      pen.font = `600 13px ${wing.fonts.mono}`
      pen.textAlign = 'center'
      pen.textBaseline = 'middle'
      pen.fillStyle = palette.text.primary
      pen.fillText(text, width / 2, height / 2)
    },
    [text, palette, wing],
  )
  return (
    <Place>
      <DrawnCanvas draw={draw} />
    </Place>
  )
}

// As wide as "-89.9", which it can't tell by itself.
const Place = styled('div')({ position: 'relative', flexShrink: 0, minWidth: 46, height: 18 })
