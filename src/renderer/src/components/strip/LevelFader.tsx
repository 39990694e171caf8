/*
 * Gives a level parameter a fader and a readout in dB, each bound by the parameter's key alone, so
 * that a page can place them apart.
 */
import { styled } from '@mui/material/styles'
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { useNumber } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { ParamFader } from '../bound/ParamFader'

interface LevelFaderProps {
  param: ParamKey
  label: string
  accent: string
  height: number
  width?: number | undefined
}

/** A strip's fader, which follows the fine mode of the window and of the profile. */
export function LevelFader({ label, width = 50, ...fader }: LevelFaderProps) {
  // The window's switch says whether fine mode is on, the profile how fine it is. Without a
  // profile the ratio is undefined, and ParamFader gets none from here.
  const fine = useUiStore((ui) => ui.fineMode)
  const fineRatio = useSessionStore(({ profile }) => profile?.preferences.faderFineRatio)
  return <ParamFader {...fader} aria-label={label} width={width} fine={fine} fineRatio={fineRatio} />
}

export const LevelReadout = ({ param }: { param: ParamKey }) => (
  <LevelText>{formatDb(useNumber(param, FADER_MIN_DB))}</LevelText>
)

const LevelText = styled('div')({ font: '600 13px/18px var(--cv-mono)', textAlign: 'center' })
