/*
 * Gives the trim, balance and polarity controls of a strip without a frame, so the caller puts its
 * own row and panel around them. Each control is bound to its own parameter key.
 */
import { useTheme } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { fmt } from '../../components/bound/fmt'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { RangedKnob } from '../../components/bound/RangedKnob'

/** What every strip can do to its signal before anything else. */
export function InputKnobs({ strip }: { strip: StripId }) {
  const { palette } = useTheme()
  // Trim and balance differ only in key, label and fallback range. Both read in dB, go either way
  // from the middle and have their default at 0.
  const around0 = { format: fmt.db, bipolar: true, defaultValue: 0 }
  return (
    <>
      <RangedKnob param={paramKey(strip, P.inputTrim)} label="Trim" fallback={FALLBACK_RANGES.trim} {...around0} />
      <RangedKnob
        param={paramKey(strip, P.inputBalance)}
        label="Balance"
        fallback={FALLBACK_RANGES.balance}
        {...around0}
      />
      <OptionalToggle
        param={paramKey(strip, P.inputPolarity)}
        activeColor={palette.warning.main}
        aria-label={`${stripDefaultLabel(strip)} polarity invert`}
      >
        Ø
      </OptionalToggle>
    </>
  )
}
