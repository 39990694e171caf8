/*
 * Edits the look of widgets: colours, font, alignment, border and opacity. Every control reports a
 * patch with just the field it changed, and undefined in a patch means that the field should be
 * removed. The parent applies the patch and passes the new style back in; only the opacity slider
 * holds a value of its own, while it is being dragged.
 */
import FormatAlignCenterIcon from '@mui/icons-material/FormatAlignCenter'
import FormatAlignLeftIcon from '@mui/icons-material/FormatAlignLeft'
import FormatAlignRightIcon from '@mui/icons-material/FormatAlignRight'
import Button from '@mui/material/Button'
import Slider from '@mui/material/Slider'
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { useState } from 'react'
import type { WidgetStyle } from '../../../../shared/schemas/layout'
import { type Choice, ChoiceField } from '../../components/controls/ChoiceField'
import { NumberField } from '../../components/pickers/NumberField'
import { ColorField } from './ColorField'
import { Row, Section } from './Section'

/** An absent value removes its field: the widget's default applies again. */
type StylePatch = { [Field in keyof WidgetStyle]?: WidgetStyle[Field] | undefined }

interface StyleEditorProps {
  style: WidgetStyle
  /**
   * Gets one field at a time. With several widgets selected, their other fields may differ, and a
   * full style would overwrite them.
   */
  onPatch: (patch: StylePatch) => void
  onReset: () => void
}

/**
 * Each entry is shown in its own typeface. The empty value stands for the theme's font, and its
 * fontFamily becomes undefined so that no empty font name is set.
 */
const FONT_FAMILIES: readonly Choice<string>[] = [
  ['Theme default', ''],
  ['Inter', 'Inter, system-ui, sans-serif'],
  ['Roboto Mono', '"Roboto Mono", ui-monospace, monospace'],
  ['System UI', 'system-ui, sans-serif'],
  ['Arial', 'Arial, Helvetica, sans-serif'],
  ['Helvetica', '"Helvetica Neue", Helvetica, sans-serif'],
  ['Georgia', 'Georgia, serif'],
  ['Courier New', '"Courier New", monospace'],
  ['Impact', 'Impact, "Arial Black", sans-serif'],
].map(([label = '', value = '']) => ({ label, value, style: { fontFamily: value || undefined } }))

/**
 * Kept as strings because the choice field works with strings, with "" for no weight; the editor
 * converts them to numbers and back.
 */
const WEIGHTS: readonly Choice<string>[] = [
  { value: '', label: 'Auto' },
  { value: '400', label: 'Regular' },
  { value: '500', label: 'Medium' },
  { value: '600', label: 'Semibold' },
  { value: '700', label: 'Bold' },
]

const ALIGNMENTS = [
  ['left', <FormatAlignLeftIcon key="left" />],
  ['center', <FormatAlignCenterIcon key="center" />],
  ['right', <FormatAlignRightIcon key="right" />],
] as const

/**
 * Reset is enabled by the number of keys in the style, so cleared fields must really be deleted: a
 * key left behind with undefined would keep the button active. Choosing Auto as weight gives
 * Number("") = 0, which turns into undefined, while "700" becomes 700. Pressing the active
 * alignment again yields null from the exclusive group, and that too removes the field.
 */
export function StyleEditor({ style, onPatch, onReset }: StyleEditorProps) {
  const { fontFamily = '', fontWeight, textAlign } = style
  // True for a font that is not in the list. It is added as a last choice under its own name, so
  // that the field can show it. A missing font counts as "", which matches the theme default.
  const isOwnFont = !FONT_FAMILIES.some(({ value }) => value === fontFamily)
  const ownFont = { value: fontFamily, label: fontFamily, style: { fontFamily } }
  return (
    <Section
      title="Style"
      action={
        <Button size="small" disabled={Object.keys(style).length === 0} onClick={onReset}>
          Reset
        </Button>
      }
    >
      <ColorField label="Background" value={style.background} onCommit={(background) => onPatch({ background })} />
      <ColorField label="Text colour" value={style.foreground} onCommit={(foreground) => onPatch({ foreground })} />
      <ColorField label="Accent" value={style.accent} onCommit={(accent) => onPatch({ accent })} />
      <ChoiceField
        label="Font"
        value={fontFamily}
        choices={isOwnFont ? [...FONT_FAMILIES, ownFont] : FONT_FAMILIES}
        onChange={(font) => onPatch({ fontFamily: font || undefined })}
      />
      <Row>
        <NumberField
          label="Font size"
          value={style.fontSize}
          min={6}
          max={200}
          optional
          placeholder="Auto"
          onCommit={(fontSize) => onPatch({ fontSize })}
        />
        <ChoiceField
          label="Weight"
          value={String(fontWeight ?? '')}
          choices={WEIGHTS}
          onChange={(weight) => onPatch({ fontWeight: (Number(weight) || undefined) as WidgetStyle['fontWeight'] })}
        />
      </Row>
      <Line>
        Alignment
        <ToggleButtonGroup
          exclusive
          size="small"
          aria-label="Text alignment"
          value={textAlign ?? null}
          onChange={(_, align: WidgetStyle['textAlign'] | null) => onPatch({ textAlign: align ?? undefined })}
        >
          {ALIGNMENTS.map(([align, icon]) => (
            <ToggleButton key={align} value={align} aria-label={`Align ${align}`}>
              {icon}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      </Line>
      <Row>
        <NumberField
          label="Radius"
          value={style.borderRadius}
          min={0}
          max={64}
          optional
          placeholder="Auto"
          onCommit={(borderRadius) => onPatch({ borderRadius })}
        />
        <NumberField
          label="Border"
          value={style.borderWidth}
          min={0}
          max={16}
          optional
          placeholder="Auto"
          onCommit={(borderWidth) => onPatch({ borderWidth })}
        />
      </Row>
      <ColorField
        label="Border colour"
        value={style.borderColor}
        onCommit={(borderColor) => onPatch({ borderColor })}
      />
      <Opacity
        value={style.opacity ?? 1}
        onCommit={(opacity) => onPatch({ opacity: opacity === 1 ? undefined : opacity })}
      />
    </Section>
  )
}

/** Shows where the hand is, and changes the widgets once it lets go. */
function Opacity({ value, onCommit }: { value: number; onCommit: (opacity: number) => void }) {
  // Undefined except during a drag. The fallback uses ??, so a drag to 0 shows as 0% and doesn't
  // jump back to the stored value.
  const [dragged, setDragged] = useState<number>()
  // Shown as a rounded percentage because of floating point: 0.55 × 100 gives slightly more than
  // 55.
  const shown = dragged ?? value
  return (
    <div>
      <Line>Opacity {Math.round(shown * 100)}%</Line>
      <Slider
        size="small"
        aria-label="Opacity"
        min={0}
        max={1}
        step={0.05}
        value={shown}
        onChange={(_, next) => setDragged(next as number)}
        onChangeCommitted={(_, next) => {
          // Cleared on release, so the slider follows the prop again. Going back to the starting
          // value commits nothing, and a commit of 1 removes the field, since a style without
          // opacity is shown as 1.
          setDragged(undefined)
          if (next !== value) onCommit(next as number)
        }}
        sx={{ display: 'block', mx: 1, width: 'calc(100% - 16px)' }}
      />
    </div>
  )
}

const Line = styled('div')({ display: 'flex', alignItems: 'center', justifyContent: 'space-between', fontSize: 14 })
