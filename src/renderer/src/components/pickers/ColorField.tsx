/*
 * Edits a colour in two ways, as a text and through the system's picker. Typing changes only the
 * draft, which is committed when the field is left or Enter is pressed. The picker changes the
 * draft and a pick of its own, which is committed once it has rested. Both ways and the reset
 * button end in the same commit, which drops the pick, puts the draft back on the value and
 * reports a colour that differs.
 */
import RestartAlt from '@mui/icons-material/RestartAlt'
import IconButton from '@mui/material/IconButton'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Tooltip from '@mui/material/Tooltip'
import { useEffect, useRef, useState } from 'react'
import { toHex6 } from './toHex6'
import { useDraft } from './useDraft'

export interface ColorFieldProps {
  label: string
  /** Any colour that a style sheet takes; nothing stands for the default. */
  value: string | undefined
  onCommit: (color: string | undefined) => void
  placeholder?: string | undefined
}

/**
 * Counted from the latest pick, not from the first.
 */
const PICKING_MS = 250
const MAX_COLOR_TEXT = 64

export function ColorField({ label, value, onCommit, placeholder = 'Default' }: ColorFieldProps) {
  const [text, type] = useDraft(value, shownColor)
  const [picked, setPicked] = usePicked(value, (color) => commit(color))

  // Dropping the pick also ends its timer, so a colour committed by Enter isn't followed by an
  // older pick.
  function commit(color: string | undefined) {
    setPicked(undefined)
    type(shownColor(value))
    // Leaving the field untouched, or after Enter once the new value has arrived, reports nothing.
    if (color !== value) onCommit(color)
  }
  // Blank text becomes undefined, the default, and " red " is committed as "red".
  const commitText = () => commit(text.trim().slice(0, MAX_COLOR_TEXT) || undefined)

  return (
    <Line>
      <Swatch
        type="color"
        aria-label={`${label} picker`}
        data-empty={value === undefined && picked === undefined}
        // While a colour is being picked the swatch has to keep it: the open picker follows the swatch.
        value={picked ?? toHex6(value)}
        onChange={({ target }) => {
          type(target.value)
          setPicked(target.value)
        }}
      />
      <TextField
        size="small"
        fullWidth
        label={label}
        value={text}
        placeholder={placeholder}
        onChange={({ target }) => type(target.value)}
        onBlur={commitText}
        onKeyDown={({ key }) => {
          if (key === 'Enter') commitText()
        }}
        slotProps={{ htmlInput: { autoComplete: 'off', spellCheck: false }, inputLabel: { shrink: true } }}
      />
      <Tooltip title={`Reset ${label.toLowerCase()}`}>
        <span>
          <IconButton
            size="small"
            aria-label={`Reset ${label}`}
            disabled={value === undefined}
            onClick={() => commit(undefined)}
          >
            <RestartAlt fontSize="small" />
          </IconButton>
        </span>
      </Tooltip>
    </Line>
  )
}

/** The colour in the system's picker, until the hand has rested on it. It is dropped when the field goes. */
function usePicked(value: string | undefined, onRest: (color: string) => void) {
  // Keeps the value that the pick was made over, to notice when another one arrives.
  const [picked, setPicked] = useState<{ color: string; over: string | undefined }>()
  const latestOnRest = useRef(onRest)
  // The callback is new with each render and closes over that render's value. Through the ref the
  // timer calls the latest one, and a render alone doesn't restart the wait.
  useEffect(() => {
    latestOnRest.current = onRest
  })
  useEffect(() => {
    if (!picked) return undefined
    const timer = setTimeout(() => latestOnRest.current(picked.color), PICKING_MS)
    // Each pick clears the timer of the one before: picks at 0, 100 and 200 ms give a single
    // commit at about 450 ms.
    return () => clearTimeout(timer)
  }, [picked])
  // Another value has come meanwhile, by an undo for one: it stands.
  const isCurrent = picked?.over === value
  // Set while rendering, so React renders again at once. It can't loop, as the next pass has no
  // pick.
  if (picked && !isCurrent) setPicked(undefined)
  // A new object each time, so picking the same colour again restarts the wait as well.
  const set = (color: string | undefined) => setPicked(color === undefined ? undefined : { color, over: value })
  return [isCurrent ? picked?.color : undefined, set] as const
}

const shownColor = (value: string | undefined): string => value ?? ''

const Line = styled('div')(({ theme }) => ({ display: 'flex', alignItems: 'center', gap: theme.spacing(0.75) }))

/**
 * A red diagonal 2 px wide, from 1 px before the middle to 1 px after it.
 */
const NO_COLOR =
  'linear-gradient(to top right, transparent calc(50% - 1px), #ff4d5e calc(50% - 1px) calc(50% + 1px), transparent 0)'

/**
 * The diagonal is the input's background: it shows because the browser's own swatch turns
 * transparent while data-empty is set.
 */
const Swatch = styled('input')(({ theme }) => ({
  flexShrink: 0,
  width: 34,
  height: 34,
  padding: 0,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: 'none',
  cursor: 'pointer',
  '&::-webkit-color-swatch-wrapper': { padding: 3 },
  '&::-webkit-color-swatch': { border: 'none', borderRadius: Number(theme.shape.borderRadius) / 2 },
  '&[data-empty=true]': { background: NO_COLOR },
  '&[data-empty=true]::-webkit-color-swatch': { opacity: 0 },
  '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 1 },
}))
