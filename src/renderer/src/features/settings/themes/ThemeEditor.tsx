/*
 * Edits a theme as a local draft beside a live preview, and hands the result to the parent on
 * saving. Each field writes into the draft, from which the problems, the name check and the
 * preview are worked out again in every render. The initial theme is never altered, so it can
 * serve to tell whether anything changed. Most fields are generated from label tables by two
 * helpers, which share one function for updating a part of the theme.
 */
import ExpandIcon from '@mui/icons-material/ExpandMore'
import Accordion from '@mui/material/Accordion'
import AccordionDetails from '@mui/material/AccordionDetails'
import AccordionSummary from '@mui/material/AccordionSummary'
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ComponentProps, type ReactNode, useState } from 'react'
import type { ThemeDefinition } from '../../../../../shared/schemas/theme'
import { sameContent } from '../../../../../shared/utils/sameContent'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { useLeaveQuestion } from '../../../components/controls/useHeldNavigation'
import { useWorking } from '../../../components/controls/useWorking'
import { ThemePreview } from './ThemePreview'
import { ThemeColorField, ThemeNumberField } from './themeFields'
import { validateTheme } from './themeFile'

/**
 * Limits only what is shown. With eight problems the first five are listed, and all eight still
 * block saving.
 */
const SHOWN_PROBLEMS = 5

/**
 * Gives both the labels and the order of the fields. The satisfies clause makes it a compile error
 * to add a colour to the theme without a label here.
 */
const COLORS = {
  primary: 'Primary',
  secondary: 'Secondary',
  text: 'Text',
  textMuted: 'Muted text',
  border: 'Borders',
  danger: 'Danger',
  warning: 'Warning',
  success: 'Success',
  mute: 'Mute',
  solo: 'Solo',
  select: 'Selection',
  sendsOnFader: 'Sends on fader',
} as const satisfies Record<keyof ThemeDefinition['colors'], string>

const BACKGROUNDS = {
  app: 'App background',
  surface: 'Surface',
  surfaceRaised: 'Raised surface',
  strip: 'Channel strip',
  stripSelected: 'Selected strip',
  designerGrid: 'Designer grid',
} as const satisfies Record<keyof ThemeDefinition['backgrounds'], string>

/**
 * Names only the colours of the meter part; its thresholds and peak hold are numbers and get
 * number fields. No satisfies clause guards this table, so a new meter colour must be added by
 * hand to become editable.
 */
const METER_COLORS = {
  background: 'Meter background',
  low: 'Meter low',
  mid: 'Meter mid',
  high: 'Meter high',
  clip: 'Meter clip',
  gainReduction: 'Gain reduction',
} as const

/**
 * Like the meter colours, a selection: the radius and touch size of the buttons part are numbers.
 */
const BUTTON_COLORS = { muteOn: 'Mute on', muteOff: 'Mute off', soloOn: 'Solo on', soloOff: 'Solo off' } as const

interface ThemeEditorProps {
  initial: ThemeDefinition
  /** Of all other themes. */
  existingNames: readonly string[]
  onCancel: () => void
  /**
   * Receives the whole theme, with spaces around its name removed. Its promise is what the save
   * button's busy state follows.
   */
  onSave: (theme: ThemeDefinition) => Promise<void>
}

