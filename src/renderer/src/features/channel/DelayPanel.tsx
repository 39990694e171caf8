/*
 * Edits a strip's delay: on or off, unit and time. The console keeps a bare number and a unit code
 * apart, so another unit gives the same number another meaning. The panel therefore works out the
 * time in milliseconds for both units and asks before a change that would take effect at once.
 * Names, limits and conversion of the units come from the delay module.
 */
import Chip from '@mui/material/Chip'
import { styled, useTheme } from '@mui/material/styles'
import { type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { NumericParamField } from '../../components/bound/NumericParamField'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { confirm } from '../../components/controls/confirm'
import { ControlRow, Panel, PanelHint } from '../../components/controls/Panel'
import { useBool, useHasParam, useNumber, useString } from '../../state/selectors'
import { DELAY_UNITS, delayMs, delayRange, delayUnit } from './delay'

/**
 * The texts are picked by isInput below, and so is the panel's title.
 */
const USE = {
  input: 'Time-aligns this input against others, e.g. a kick-in mic against kick-out.',
  output: 'Time-aligns this mix, e.g. delay towers, front fills or video lip-sync.',
}

/** A strip's delay, in the unit that suits the job. */
export function DelayPanel({ strip }: { strip: StripId }) {
  const { palette } = useTheme()
  const on = paramKey(strip, P.delayOn)
  const exists = useHasParam(on)
  const isOn = useBool(on)
  const modeKey = paramKey(strip, P.delayMode)
  const timeKey = paramKey(strip, P.delayTime)
  // Upper case makes the code comparable with the unit codes, such as the MS that is tested for
  // below.
  const mode = useString(modeKey, 'M').toUpperCase()
  const time = useNumber(timeKey)
  // Stands after the hooks, since React needs them to run in the same order on every render, also
  // for a strip without a delay.
  if (!exists) return null

  const kind = stripKindOf(strip)
  // Every kind other than these two counts as an output.
  const isInput = kind === 'ch' || kind === 'aux'
  const unit = delayUnit(mode)
  const range = delayRange(unit)
  // The estimate in milliseconds is left out for MS, where the number already is one. The off chip
  // appears only when the delay is off and its time is above the unit's minimum, that is, when a
  // time is set but not in use.
  return (
    <Panel title={isInput ? 'Input delay' : 'Output delay'}>
      <ControlRow sx={{ alignItems: 'center' }}>
        <ParamToggle param={on} activeColor={palette.primary.main} aria-label="Delay on">
          DELAY
        </ParamToggle>
        <ParamSelect
          param={modeKey}
          label="Unit"
          options={Object.keys(DELAY_UNITS)}
          optionLabel={(code) => delayUnit(code).label}
          width={150}
          // A delay tower would be 80 ms early, for who only wants to read its time.
          confirmChange={async (next) => {
            // The same number is read once in the present unit and once in the next, both rounded
            // to 0.1 ms. No question is asked while the delay is off or when the two texts are
            // equal; otherwise the change waits for the answer.
            const [now, then] = [mode, next].map((each) => delayMs(each, time).toFixed(1))
            return (
              !isOn ||
              now === then ||
              confirm({
                title: `Change the unit of ${stripDefaultLabel(strip)}’s delay?`,
                message: `The number stays as it is, so the delay goes from ${now} to ${then} ms at once.`,
                confirmLabel: 'Change the unit',
                onDesk: true,
                about: [modeKey, timeKey],
                destructive: true,
              })
            )
          }}
        />
        <NumericParamField
          param={timeKey}
          label={`Delay (${unit.unit})`}
          // The console tells one range for all units.
          range={range}
          fallback={range}
          unit={unit.unit}
          width={130}
        />
        <Outcome>
          {mode !== 'MS' && <span>≈ {delayMs(mode, time).toFixed(1)} ms</span>}
          {!isOn && time > unit.min && <Chip size="small" variant="outlined" label="off" />}
        </Outcome>
      </ControlRow>
      <PanelHint>
        {USE[isInput ? 'input' : 'output']} Range in {unit.label.toLowerCase()}: {unit.min}–{unit.max} {unit.unit}.
      </PanelHint>
    </Panel>
  )
}

/** No wider with "off" than without: switching the delay must not move what is below. */
const Outcome = styled('div')({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'flex-start',
  font: '13px/20px var(--cv-mono)',
  whiteSpace: 'nowrap',
})
