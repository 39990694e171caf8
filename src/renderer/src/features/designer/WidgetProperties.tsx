/*
 * Shows the settings that belong to one kind of widget and writes the changes to the layout editor
 * store. WidgetProperties picks the entry for the widget's type from a table; the entry renders
 * its fields and calls change with what was set. That goes through setFields to assignOrRemove,
 * which works on the widget inside the store's update. Setting a field to undefined removes it, so
 * optional fields pass undefined on purpose, while required ones hold it back.
 */
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { isStripId, type StripId } from '../../../../shared/domain/entities'
import { isMetered, METERED_KINDS } from '../../../../shared/domain/meters'
import { type ParamKey, splitParamKey } from '../../../../shared/domain/params'
import type { LayoutPage, Widget, WidgetOf, WidgetType } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { DraftTextField } from '../../components/pickers/DraftTextField'
import { ParamKeyPicker } from '../../components/pickers/ParamKeyPicker'
import { StripPicker } from '../../components/pickers/StripPicker'
import { useLayoutEditor } from '../../state/layoutStore'
import { ActionEditor } from './ActionEditor'
import { AskField } from './AskField'
import { ImageEditor } from './ImageEditor'
import { PagePicker } from './PagePicker'
import { RoutePicker } from './RoutePicker'
import { ScenePicker } from './ScenePicker'
import { SwitchField } from './SwitchField'

/**
 * Shared by the labels of the three button kinds that have one and by the title of a container.
 */
const MAX_LABEL = 64

/**
 * Ties the widget and the fields that may be changed to one kind, so that an entry can't set a
 * field its widget doesn't have.
 */
interface FieldsProps<Type extends WidgetType> {
  widget: WidgetOf<Type>
  pages: readonly LayoutPage[]
  /** One step. A field that is set to nothing goes. */
  change: (fields: { [Field in keyof WidgetOf<Type>]?: WidgetOf<Type>[Field] | undefined }) => void
}

/**
 * Demands an entry for each widget type: a new type without one fails to compile.
 */
type Fields = { [Type in WidgetType]: (props: FieldsProps<Type>) => ReactNode }

/** What each kind of widget lets its designer set. */
const FIELDS: Fields = {
  // The binding and the meter strip go into one change, so a single undo takes both back. A stored
  // meter strip that isn't metered is shown as none, but stays in the widget until another choice
  // is made or the binding moves it.
  fader: ({ widget, change }) => (
    <>
      <ParamKeyPicker
        label="Controls parameter"
        filter="level"
        value={widget.binding}
        onChange={(binding) => change({ binding, meterStrip: meterFor(widget, binding) })}
      />
      <StripPicker
        label="Meter"
        allowNone
        kinds={METERED_KINDS}
        value={widget.meterStrip && isMetered(widget.meterStrip) ? widget.meterStrip : undefined}
        onChange={(meterStrip) => change({ meterStrip })}
      />
      <Orientation value={widget.orientation} onChange={(orientation) => change({ orientation })} />
      <SwitchField
        label="Show label & value"
        state={widget.showLabel}
        onChange={(showLabel) => change({ showLabel })}
      />
      <SwitchField label="Show scale" state={widget.showScale} onChange={(showScale) => change({ showScale })} />
    </>
  ),
  // A meter needs a strip, so an undefined choice is dropped instead of removing the field. The
  // mute and solo buttons do the same.
  meter: ({ widget, change }) => (
    <>
      <StripPicker
        label="Strip"
        kinds={METERED_KINDS}
        value={widget.strip}
        onChange={(strip) => strip && change({ strip })}
      />
      <ChoiceField
        label="Signal"
        value={widget.signal}
        choices={[
          { value: 'level', label: 'Level' },
          { value: 'gateGr', label: 'Gate gain reduction' },
          { value: 'dynGr', label: 'Dynamics gain reduction' },
        ]}
        onChange={(signal) => change({ signal })}
      />
      <Orientation value={widget.orientation} onChange={(orientation) => change({ orientation })} />
      <SwitchField label="Stereo" state={widget.stereo} onChange={(stereo) => change({ stereo })} />
      <SwitchField label="Peak hold" state={widget.peakHold} onChange={(peakHold) => change({ peakHold })} />
    </>
  ),
  // The label is passed on even when empty, so the field stays on the widget as "", unlike the
  // optional label of a scene button.
  button: ({ widget, pages, change }) => (
    <>
      <DraftTextField
        label="Label"
        value={widget.label}
        maxLength={MAX_LABEL}
        onCommit={(label) => change({ label })}
      />
      <ActionEditor action={widget.action} pages={pages} onChange={(action) => change({ action })} />
    </>
  ),
  muteButton: ({ widget, change }) => (
    <StripPicker label="Strip" value={widget.strip} onChange={(strip) => strip && change({ strip })} />
  ),
  soloButton: ({ widget, change }) => (
    <StripPicker label="Strip" value={widget.strip} onChange={(strip) => strip && change({ strip })} />
  ),
  // The text field is hidden while a strip is chosen, but the text itself is left alone and comes
  // back once the strip is cleared.
  label: ({ widget, change }) => (
    <>
      <StripPicker label="Show strip name" allowNone value={widget.strip} onChange={(strip) => change({ strip })} />
      {!widget.strip && (
        <DraftTextField label="Text" value={widget.text} maxLength={256} onCommit={(text) => change({ text })} />
      )}
    </>
  ),
  // The limit is far above that of a label, as this holds whole paragraphs, and Enter alone is
  // needed for line breaks.
  text: ({ widget, change }) => (
    <DraftTextField
      label="Text"
      value={widget.text}
      multiline
      minRows={4}
      maxLength={10_000}
      hint="Ctrl/⌘+Enter to apply"
      onCommit={(text) => change({ text })}
    />
  ),
  image: ({ widget, change }) => <ImageEditor widget={widget} onChange={change} />,
  // An emptied label is removed, which brings the placeholder back. The scene id is different: ""
  // is a value of its own there, meaning no scene.
  sceneButton: ({ widget, change }) => (
    <>
      <ScenePicker value={widget.sceneId} onChange={(sceneId) => change({ sceneId })} />
      <DraftTextField
        label="Label"
        value={widget.label ?? ''}
        placeholder="Scene name"
        maxLength={MAX_LABEL}
        onCommit={(label) => change({ label: label || undefined })}
      />
      <AskField state={widget.confirm} onChange={(confirm) => change({ confirm })} />
    </>
  ),
  // The target is replaced as a whole, because each kind has its own field. Switching to a page
  // starts with the first page, or "" if there is none; switching to a screen starts with
  // "/mixer". The previous page or route is not remembered.
  navButton: ({ widget: { label, target }, pages, change }) => (
    <>
      <DraftTextField label="Label" value={label} maxLength={MAX_LABEL} onCommit={(text) => change({ label: text })} />
      <ChoiceField
        label="Target"
        value={target.kind}
        choices={[
          { value: 'page', label: 'Layout page' },
          { value: 'route', label: 'App screen' },
        ]}
        onChange={(kind) =>
          change({ target: kind === 'page' ? { kind, pageId: pages[0]?.id ?? '' } : { kind, route: '/mixer' } })
        }
      />
      {target.kind === 'page' ? (
        <PagePicker
          pages={pages}
          value={target.pageId}
          onChange={(pageId) => change({ target: { kind: 'page', pageId } })}
        />
      ) : (
        <RoutePicker value={target.route} onChange={(route) => change({ target: { kind: 'route', route } })} />
      )}
    </>
  ),
  container: ({ widget, change }) => (
    <DraftTextField
      label="Title"
      value={widget.title ?? ''}
      maxLength={MAX_LABEL}
      onCommit={(title) => change({ title: title || undefined })}
    />
  ),
  // The source is optional, so choosing none passes undefined and removes the field.
  rta: ({ widget, change }) => (
    <>
      <StripPicker
        label="Point the RTA at (optional)"
        allowNone
        kinds={METERED_KINDS}
        value={widget.source}
        onChange={(source) => change({ source })}
      />
      <Hint>
        When set, opening the page points the console's single RTA at this strip. Otherwise it shows whatever the RTA is
        analysing.
      </Hint>
      <SwitchField label="Peak hold" state={widget.peakHold} onChange={(peakHold) => change({ peakHold })} />
      <SwitchField label="Grid" state={widget.grid} onChange={(grid) => change({ grid })} />
    </>
  ),
  spacer: () => <Hint>Spacers reserve empty space. Give one a background to use it as a coloured panel.</Hint>,
}