/** Edits a copy, with the result in view. */
export function ThemeEditor({ initial, existingNames, onCancel, onSave }: ThemeEditorProps) {
  // The initial theme is read on mount only. To edit another one the component must be mounted
  // anew, or the old draft would remain.
  const [theme, setTheme] = useState(initial)
  const [saving, work] = useWorking()
  const changed = !sameContent(theme, initial)
  // The same flag also turns Close into Discard and allows saving.
  useLeaveQuestion(changed)
  const problems = validateTheme(theme)
  // The field keeps the text as typed, since trimming there would swallow the space between two
  // words. The checks and the saved theme use the trimmed name.
  const name = theme.name.trim()
  // Case is ignored, so “Stage ” is taken when “stage” exists. The list must leave out the edited
  // theme, or its own name would count as taken.
  const taken = existingNames.some((each) => each.toLowerCase() === name.toLowerCase())

  // The parts that are plain groups of fields. The name and base are single values and the palette
  // is a list, so those are set directly.
  type Part = 'colors' | 'backgrounds' | 'fonts' | 'meter' | 'buttons'
  // Merges into the latest draft instead of the rendered one, so two changes before the next
  // render both survive. Parts that weren't touched keep their objects.
  const change = <P extends Part>(part: P, fields: Partial<ThemeDefinition[P]>) =>
    setTheme((now) => ({ ...now, [part]: { ...now[part], ...fields } }))
  // Object.entries widens the keys to plain strings, hence the casts back to the part's own keys.
  // The table alone decides which fields appear, so it must name colours only.
  const colorFields = <P extends Part>(part: P, labels: Partial<Record<keyof ThemeDefinition[P], string>>) =>
    Object.entries<string>(labels as Record<string, string>).map(([key, label]) => (
      <ThemeColorField
        key={key}
        label={label}
        value={String(theme[part][key as keyof ThemeDefinition[P]])}
        onChange={(color) => change(part, { [key]: color } as Partial<ThemeDefinition[P]>)}
      />
    ))
  // Value and onChange are left out because numberField supplies them; a caller can't set them by
  // mistake.
  type NumberLook = Omit<ComponentProps<typeof ThemeNumberField>, 'value' | 'onChange'>
  // The field name ties reading and writing together: for meter and peakHoldMs it shows
  // theme.meter.peakHoldMs and a change replaces that one number.
  const numberField = <P extends Part>(part: P, field: keyof ThemeDefinition[P], look: NumberLook) => (
    <ThemeNumberField
      {...look}
      value={Number(theme[part][field])}
      onChange={(value) => change(part, { [field]: value } as Partial<ThemeDefinition[P]>)}
    />
  )

  // Saving needs a change, no problems, a name that is neither empty nor taken, and no save under
  // way. A palette colour is replaced by its position, so two equal colours can be edited apart.
  return (
    <section aria-label={`Edit theme ${initial.name}`}>
      <Head>
        <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
          Editing “{initial.name}”
        </Typography>
        <Button color="inherit" onClick={onCancel}>
          {changed ? 'Discard' : 'Close'}
        </Button>
        <Button
          variant="contained"
          disabled={!changed || problems.length > 0 || name === '' || taken || saving}
          onClick={() => void work(() => onSave({ ...theme, name }))}
        >
          Save theme
        </Button>
      </Head>
      <Columns>
        <div>
          {problems.length > 0 && (
            <Alert severity="error" sx={{ mb: 2, whiteSpace: 'pre-line' }}>
              {problems.slice(0, SHOWN_PROBLEMS).join('\n')}
            </Alert>
          )}
          <Fields title="General" open>
            <TextField
              label="Theme name"
              value={theme.name}
              error={name === '' || taken}
              helperText={taken ? 'Another theme has this name' : ' '}
              onChange={({ target }) => setTheme({ ...theme, name: target.value })}
              slotProps={{ htmlInput: { maxLength: 64, autoComplete: 'off' } }}
            />
            <ChoiceField
              label="Base mode"
              value={theme.base}
              choices={[
                { value: 'dark', label: 'Dark' },
                { value: 'light', label: 'Light' },
              ]}
              helperText="Sets the default shading of the standard controls."
              onChange={(base) => setTheme({ ...theme, base })}
            />
          </Fields>
          <Fields title="Colours" open>
            {colorFields('colors', COLORS)}
          </Fields>
          <Fields title="Backgrounds">{colorFields('backgrounds', BACKGROUNDS)}</Fields>
          <Fields title="Fonts">
            <TextField
              label="UI font stack"
              value={theme.fonts.ui}
              helperText='Such as "Inter", system-ui, sans-serif'
              onChange={({ target }) => change('fonts', { ui: target.value })}
            />
            <TextField
              label="Monospace font stack"
              value={theme.fonts.mono}
              onChange={({ target }) => change('fonts', { mono: target.value })}
            />
            {numberField('fonts', 'baseSize', { label: 'Base font size', min: 10, max: 24, step: 1, unit: 'px' })}
          </Fields>
          <Fields title="Meters">
            {colorFields('meter', METER_COLORS)}
            {numberField('meter', 'midThresholdDb', { label: 'Mid threshold', max: 0, step: 0.5, unit: 'dB' })}
            {numberField('meter', 'highThresholdDb', { label: 'High threshold', max: 0, step: 0.5, unit: 'dB' })}
            {numberField('meter', 'peakHoldMs', { label: 'Peak hold', min: 0, max: 10_000, step: 100, unit: 'ms' })}
          </Fields>
          <Fields title="Buttons">
            {numberField('buttons', 'radius', { label: 'Corner radius', min: 0, max: 32, step: 1, unit: 'px' })}
            {numberField('buttons', 'minTouchSize', {
              label: 'Minimum touch size',
              min: 32,
              max: 96,
              step: 1,
              unit: 'px',
            })}
            {colorFields('buttons', BUTTON_COLORS)}
          </Fields>
          <Fields title="Strip colour palette">
            {theme.stripPalette.map((color, at) => (
              <ThemeColorField
                // biome-ignore lint/suspicious/noArrayIndexKey: a colour is its place in the palette
                key={at}
                label={`Strip colour ${at + 1}`}
                value={color}
                onChange={(next) =>
                  setTheme((now) => ({
                    ...now,
                    stripPalette: now.stripPalette.map((each, place) => (place === at ? next : each)),
                  }))
                }
              />
            ))}
          </Fields>
        </div>
        <Preview>
          <Typography variant="caption" color="textSecondary" component="p" sx={{ mb: 0.5 }}>
            Live preview
          </Typography>
          <ThemePreview theme={theme} />
        </Preview>
      </Columns>
    </section>
  )
}

