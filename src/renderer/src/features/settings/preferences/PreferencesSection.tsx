/*
 * Shows the preferences of the profile in use and saves the ones that were changed. Controls write
 * into a draft held by useEditedPreferences; the draft is checked against the schema on each
 * render, and the bar at the bottom offers to save, revert or reset it. Saving sends only the
 * edited fields through profileService, and a new meter rate then goes to the meters at once,
 * except on a tablet. Without the right to edit, the profile’s controls are disabled and the bar
 * is left out. The first import is there for its effect alone and is evaluated ahead of the ones
 * below it.
 */
import '../../../utils/schemasWithoutEval'
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { DEFAULT_PREFERENCES } from '../../../../../shared/defaults/preferences'
import type { StripId } from '../../../../../shared/domain/entities'
import { LOG_LEVELS } from '../../../../../shared/domain/logs'
import { type Preferences, preferencesSchema } from '../../../../../shared/schemas/profile'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { confirm } from '../../../components/controls/confirm'
import { Panel } from '../../../components/controls/Panel'
import { useLeaveQuestion } from '../../../components/controls/useHeldNavigation'
import { useWorking } from '../../../components/controls/useWorking'
import { BANK_SIZES } from '../../../components/strip/faderBanks'
import { api } from '../../../services/api'
import { profileService } from '../../../services/profileService'
import { useCan } from '../../../state/selectors'
import { isTablet } from '../../../state/tabletMode'
import { ink } from '../../../theme/ink'
import { useStripOptions } from '../stripOptions'
import { PreferenceRow, PreferenceSlider, PreferenceSwitch } from './PreferenceRow'
import { useEditedPreferences } from './useEditedPreferences'
import { WindowsCard } from './WindowsCard'

