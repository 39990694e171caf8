/*
 * Draws the controls of one oscillator and holds the keys, labels and level text that go with it.
 * What is shown comes from the console store, and the knobs and toggles are bound to the same
 * keys, so the component has no state. Choosing an oscillator with its title changes nothing on
 * the console: it only calls `onSelect`. `oscKeys` and `mutedNote` also serve the page and its
 * question before sending.
 */
import Chip from '@mui/material/Chip'
import Paper from '@mui/material/Paper'
import { styled } from '@mui/material/styles'
import { ioId } from '../../../../shared/domain/entities'
import { isOn, P, type ParamRange, paramKey } from '../../../../shared/domain/params'
import { formatFreq } from '../../../../shared/utils/faderLaw'
import { ParamChoice } from '../../components/bound/ParamChoice'
import { ParamKnob } from '../../components/bound/ParamKnob'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'
import { useCanWrite, useNumber, useString } from '../../state/selectors'

/**
 * The values are what the console's mode parameter holds, the labels are for the screen. `SINE` is
 * also compared by name below, to tell whether a frequency applies.
 */
const MODES = [
  { value: 'SINE', label: 'Tone' },
  { value: 'PINK', label: 'Pink' },
  { value: 'WHITE', label: 'White' },
]
/**
 * Within the range of `FREQUENCY`, so that the knob can show each of them.
 */
const PRESETS_HZ = [50, 100, 440, 1000, 10_000]
const LEVEL: ParamRange = { min: -40, max: 6, step: 0.5, scale: 'linear' }
/**
 * Logarithmic, so that equal ratios take equal room: halfway between 20 Hz and 20,000 Hz lies
 * about 632 Hz, not 10,010 Hz.
 */
const FREQUENCY: ParamRange = { min: 20, max: 20_000, step: 1, scale: 'log' }

/**
 * A mode that is not listed is shown as it is, so a value unknown here still reads as something.
 */
export const signalLabel = (mode: string): string => MODES.find(({ value }) => value === mode)?.label ?? mode
/**
 * Always one decimal: -20 gives "-20.0 dB", which matches the half-dB steps of `LEVEL`.
 */
export const levelText = (db: number): string => `${db.toFixed(1)} dB`

/**
 * Takes the number as the console counts it, from 1. Nothing checks that such an oscillator
 * exists; the page asks for the mode key of OSC 1 before it draws any.
 */
export const oscKeys = (osc: number) => {
  const entity = ioId('in', 'OSC', osc)
  return {
    mode: paramKey(entity, P.oscMode),
    level: paramKey(entity, P.oscLevel),
    freq: paramKey(entity, P.oscFreq),
    mute: paramKey(entity, P.mute),
  }
}

/** For the questions before it is sent. */
export const mutedNote = (osc: number): string =>
  isOn(getParam(oscKeys(osc).mute)) ? ` OSC ${osc} is muted: it is heard once you switch its MUTE off.` : ''

interface GeneratorProps {
  osc: number
  selected: boolean
  /**
   * Told to the page, which keeps the selected number and hands it to the panels that send.
   */
  onSelect: () => void
}

/** One of the console's two oscillators. */
export function Generator({ osc, selected, onSelect }: GeneratorProps) {
  const keys = oscKeys(osc)
  // The second arguments here stand in while the console has given no value: a 1000 Hz tone at -20
  // dB is then displayed, not written.
  const mode = useString(keys.mode, 'SINE')
  const level = useNumber(keys.level, -20)
  const freq = useNumber(keys.freq, 1000)
  // The right to write the mode also decides for MUTE and the presets.
  const canWrite = useCanWrite(keys.mode)
  const isTone = mode === 'SINE'

  // The frequency knob is dimmed and disabled for noise rather than removed. A preset lights up
  // within 0.5 Hz, since the console may give back a value slightly off: 1000.4 Hz still marks
  // 1000, 999.3 Hz marks none.
  return (
    <Frame variant="outlined" data-selected={selected}>
      <Head>
        <Title type="button" aria-label={`Use OSC ${osc}`} aria-pressed={selected} onClick={onSelect}>
          OSC {osc}
        </Title>
        <State>
          {signalLabel(mode)}
          {isTone && ` ${formatFreq(freq)} Hz`} · {levelText(level)}
        </State>
        <ParamToggle
          param={keys.mute}
          activeColor="var(--cv-mute)"
          disabled={!canWrite}
          aria-label={`OSC ${osc} mute`}
          sx={{ minWidth: 76 }}
        >
          MUTE
        </ParamToggle>
      </Head>
      <Controls>
        <ParamChoice param={keys.mode} options={MODES} aria-label={`OSC ${osc} signal`} />
        <ParamKnob param={keys.level} label="Level" range={LEVEL} format={levelText} />
        <span style={{ opacity: isTone ? 1 : 0.4 }}>
          <ParamKnob
            param={keys.freq}
            label="Frequency"
            range={FREQUENCY}
            format={(hz) => `${formatFreq(hz)} Hz`}
            disabled={!isTone}
          />
        </span>
        {/* Keeps its place, so that another signal moves nothing. */}
        <Presets style={{ visibility: isTone ? 'visible' : 'hidden' }}>
          {PRESETS_HZ.map((hz) => (
            <Chip
              key={hz}
              label={`${formatFreq(hz)} Hz`}
              color={Math.abs(freq - hz) <= 0.5 ? 'primary' : 'default'}
              disabled={!canWrite}
              onClick={() => void consoleService.set(keys.freq, hz)}
              sx={{ height: 40, borderRadius: 20 }}
            />
          ))}
        </Presets>
      </Controls>
    </Frame>
  )
}

/**
 * An outline takes no room in the layout, so selecting moves nothing; the offset of -1 lays it
 * over the border.
 */
const Frame = styled(Paper)(({ theme }) => ({
  padding: theme.spacing(1.5),
  '&[data-selected=true]': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: -1 },
}))

const Head = styled('div')(({ theme }) => ({ display: 'flex', alignItems: 'center', gap: theme.spacing(1.5) }))

const Title = styled('button')(({ theme }) => ({
  minHeight: 44,
  padding: theme.spacing(0, 1.5),
  border: 0,
  borderRadius: theme.shape.borderRadius,
  background: 'none',
  color: theme.palette.text.primary,
  font: `700 18px ${theme.typography.fontFamily}`,
  cursor: 'pointer',
  '&[aria-pressed=true]': { color: theme.palette.primary.main },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}` },
}))

/**
 * Takes the free width, which keeps MUTE at the far end whatever the text says.
 */
const State = styled('span')(({ theme }) => ({
  flex: 1,
  color: theme.palette.text.secondary,
  font: '13px var(--cv-mono)',
}))

const Controls = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  marginTop: theme.spacing(1.5),
}))

const Presets = styled('div')(({ theme }) => ({ display: 'flex', flexWrap: 'wrap', gap: theme.spacing(0.75) }))