/** The meter beside a fader goes on to the fader's new strip, unless it showed another one. */
function meterFor({ binding, meterStrip }: WidgetOf<'fader'>, next: ParamKey): StripId | undefined {
  // With the binding and the meter both on strip A, a new binding on strip B moves the meter to B.
  // A meter on C stays on C, and a fader without a meter gets none. If the new parameter belongs
  // to something that isn't a strip, the meter stays where it was.
  const { entity } = splitParamKey(next)
  return meterStrip === splitParamKey(binding).entity && isStripId(entity) ? entity : meterStrip
}

export function WidgetProperties({ widget, pages }: { widget: Widget; pages: readonly LayoutPage[] }) {
  // The table has the fields for each kind; the compiler can't follow a widget of any kind to its own.
  const Own = FIELDS[widget.type] as (props: FieldsProps<WidgetType>) => ReactNode
  // Rendered as a component, so the entries must keep their identity. Were the table built during
  // a render, React would take each entry for a new component and remount the fields, losing what
  // is being typed.
  return <Own widget={widget} pages={pages} change={(fields) => setFields([widget.id], fields)} />
}

/** Sets fields of widgets as one step. */
export function setFields(ids: readonly string[], fields: Record<string, unknown>): void {
  // One updateWidgets call covers all the ids; a call for each widget would split the edit into
  // several steps.
  useLayoutEditor.getState().updateWidgets(ids, (widget) => assignOrRemove(widget, fields))
}

/** A field that is set to nothing goes, so that its default applies again. */
export function assignOrRemove(target: object, fields: Record<string, unknown>): void {
  // Changes the target in place and only at the top level: an object given as a value replaces the
  // old one and isn't merged with it. Fields that are not mentioned stay as they are.
  for (const [field, value] of Object.entries(fields)) {
    // Only undefined removes a field. Values such as false, 0 and "" are stored, so a switch can
    // be turned off and a label left empty.
    if (value === undefined) Reflect.deleteProperty(target, field)
    else Reflect.set(target, field, value)
  }
}

/**
 * Taken from the fader but used for the meter as well, so both kinds must allow the same values.
 */
type OrientationValue = WidgetOf<'fader'>['orientation']

/**
 * The props are spread last and supply the value and the handler; the parent keeps the state.
 */
const Orientation = (props: { value: OrientationValue; onChange: (value: OrientationValue) => void }) => (
  <ChoiceField
    label="Orientation"
    choices={[
      { value: 'vertical', label: 'Vertical' },
      { value: 'horizontal', label: 'Horizontal' },
    ]}
    {...props}
  />
)

const Hint = ({ children }: { children: ReactNode }) => (
  <Typography variant="caption" color="textSecondary">
    {children}
  </Typography>
)
