/*
 * Renders the form for one key: its action, what that action is done to, a label and a colour. The
 * parent owns the key: an edit sends a complete new key through `onChange`, and the form shows it
 * once it comes back as `keyDef`. A change of kind goes through `defaultAction`, which supplies a
 * target that fits, and `TargetFields` then shows the field for that target. The form itself
 * remembers the action it began with, to find a strip again that a later kind has dropped.
 */
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { type ReactElement, useId, useState } from 'react'
import type { StreamDeckAction, StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { KEY_COLORS } from '../../../../shared/streamdeck/keyColors'
import { ChoiceField } from '../controls/ChoiceField'
import { ColorSwatch } from '../pickers/ColorSwatch'
import { ParamKeyPicker } from '../pickers/ParamKeyPicker'
import { SetParamFields } from '../pickers/SetParamFields'
import { StripPicker } from '../pickers/StripPicker'
import { usePickedColor } from '../pickers/usePickedColor'
import { FxSlotPicker } from './FxSlotPicker'
import { ACTIONS, defaultAction, type KeyKind, stripOf } from './keyKinds'
import { MuteGroupPicker } from './MuteGroupPicker'

interface KeyEditorProps {
  /** Nothing for an empty key. */
  keyDef: StreamDeckKey | undefined
  /** Those that a key can lead to. */
  pages?: readonly { name: string }[] | undefined
  /** Gets the whole key after each change, and nothing when it was cleared. */
  onChange: (key: StreamDeckKey | undefined) => void
  /**
   * Without it there is no Test button; with it the button still stays disabled while the action
   * is `none`.
   */
  onTest?: (() => void) | undefined
  /**
   * Locks the fields and the clear button, but not Test.
   */
  disabled?: boolean | undefined
  /** All of them when left out. */
  kinds?: readonly KeyKind[] | undefined
  clearLabel?: string | undefined
}

/**
 * `next`, `prev`, or the index of a page counted from zero: the choice with value 2 reads "Page
 * 3".
 */
type PageTarget = Extract<StreamDeckAction, { kind: 'page' }>['target']

/**
 * The choices keep this order whatever the order in `kinds`, which only filters them.
 */
const ALL_KINDS = Object.keys(ACTIONS) as KeyKind[]
const LABEL_MAX = 32

/** The form of one key. Give it a `key` of its own for each key that it edits: its fields keep what is typed. */
export function KeyEditor(props: KeyEditorProps) {
  const { keyDef, pages = [], onChange, onTest, disabled = false, kinds = ALL_KINDS, clearLabel = 'Clear key' } = props
  // An empty key is shown as one that does nothing. The parent hears of this action only with the
  // first edit.
  const action = keyDef?.action ?? { kind: 'none' }
  // The action at mount; later renders don't replace it. If the key began as a mute of ch.5 and
  // goes to `scene` and then to `solo`, the scene action has no strip, so `defaultAction` gets
  // this one and returns to ch.5 instead of ch.1.
  const [begun] = useState(action)
  // The order of the spreads matters: `action` fills in for an empty key, the stored key comes
  // next, and the change wins. A label typed on an empty key thus gives a key with the action
  // `none` and that label.
  const change = (changed: Partial<StreamDeckKey>) => onChange({ action, ...keyDef, ...changed })
  // Removes the field from the key altogether, rather than storing an empty text or undefined in
  // it.
  const drop = (field: 'label' | 'color') => {
    const { [field]: _, ...rest } = keyDef ?? { action }
    onChange(rest)
  }
  return (
    <Form>
      <ChoiceField
        label="Action"
        value={action.kind}
        choices={ALL_KINDS.filter((kind) => kinds.includes(kind)).map((kind) => ({
          value: kind,
          label: ACTIONS[kind].label,
        }))}
        onChange={(kind) => {
          const { label, ...look } = keyDef ?? { action }
          // The first layout labels its page keys. Nobody would expect a cue behind that.
          const isOwn = label !== undefined && (action.kind !== 'page' || label !== 'NEXT PAGE')
          // `look` still holds the old action, so the new one has to come last. The colour
          // survives the change of kind.
          onChange({
            ...look,
            ...(isOwn && { label }),
            action: defaultAction(kind, stripOf(action) ? action : begun),
          })
        }}
        helperText={ACTIONS[action.kind].hint}
        disabled={disabled}
      />
      <TargetFields
        action={action}
        pages={pages}
        onChange={(changed) => change({ action: changed })}
        disabled={disabled}
      />
      <TextField
        fullWidth
        label="Label (optional)"
        value={keyDef?.label ?? ''}
        onChange={({ target }) => (target.value === '' ? drop('label') : change({ label: target.value }))}
        helperText="Leave empty to show the strip name or a default"
        disabled={disabled}
        slotProps={{ htmlInput: { maxLength: LABEL_MAX, autoComplete: 'off', spellCheck: false } }}
      />
      <ColorLine
        color={keyDef?.color}
        onPick={(color) => change({ color })}
        onReset={() => drop('color')}
        disabled={disabled}
      />
      <Line>
        {onTest && (
          <BigButton size="medium" variant="outlined" disabled={action.kind === 'none'} onClick={onTest}>
            Test
          </BigButton>
        )}
        <BigButton
          size="medium"
          color="error"
          // Its neighbour is chosen then, with this button in the same place.
          data-once
          disabled={disabled || !keyDef}
          onClick={() => onChange(undefined)}
        >
          {clearLabel}
        </BigButton>
      </Line>
    </Form>
  )
}

interface TargetFieldsProps {
  action: StreamDeckAction
  pages: readonly { name: string }[]
  /**
   * Gets the whole action, not just the changed field: the cases spread the old action first,
   * which keeps its kind.
   */
  onChange: (action: StreamDeckAction) => void
  disabled: boolean
}

/** What the action is done to. */
function TargetFields({ action, pages, onChange, disabled }: TargetFieldsProps): ReactElement | null {
  // There is no default case: with strict null checks, a new kind without a case here fails to
  // compile.
  switch (action.kind) {
    case 'mute':
    case 'solo':
      // A report without a strip is ignored, so the key keeps the one it had.
      return (
        <StripPicker
          disabled={disabled}
          label="Strip"
          value={action.strip}
          onChange={(strip) => strip && onChange({ ...action, strip })}
        />
      )
    case 'muteGroup':
      return (
        <MuteGroupPicker
          value={action.group}
          onChange={(group) => onChange({ ...action, group })}
          disabled={disabled}
        />
      )
    case 'toggle':
    case 'momentary':
      return (
        <ParamKeyPicker
          disabled={disabled}
          label="Switch parameter"
          filter="bool"
          value={action.key}
          onChange={(key) => onChange({ ...action, key })}
        />
      )
    case 'set':
      return (
        <SetParamFields change={action} onChange={(change) => onChange({ ...action, ...change })} disabled={disabled} />
      )
    case 'tap':
      return <FxSlotPicker value={action.slot} onChange={(slot) => onChange({ ...action, slot })} disabled={disabled} />
    case 'scene':
      return (
        <ChoiceField
          label="Command"
          value={action.command}
          choices={[
            { value: 'prev', label: 'PREV (load previous)' },
            { value: 'go', label: 'GO (reload current)' },
            { value: 'next', label: 'NEXT (load next)' },
          ]}
          onChange={(command) => onChange({ ...action, command })}
          disabled={disabled}
        />
      )
    case 'page':
      return (
        <ChoiceField<PageTarget>
          label="Go to"
          value={action.target}
          choices={[
            { value: 'next', label: 'Next page' },
            { value: 'prev', label: 'Previous page' },
            ...pages.map(({ name }, page) => ({ value: page, label: pageLabel(page + 1, name) })),
          ]}
          onChange={(target) => onChange({ ...action, target })}
          disabled={disabled}
        />
      )
    case 'none':
      return null
  }
}

interface ColorLineProps {
  color: string | undefined
  onPick: (color: string) => void
  onReset: () => void
  disabled: boolean
}

/**
 * The swatch prefers the colour being picked, then the stored one, then the idle colour, since a
 * colour input can't be blank. The idle colour is only shown, not stored, so the reset button
 * stays disabled with it.
 */
function ColorLine({ color, onPick, onReset, disabled }: ColorLineProps) {
  const [picked, setPicked] = usePickedColor(color, onPick)
  const id = useId()
  return (
    <Line>
      <label htmlFor={id}>Colour</label>
      <ColorSwatch
        id={id}
        type="color"
        value={picked ?? color ?? KEY_COLORS.idle}
        onChange={({ target }) => setPicked(target.value)}
        disabled={disabled}
      />
      <Button size="medium" disabled={disabled || !color} onClick={onReset}>
        Default colour
      </Button>
    </Line>
  )
}

const Form = styled('div')(({ theme }) => ({ display: 'flex', flexDirection: 'column', gap: theme.spacing(2) }))

/**
 * The automatic margin pushes the last child to the right edge, so the clear button stays there
 * even when there is no Test button.
 */
const Line = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  '& > :last-child': { marginLeft: 'auto' },
  '& label': { fontSize: 14 },
}))

const BigButton = styled(Button)({ minHeight: 44 })

/**
 * Avoids doubled names: page 3 named "Page 3" stays "Page 3", while one named "Band" becomes "Page
 * 3 · Band".
 */
const pageLabel = (number: number, name: string) => (name === `Page ${number}` ? name : `Page ${number} · ${name}`)
