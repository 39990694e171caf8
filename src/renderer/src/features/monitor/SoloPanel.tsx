/*
 * Shows whether something is soloed and where it is heard, and offers the button that ends it,
 * above the settings of the solo. The status joins two sources, the strips counted by useSolo and
 * the console's own flag, while the settings are bound to parameters by key. A change of mode
 * first passes through mayChangeMode, which may ask.
 */
import Button from '@mui/material/Button'
import { useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { P, paramKey } from '../../../../shared/domain/params'
import { INPUT_SOLOS, inPlaceText, SOLO_IN_PLACE, soloedInputs } from '../../../../shared/domain/soloInPlace'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { confirm } from '../../components/controls/confirm'
import { ControlRow, Panel } from '../../components/controls/Panel'
import { clearSolo } from '../../services/solo'
import { useSolo } from '../../services/useSolo'
import { useConsoleStore } from '../../state/consoleStore'
import { useBool, useString } from '../../state/selectors'

/**
 * The keys are the options of the mode select, in this order; the values are what is read on the
 * screen.
 */
const MODES: Readonly<Record<string, string>> = { LIVE: 'Live', STUDIO: 'Studio', [SOLO_IN_PLACE]: 'Solo in place' }
/**
 * A mode without a text of its own is still readable: "REHEARSAL" becomes "Rehearsal".
 */
const modeText = (mode: string) => MODES[mode] ?? mode.charAt(0).toUpperCase() + mode.slice(1).toLowerCase()
const TAPS = ['PFL', 'AFL']
const MONITORS: Readonly<Record<string, string>> = { PH: 'phones', SPK: 'speakers' }

const sys = (path: string) => paramKey('sys', path)

/** Whoever listens to one strip on the headphones would take all others from the audience. */
async function mayChangeMode(mode: string): Promise<boolean> {
  // Read from the store at the moment of the choice, not at the last render: a solo may have come
  // or gone since.
  const soloed = soloedInputs(useConsoleStore.getState().values)
  // Asks only if both hold: the new mode is solo in place, and at least one input is soloed. With
  // two inputs soloed, "LIVE" goes through at once, while solo in place waits for the answer.
  if (mode !== SOLO_IN_PLACE || soloed.length === 0) return true
  return confirm({
    title: 'Solo in place?',
    message: `${inPlaceText(soloed.length)} Clear the solo first to keep all others open.`,
    confirmLabel: 'Solo in place',
    onDesk: true,
    about: [sys(P.soloMode), ...INPUT_SOLOS],
    destructive: true,
  })
}

export function SoloPanel() {
  const { palette, wing } = useTheme()
  const { count, refusal } = useSolo()
  const flagged = useBool(sys(P.soloActive))
  const isInPlace = useString(sys(P.soloMode)) === SOLO_IN_PLACE
  const monitor = useString(sys(P.soloMonitor))
  // In place, the monitor setting has no say. Otherwise "PH" gives "phones", an unknown name is
  // shown as it is, and with no monitor known the status line ends before "solo goes to".
  const goesTo = isInPlace ? 'the mains' : monitor && (MONITORS[monitor] ?? monitor)
  // Either source is enough, so a solo that only the console reports, with no strip counted, can
  // be cleared here too.
  const active = flagged || count > 0
  // The count goes before the flag, as it says more: 1 gives "1 strip soloed", 2 gives "2 strips
  // soloed", and 0 with the flag set gives "Solo active on the console".
  const status =
    count > 0
      ? `${count} strip${count === 1 ? '' : 's'} soloed`
      : flagged
        ? 'Solo active on the console'
        : 'Nothing soloed'

  // The button is off with nothing to clear or with a refusal. The reason for a refusal is written
  // out only while a solo is active, when somebody would look for it.
  return (
    <Panel
      title="Solo"
      actions={
        <Button
          size="medium"
          variant={active ? 'contained' : 'outlined'}
          color="warning"
          disabled={!active || refusal !== undefined}
          onClick={() => void clearSolo()}
          sx={{ minHeight: 40 }}
        >
          Clear solo
        </Button>
      }
    >
      <Typography
        role="status"
        sx={{
          mb: 2,
          fontWeight: 700,
          color: active ? wing.colors.solo : 'text.secondary',
          // A theme may call its colour "gold": only the browser can darken that for a light surface.
          filter: active && palette.mode === 'light' ? 'brightness(55%)' : 'none',
        }}
      >
        {status}
        {goesTo && ` · solo goes to ${goesTo}`}
      </Typography>
      {active && refusal && <Typography sx={{ mt: -1, mb: 2 }}>{refusal}</Typography>}
      <ControlRow sx={{ mb: 2 }}>
        <ParamSelect
          param={sys(P.soloMode)}
          label="Mode"
          options={Object.keys(MODES)}
          optionLabel={modeText}
          confirmChange={mayChangeMode}
          width={150}
        />
        <ParamSelect param={sys(P.soloChannelTap)} label="Channels" options={TAPS} width={110} />
        <ParamSelect param={sys(P.soloBusTap)} label="Buses" options={TAPS} width={110} />
        <ParamSelect param={sys(P.soloMainTap)} label="Mains" options={TAPS} width={110} />
        <ParamSelect param={sys(P.soloMatrixTap)} label="Matrices" options={TAPS} width={110} />
      </ControlRow>
      <ControlRow>
        <OptionalToggle
          param={sys(P.soloMuteOthers)}
          activeColor="var(--cv-mute)"
          aria-label="Solo mutes the monitors' main source"
        >
          SOLO MUTE
        </OptionalToggle>
        <OptionalToggle param={sys(P.soloDim)} activeColor={palette.warning.main} aria-label="Solo dim">
          DIM
        </OptionalToggle>
        <OptionalToggle param={sys(P.soloMono)} activeColor={palette.primary.main} aria-label="Solo mono">
          MONO
        </OptionalToggle>
        <OptionalToggle param={sys(P.soloFlip)} activeColor={palette.primary.main} aria-label="Solo left/right flip">
          L ⇄ R
        </OptionalToggle>
      </ControlRow>
      <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 2 }}>
        PFL listens before the fader, AFL after it. Strips marked Solo safe (on their Config tab) are left out.
      </Typography>
    </Panel>
  )
}
