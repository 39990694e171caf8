/*
 * Draws buttons with a lamp that show one console parameter and write its other position when
 * pressed. The two panel switches work out the lamp, the caption and the value to write from the
 * current value and hand them to one shared button; the section switch draws a smaller button
 * itself. The components keep no state of their own: the value comes in through the state hooks,
 * and a press only asks the console service to change it.
 */
import { styled } from '@mui/material/styles'
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite, useString } from '../../state/selectors'
import { ignoreStrayKeys } from '../gestures/ignoreStrayKeys'

interface SwitchProps {
  param: ParamKey
  label: string
}

/** A switch between two texts, which are its positions. */
export function TwoWaySwitch({ param, label, options }: SwitchProps & { options: readonly string[] }) {
  // Only the first two texts count. A missing one becomes an empty string, so that toLowerCase
  // below still has a string to work on.
  const [first = '', second = ''] = options
  const value = useString(param, first)
  // Case is ignored: with the options Pre and Post, a value of POST lights the lamp and a press
  // writes Pre. Any value other than the second counts as the first position, so a press then
  // writes the second.
  const lit = value.toLowerCase() === second.toLowerCase()
  return <LitSwitch param={param} label={label} lit={lit} caption={value} onPress={lit ? first : second} />
}

export function OnOffSwitch({ param, label }: SwitchProps) {
  const lit = useBool(param)
  return <LitSwitch param={param} label={label} lit={lit} caption={lit ? 'ON' : 'OFF'} onPress={lit ? 0 : 1} />
}

/** Switches a whole section of the panel in or out. */
export function SectionSwitch({ param, label }: SwitchProps) {
  const lit = useBool(param)
  const canWrite = useCanWrite(param)
  return (
    <SmallKey
      type="button"
      aria-label={label}
      aria-pressed={lit}
      disabled={!canWrite}
      onKeyDown={ignoreStrayKeys}
      onClick={() => void consoleService.set(param, lit ? 0 : 1)}
    >
      <i />
      {lit ? 'ON' : 'OFF'}
    </SmallKey>
  )
}

/**
 * The lamp, the caption and the value to write must come from the same reading of the parameter,
 * or a press could write the position that is already set.
 */
interface LitSwitchProps extends SwitchProps {
  lit: boolean
  caption: string
  /** What a press writes. */
  onPress: string | number
}

function LitSwitch({ param, label, lit, caption, onPress }: LitSwitchProps) {
  const canWrite = useCanWrite(param)
  return (
    <Key
      type="button"
      aria-label={label}
      aria-pressed={lit}
      disabled={!canWrite}
      onKeyDown={ignoreStrayKeys}
      onClick={() => void consoleService.set(param, onPress)}
    >
      <i />
      {/* A long label may break after a slash too. */}
      <b>{label.replace('/', '/\u200b')}</b>
      <small>{caption}</small>
    </Key>
  )
}

const LAMP = '#ffd23f'

/**
 * The lamp is the empty i element. Its colour hangs on aria-pressed, so the attribute drives the
 * drawing as well as what a screen reader says.
 */
const Key = styled('button')(({ theme: { palette, shape, typography } }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 2,
  width: 72,
  minHeight: 48,
  padding: '6px 2px 4px',
  border: `1px solid ${palette.divider}`,
  borderRadius: shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  color: palette.text.primary,
  fontFamily: typography.fontFamily,
  cursor: 'pointer',
  '& i': { width: 24, height: 4, borderRadius: 2, background: '#5c5a52' },
  '&[aria-pressed=true] i': { background: LAMP, boxShadow: `0 0 6px ${LAMP}` },
  '& b': { fontSize: 10, lineHeight: '12px', textTransform: 'uppercase' },
  '& small': { font: '10px/12px var(--cv-mono)', color: palette.text.secondary },
  '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 2 },
  '&:disabled': { opacity: 0.5, cursor: 'default' },
}))

/**
 * The relative position anchors the ::after area, which takes presses 10 pixels beyond the key
 * above and below and 6 at either side; without it the area would be laid out against some
 * ancestor.
 */
const SmallKey = styled('button')(({ theme: { palette, shape } }) => ({
  position: 'relative',
  display: 'inline-flex',
  alignItems: 'center',
  gap: 4,
  height: 22,
  padding: '0 6px',
  border: `1px solid ${palette.divider}`,
  borderRadius: shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  color: palette.text.secondary,
  font: '700 10px var(--cv-mono)',
  cursor: 'pointer',
  // A finger needs more than what is drawn.
  '&::after': { content: '""', position: 'absolute', inset: '-10px -6px' },
  '& i': { width: 8, height: 8, borderRadius: 4, background: '#4a4a44' },
  '&[aria-pressed=true]': { color: palette.text.primary },
  '&[aria-pressed=true] i': { background: LAMP, boxShadow: `0 0 6px ${LAMP}` },
  '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 2 },
  '&:disabled': { opacity: 0.5, cursor: 'default' },
}))
