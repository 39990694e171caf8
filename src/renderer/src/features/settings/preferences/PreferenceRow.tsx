/*
 * Lays out one line of a preferences page and supplies its slider and switch. The row shows the
 * visible label and help text, while the slider and the switch take a label of their own for
 * screen readers, because the row doesn’t tie its text to the control. Neither control keeps a
 * value: each shows what it is given and reports a change, so the caller has to pass the new value
 * back.
 */
import Slider from '@mui/material/Slider'
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'

interface PreferenceRowProps {
  label: string
  help: string
  children: ReactNode
}

/** What a preference does at the left, and its control at the right. */
export const PreferenceRow = ({ label, help, children }: PreferenceRowProps) => (
  <Row>
    <div>
      <Typography sx={{ fontWeight: 600 }}>{label}</Typography>
      <Typography variant="body2" color="textSecondary">
        {help}
      </Typography>
    </div>
    <div>{children}</div>
  </Row>
)

interface PreferenceSliderProps {
  label: string
  value: number
  min: number
  max: number
  step: number
  format: (value: number) => string
  disabled: boolean
  onChange: (value: number) => void
}

/**
 * Everything but label, format and onChange goes on to the slider unchanged. The same format
 * writes the end marks, the bubble, the spoken value and the figure beside the line, so they can’t
 * disagree. The cast holds because a single value goes in, and a slider gives arrays only for
 * ranges.
 */
export function PreferenceSlider({ label, format, onChange, ...range }: PreferenceSliderProps) {
  return (
    <SliderLine>
      <Slider
        {...range}
        marks={[range.min, range.max].map((value) => ({ value, label: format(value) }))}
        valueLabelDisplay="auto"
        valueLabelFormat={format}
        getAriaValueText={format}
        aria-label={label}
        onChange={(_, value) => onChange(value as number)}
      />
      <output>{format(range.value)}</output>
    </SliderLine>
  )
}

interface PreferenceSwitchProps {
  label: string
  checked: boolean
  disabled?: boolean
  onChange: (on: boolean) => void
}

export const PreferenceSwitch = ({ label, onChange, ...state }: PreferenceSwitchProps) => (
  <Switch
    {...state}
    onChange={(_, on) => onChange(on)}
    slotProps={{ input: { 'aria-label': label } }}
    sx={{ ml: -1.25 }}
  />
)

/**
 * The border belongs to a row that directly follows another, so the first row of a panel has none.
 */
const Row = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: '2fr 3fr',
  alignItems: 'center',
  gap: theme.spacing(1, 4),
  minHeight: 56,
  padding: theme.spacing(1, 0),
  '& + &': { borderTop: `1px solid ${theme.palette.divider}` },
  [theme.breakpoints.down('sm')]: { gridTemplateColumns: 'minmax(0, 1fr)' },
}))

const SliderLine = styled('div')(({ theme }) => ({
  display: 'flex',
  // The value stands beside the slider's own line, not between that and the numbers below it.
  alignItems: 'flex-start',
  gap: theme.spacing(3),
  paddingLeft: theme.spacing(2),
  '& output': { minWidth: '8ch', textAlign: 'right', font: '14px/30px var(--cv-mono)' },
  '@media (pointer: coarse)': { '& output': { lineHeight: '44px' } },
}))
