import { styled } from '@mui/material/styles'
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { useNumber } from '../../state/selectors'

export const LevelReadout = ({ param }: { param: ParamKey }) => (
  <LevelText>{formatDb(useNumber(param, FADER_MIN_DB))}</LevelText>
)

const LevelText = styled('div')({ font: '600 13px/18px var(--cv-mono)', textAlign: 'center' })
