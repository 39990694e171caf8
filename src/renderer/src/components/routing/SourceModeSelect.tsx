/*
 * Lets an input be set to mono, stereo or mid/side together with its partner. The mode shown is
 * read from the store for this input, and a choice is written to both halves at once. Going from
 * mono to a pair first passes mayJoin, which looks up the strips that the partner feeds and asks
 * before they get both signals.
 */
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { ioId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { sourceGroupSize } from '../../../../shared/domain/sourceGroups'
import { consoleService } from '../../services/consoleService'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useCanWrite, useHasParam, useString } from '../../state/selectors'
import { confirm } from '../controls/confirm'
import { fedBy, stereoPartner } from './patching'

interface SourceModeSelectProps {
  group: string
  index: number
  /** Lower for a mouse, and with the pair on the key instead of on a line below. */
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
  // Upper case so that it matches a mode in MODES; an input without a value counts as mono.
  const mode = useString(key, 'M').toUpperCase()
  const canWrite = useCanWrite(key)
  const count = useConsoleStore(({ topology }) => sourceGroupSize(group, topology))
  // Undefined where the input has no partner. Stereo and M/S are then disabled, and a choice is
  // written to this input alone.
  const partner = stereoPartner(index, count)
  // Comes after the hooks, whose order must not change between renders.
  if (!exists || group === 'OFF' || group.startsWith('$')) return null

  async function choose(next: string | null) {
    if (next === null) return // the pressed one again
    // Asked only when leaving mono, since otherwise the input is already in a paired mode. A
    // refusal writes nothing, and the buttons go on showing the stored mode.
    if (mode === 'M' && partner !== undefined && !(await mayJoin(group, index, partner))) return
    // Both halves go out in one call with the same mode, also on the way back to mono.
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
        onChange={(_, next: string | null) => void choose(next)}
        aria-label={`${group} ${index} input mode`}
        data-compact={compact}
      >
        {MODES.map(({ mode, label }) => (
          <ToggleButton key={mode} value={mode} disabled={!canWrite || (mode !== 'M' && partner === undefined)}>
            {label}
            {compact && mode === 'ST' && partner !== undefined && <small>{bothOf(index, partner)}</small>}
          </ToggleButton>
        ))}
      </Modes>
      {!compact && partner !== undefined && (
        <Typography variant="caption" component="p" color="textSecondary">
          {pairText(`${group} ${bothOf(index, partner)}`, mode)}
        </Typography>
      )}
    </div>
  )
}

/** Asks before a microphone that plays on another strip becomes half of this pair. */
async function mayJoin(group: string, index: number, neighbour: number): Promise<boolean> {
  // Reads the store at the moment of the call instead of through a hook, so that isStillTrue can
  // run it again later and see new patching.
  const playersOf = (input: number) => {
    const { values } = useConsoleStore.getState()
    return fedBy(values, group, [input])
      .map((strip) => numberedName(values, strip))
      .join(', ')
  }
  // Only the neighbour's strips call for a question. This input's own strips are merely added to
  // the message.
  const [own, fed] = [playersOf(index), playersOf(neighbour)]
  if (!fed) return true
  return confirm({
    title: `Join ${group} ${bothOf(index, neighbour)}?`,
    // Whoever is muted on the one would be heard through the other.
    message: `${group} ${neighbour} feeds ${fed}, which then plays both.${own && ` So does ${own}.`}`,
    confirmLabel: 'Join',
    onDesk: true,
    // Compares the lists of names, so a changed patch or a renamed strip makes the question out of
    // date.
    isStillTrue: async () => playersOf(index) === own && playersOf(neighbour) === fed,
  })
}

/**
 * Puts the lower number first from whichever half it is called: 4 with partner 3 gives "3 + 4".
 */
const bothOf = (index: number, partner: number) => `${Math.min(index, partner)} + ${Math.max(index, partner)}`

/**
 * Mono says what the pair would be, the others what it is: "3 + 4 as one stereo source" for ST.
 */
function pairText(pair: string, mode: string): string {
  return mode === 'M' ? `Stereo pairs ${pair}` : `${pair} as one ${mode === 'ST' ? 'stereo' : 'mid/side'} source`
}

/**
 * The column puts the pair under the label on the key. The lower compact height applies only with
 * a fine pointer, so touch keeps the full one.
 */
const Modes = styled(ToggleButtonGroup)({
  '& .MuiToggleButton-root': { flexDirection: 'column', lineHeight: '16px' },
  '& small': { fontSize: 10, lineHeight: '12px', fontWeight: 400 },
  '@media (pointer: fine)': { '&[data-compact=true] .MuiToggleButton-root': { minHeight: 36 } },
})