/** A closed panel keeps no fields: each starts from the theme when it opens. */
const Fields = ({ title, open = false, children }: { title: string; open?: boolean; children: ReactNode }) => (
  <Accordion
    defaultExpanded={open}
    disableGutters
    variant="outlined"
    slotProps={{ transition: { unmountOnExit: true, timeout: 0 }, heading: { component: 'h3' } }}
  >
    <AccordionSummary expandIcon={<ExpandIcon />}>{title}</AccordionSummary>
    <AccordionDetails>
      <Grid>{children}</Grid>
    </AccordionDetails>
  </Accordion>
)

/**
 * The title takes the free width, which pushes the buttons to the far end.
 */
const Head = styled('header')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  marginBottom: theme.spacing(2),
}))

/**
 * Below the lg breakpoint the preview comes after the fields. The minimum of 0 lets the field
 * column shrink below its content's width, and aligning at the start keeps the preview at its own
 * height, which it needs in order to stick.
 */
const Columns = styled('div')(({ theme }) => ({
  display: 'grid',
  gap: theme.spacing(2),
  alignItems: 'start',
  [theme.breakpoints.up('lg')]: { gridTemplateColumns: 'minmax(0, 1fr) 380px' },
}))

/**
 * Fits as many columns of at least 220px as there is room for. With 16px gaps, 700px hold three,
 * as 3 × 220 + 2 × 16 = 692.
 */
const Grid = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(220px, 1fr))',
  gap: theme.spacing(2),
  paddingTop: theme.spacing(1),
}))

/**
 * Stays in view while the longer column of fields scrolls past.
 */
const Preview = styled('div')(({ theme }) => ({ position: 'sticky', top: theme.spacing(2) }))
