/*
 * Draws the panel of one monitor output, whose controls are all bound to console parameters by
 * key. The number picks the set of keys and the title, so both outputs share this code. The
 * component holds no values itself: it reads from the stores only whether the output exists, which
 * sources it offers and who is looking.
 */
import { useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type MonitorField, monitorPath, paramKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { fmt } from '../../components/bound/fmt'
import { NumericParamField } from '../../components/bound/NumericParamField'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { ControlRow, Panel } from '../../components/controls/Panel'
import { useConsoleStore } from '../../state/consoleStore'
import { mixesOnlyForHimself } from '../../state/ownMix'
import { useHasParam } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { dimText } from './dimText'

/**
 * Offered while the console has not described its sources. As a constant it stays the same array
 * from one render to the next.
 */
const JUST_OFF: readonly string[] = ['OFF']
/** "BUS.1" as "BUS 1". */
const sourceText = (source: string) => (source === 'OFF' ? 'Off' : source.replace('.', ' '))

/** 1 is the phones, 2 the speakers. */
export function MonitorOutput({ n }: { n: 1 | 2 }) {
  const { palette } = useTheme()
  // The number goes into each path here, so that no control below can end up on the other output.
  const key = (field: MonitorField) => paramKey('sys', monitorPath(n, field))
  const source = key('source')
  // The source stands for the whole output: without that parameter the panel is left out, whatever
  // else is known.
  const exists = useHasParam(source)
  // Decides only about the warning text; the controls are drawn the same for everybody.
  const isEngineer = !useSessionStore(mixesOnlyForHimself)
  const sources = useConsoleStore(({ descriptors }) => descriptors[source]?.enumValues) ?? JUST_OFF
  // Has to stay below the hooks: the parameter may appear later, and React needs the same hooks in
  // the same order at each render.
  if (!exists) return null

  // Also begins the spoken labels of polarity and delay, which would otherwise sound alike for
  // both outputs.
  const title = n === 1 ? 'Phones' : 'Speakers'
  // The select gets the raw names as its options and sourceText only for display: "BUS.1" reads
  // "BUS 1" but remains "BUS.1" as a value.
  return (
    <Panel
      title={title}
      actions={
        <OptionalToggle
          param={key('polarity')}
          activeColor={palette.warning.main}
          size="small"
          aria-label={`${title} polarity invert`}
        >
          Ø
        </OptionalToggle>
      }
    >
      {!isEngineer && (
        <Typography color="warning" sx={{ mb: 2 }}>
          {n === 1 ? 'The engineer’s headphones: your mix is on the Mixer page.' : 'The engineer’s speakers.'}
        </Typography>
      )}
      <ControlRow sx={{ alignItems: 'center' }}>
        <RangedKnob param={key('level')} label="Level" size={64} fallback={FALLBACK_RANGES.fader} format={formatDb} />
        <ParamSelect param={source} label="Listen to" options={sources} optionLabel={sourceText} width={140} />
        <RangedKnob
          param={key('sourceLevel')}
          label="Source level"
          fallback={FALLBACK_RANGES.fader}
          format={formatDb}
        />
        <RangedKnob param={key('soloMix')} label="Under solo" fallback={FALLBACK_RANGES.fader} format={formatDb} />
        <RangedKnob param={key('dim')} label="Dim" fallback={FALLBACK_RANGES.dim} format={dimText} />
        <RangedKnob param={key('pflDim')} label="PFL dim" fallback={FALLBACK_RANGES.dim} format={dimText} />
        <RangedKnob param={key('limit')} label="Limiter" fallback={FALLBACK_RANGES.monLimit} format={fmt.db} />
        <ControlRow sx={{ flexWrap: 'nowrap' }}>
          <OptionalToggle
            param={key('delayOn')}
            activeColor={palette.primary.main}
            size="small"
            aria-label={`${title} delay on`}
            sx={{ '&&': { minHeight: 44 } }}
          >
            DELAY
          </OptionalToggle>
          <NumericParamField
            param={key('delay')}
            label="Delay (m)"
            fallback={FALLBACK_RANGES.monDelay}
            unit="m"
            width={110}
          />
        </ControlRow>
      </ControlRow>
      <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 1.5 }}>
        Under solo: how much of the source stays audible while something is soloed. On a desk with a physical level
        knob, Level follows the knob.
      </Typography>
    </Panel>
  )
}