const MASTER_KINDS = ['main', 'bus', 'mtx'] as const
const TOUCH_MODES = ['auto', 'on', 'off'] as const
const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** The preferences of everybody who uses the profile. Nothing is written until it is saved. */
export function PreferencesSection() {
  const { draft, edits, edit, unsaved, revert, saved } = useEditedPreferences()
  const mayEdit = useCan({ capability: 'settings.edit' })
  const [saving, work] = useWorking()
  // Only the success of the check is used. What gets stored comes from the edits, not from the
  // parsed copy, and safeParse reports a bad value instead of throwing, so the page still renders
  // with one.
  const checked = preferencesSchema.safeParse(draft)
  useLeaveQuestion(unsaved)
  // Builds on the draft of the current render. Two calls in one handler would both start from that
  // draft and the second would undo the first, so fields that change together belong in one call.
  const change = (part: Partial<Preferences>) => edit({ ...draft, ...part })

  // Fills the draft and stores nothing. Fields whose default equals the saved value don’t count as
  // edits, so where a profile differs from the defaults in one field, a reset saves that one
  // field.
  async function reset() {
    const agreed = await confirm({
      title: 'Reset preferences',
      message: 'Reset all preferences to their defaults? You can still review them before saving.',
      confirmLabel: 'Reset',
    })
    if (agreed) edit(DEFAULT_PREFERENCES)
  }

  // Lays the edits over the preferences that the updater receives instead of sending the whole
  // draft, so fields saved by somebody else meanwhile survive. With meterFps alone moved from 30
  // to 60, the edits are { meterFps: 60 } and stripWidth is taken from the profile.
  async function save() {
    if (!checked.success) return
    // The values in this function are those of the render in which Save was pressed. The old rate
    // is therefore still at hand after the wait, when the store may already hold the new one.
    const shownFps = saved.meterFps
    const isSaved = await profileService.update((profile) => ({
      ...profile,
      preferences: { ...profile.preferences, ...edits },
    }))
    // The window follows the profile too; this is for the moment until it has.
    if (isSaved && draft.meterFps !== shownFps && !isTablet()) api().meters.setRate(draft.meterFps)
  }

  // The props that the three sliders share; the caller adds limits, step and format. A prop after
  // the spread wins, and the fine ratio uses this to replace onChange with one that rounds to
  // hundredths: 0.15000000000000002 × 100 rounds to 15, which gives 0.15.
  const slider = (field: 'stripWidth' | 'faderFineRatio' | 'meterFps', label: string) => ({
    label,
    value: draft[field],
    disabled: !mayEdit,
    onChange: (value: number) => change({ [field]: value }),
  })
  // Called as a function, not used as a component: a component type made anew on each render would
  // be mounted afresh each time, and the switch would lose its focus.
  const toggle = (field: ToggleField, label: string) => (
    <PreferenceSwitch
      label={label}
      checked={draft[field]}
      disabled={!mayEdit}
      onChange={(on) => change({ [field]: on })}
    />
  )

  // The touch mode’s group reports null when the chosen button is pressed again, and the guard
  // there drops it, so one mode stays chosen. A bank size of 0 stands for all strips. In the bar,
  // values out of range are named before unsaved changes, and Revert needs only unsaved changes,
  // so it is also a way out of an invalid draft. The card for windows stays off tablets and
  // doesn’t depend on the right to edit.
  return (
    <Cards>
      {!mayEdit && <Alert severity="info">Your role can view but not change application preferences.</Alert>}
      <Panel title="Mixer">
        <PreferenceRow label="Main LR strip" help="The master fader on the Master page, marked LR on the Meters page.">
          <MasterChoice
            label="Main LR strip"
            value={draft.mainLrStrip}
            disabled={!mayEdit}
            onChange={(mainLrStrip) => change({ mainLrStrip })}
          />
        </PreferenceRow>
        <PreferenceRow label="Mono / sub strip" help="Secondary master (mono, centre or sub).">
          <MasterChoice
            label="Mono strip"
            value={draft.monoStrip}
            disabled={!mayEdit}
            onChange={(monoStrip) => change({ monoStrip })}
          />
        </PreferenceRow>
        <PreferenceRow
          label="Channel strip width"
          help="Used when the mixer shows all strips; banks size their strips to fill the screen."
        >
          <PreferenceSlider
            {...slider('stripWidth', 'Channel strip width')}
            min={64}
            max={160}
            step={4}
            format={(px) => `${px}px`}
          />
        </PreferenceRow>
        <PreferenceRow
          label="Mixer bank size"
          help="Faders per bank (layer) on the mixer; switch banks with the bank buttons or [ and ]."
        >
          <ChoiceField
            hideLabel
            label="Mixer bank size"
            value={draft.mixerBankSize}
            choices={BANK_SIZES.map((size) => ({ value: size, label: size === 0 ? 'All strips' : `${size} faders` }))}
            disabled={!mayEdit}
            width={240}
            onChange={(mixerBankSize) => change({ mixerBankSize })}
          />
        </PreferenceRow>
        <PreferenceRow label="Fine fader ratio" help="Fader travel multiplier while FINE mode is on.">
          <PreferenceSlider
            {...slider('faderFineRatio', 'Fine fader ratio')}
            min={0.05}
            max={1}
            step={0.05}
            format={(ratio) => `×${ratio.toFixed(2)}`}
            onChange={(ratio) => change({ faderFineRatio: Math.round(ratio * 100) / 100 })}
          />
        </PreferenceRow>
        <PreferenceRow
          label="Touch mode"
          help="Auto detects touch screens. On enlarges drag handles and uses touch drag & drop."
        >
          <ToggleButtonGroup
            exclusive
            value={draft.touchMode}
            disabled={!mayEdit}
            onChange={(_, touchMode: Preferences['touchMode'] | null) => touchMode && change({ touchMode })}
            aria-label="Touch mode"
            sx={{ '& .MuiToggleButton-root': { minWidth: 72 } }}
          >
            {TOUCH_MODES.map((mode) => (
              <ToggleButton key={mode} value={mode} aria-label={mode}>
                {capitalised(mode)}
              </ToggleButton>
            ))}
          </ToggleButtonGroup>
        </PreferenceRow>
        <PreferenceRow
          label="Confirm scene recall"
          help="Recommended for live shows. The Scenes page always asks before recalling. Each scene button on a layout has its own switch for this."
        >
          {toggle('confirmSceneRecall', 'Confirm scene recall')}
        </PreferenceRow>
      </Panel>

      <Panel title="Metering & connection">
        <PreferenceRow
          label="Meter refresh rate"
          help="Higher rates look smoother but use more CPU and network bandwidth."
        >
          <PreferenceSlider
            {...slider('meterFps', 'Meter refresh rate')}
            min={10}
            max={60}
            step={1}
            format={(fps) => `${fps} fps`}
          />
        </PreferenceRow>
        <PreferenceRow label="Show latency" help="Display the round-trip time in the connection indicator.">
          {toggle('showLatency', 'Show latency')}
        </PreferenceRow>
        <PreferenceRow
          label="Reconnect at startup"
          help="Automatically connect to the most recently used console when the app starts."
        >
          {toggle('autoConnectLast', 'Reconnect at startup')}
        </PreferenceRow>
        <PreferenceRow
          label="Reconnect when a desk comes back"
          help="A desk that is switched off is disconnected after about 15 seconds. With this on, the app looks for it every few seconds and reconnects by itself when it answers again."
        >
          {toggle('autoReconnectLost', 'Reconnect when a desk comes back')}
        </PreferenceRow>
      </Panel>

      <Panel title="Diagnostics">
        <PreferenceRow label="Log level" help="Minimum level written to the log files.">
          <ChoiceField
            hideLabel
            label="Log level"
            value={draft.logLevel}
            choices={LOG_LEVELS.map((level) => ({ value: level, label: capitalised(level) }))}
            disabled={!mayEdit}
            width={240}
            onChange={(logLevel) => change({ logLevel })}
          />
        </PreferenceRow>
        <PreferenceRow
          label="Log OSC traffic"
          help="Records every OSC message in the log files. Useful for troubleshooting; produces very large logs."
        >
          {toggle('logOscTraffic', 'Log OSC traffic')}
        </PreferenceRow>
      </Panel>
      {!isTablet() && <WindowsCard />}

      {mayEdit && (
        <SaveBar>
          <Typography role="status" sx={{ flex: 1, color: unsaved && checked.success ? ink('warning.main') : null }}>
            {!checked.success
              ? 'Some values are out of range.'
              : unsaved
                ? 'You have unsaved changes.'
                : 'All changes saved.'}
          </Typography>
          <Button color="inherit" onClick={() => void reset()}>
            Reset to defaults
          </Button>
          <Button variant="outlined" disabled={!unsaved} onClick={revert}>
            Revert
          </Button>
          <Button variant="contained" disabled={!unsaved || !checked.success || saving} onClick={() => void work(save)}>
            Save preferences
          </Button>
        </SaveBar>
      )}
    </Cards>
  )
}

