import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { ioId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useHasParam, useString } from '../../state/selectors'
import { sourceGroupSize, stereoPartner } from './patching'

interface SourceModeSelectProps {
  group: string
  index: number
  /** Lower for a mouse, and without the line that names the pair. */
  compact?: boolean
}

const MODES = [
  { mode: 'M', label: 'Mono' },
  { mode: 'ST', label: 'Stereo' },
  { mode: 'M/S', label: 'M/S' },
] as const

/** Whether an input stands alone or is half of a stereo source. Every channel patched to either half follows. */
export function SourceModeSelect({ group, index, compact = false }: SourceModeSelectProps) {
  const key = paramKey(ioId('in', group, index), P.ioMode)
  const exists = useHasParam(key)
  const mode = useString(key, 'M').toUpperCase()
  const canWrite = useCanWrite(key)
  const count = useConsoleStore(({ topology }) => sourceGroupSize(group, topology))
  const partner = stereoPartner(index, count)
  if (!exists || group === 'OFF' || group.startsWith('$')) return null

  function choose(next: string | null) {
    if (next === null) return // the pressed one again
    const halves = partner === undefined ? [index] : [index, partner]
    void consoleService.setMany(
      halves.map((half) => ({ key: paramKey(ioId('in', group, half), P.ioMode), value: next })),
    )
  }

  return (
    <div>
      <Modes
        exclusive
        value={mode}
        disabled={!canWrite}
        onChange={(_, next: string | null) => choose(next)}
        aria-label={`${group} ${index} input mode`}
        data-compact={compact}
      >
        {MODES.map(({ mode, label }) => (
          <ToggleButton key={mode} value={mode} disabled={!canWrite || (mode !== 'M' && partner === undefined)}>
            {label}
          </ToggleButton>
        ))}
      </Modes>
      {!compact && partner !== undefined && (
        <Typography variant="caption" component="p" color="textSecondary">
          {pairText(group, Math.min(index, partner), mode)}
        </Typography>
      )}
    </div>
  )
}

function pairText(group: string, first: number, mode: string): string {
  const pair = `${group} ${first} + ${first + 1}`
  return mode === 'M' ? `Stereo pairs ${pair}` : `${pair} as one ${mode === 'ST' ? 'stereo' : 'mid/side'} source`
}

const Modes = styled(ToggleButtonGroup)({
  '@media (pointer: fine)': { '&[data-compact=true] .MuiToggleButton-root': { minHeight: 36 } },
})