/**
 * The names of the boolean preferences. Each field maps to its own name or to never, and the
 * lookup by all keys joins the results into a union from which never falls away:
 * confirmSceneRecall stays, stripWidth goes, so toggle() can’t be given a number field.
 */
type ToggleField = {
  [Field in keyof Preferences]: Preferences[Field] extends boolean ? Field : never
}[keyof Preferences]

interface MasterChoiceProps {
  label: string
  value: StripId
  disabled: boolean
  onChange: (strip: StripId) => void
}

function MasterChoice({ label, value, disabled, onChange }: MasterChoiceProps) {
  const offered = useStripOptions(MASTER_KINDS)
  const choices = offered.map(({ id, label }) => ({ value: id, label }))
  // A saved strip may be missing from the options. It is then added at the end with its id as
  // label, so that the field still shows the stored value instead of an unknown one.
  const isOffered = offered.some(({ id }) => id === value)
  return (
    <ChoiceField
      hideLabel
      label={label}
      value={value}
      choices={isOffered ? choices : [...choices, { value, label: value }]}
      disabled={disabled}
      width={240}
      onChange={onChange}
    />
  )
}

const Cards = styled('div')(({ theme }) => ({ display: 'flex', flexDirection: 'column', gap: theme.spacing(2) }))

/**
 * Sticks to the lower edge while the cards scroll beneath it, hence the background and the
 * z-index.
 */
const SaveBar = styled('div')(({ theme }) => ({
  position: 'sticky',
  bottom: 0,
  zIndex: 2,
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  padding: theme.spacing(1.5, 2),
  background: theme.palette.background.paper,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
}))

export default PreferencesSection
