/*
 * Shows and edits the selected widgets. Arranging and styling work on the whole selection, while
 * name, position and properties appear only for a single widget. Edits go to the layout editor
 * store, partly by widget id and partly through actions that work on the store's own selection, so
 * the widgets passed in must be that selection. The joined ids serve as the key: when they change,
 * the whole inspector is mounted anew and its drafts are gone.
 */
import ContentCopyIcon from '@mui/icons-material/ContentCopy'
import DeleteIcon from '@mui/icons-material/Delete'
import LockIcon from '@mui/icons-material/Lock'
import LockOpenIcon from '@mui/icons-material/LockOpen'
import VisibilityIcon from '@mui/icons-material/Visibility'
import VisibilityOffIcon from '@mui/icons-material/VisibilityOff'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { LayoutPage, Rect, Widget } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { widgetDefinition } from '../../components/layout/widgetRegistry'
import { DraftTextField } from '../../components/pickers/DraftTextField'
import { NumberField } from '../../components/pickers/NumberField'
import { useLayoutEditor } from '../../state/layoutStore'
import { withDescendants } from '../../state/placement'

import { Row, Section } from './Section'
import { StyleEditor } from './StyleEditor'
import { STACKING } from './stacking'
import { ToolAction } from './ToolAction'
import { assignOrRemove, setFields, WidgetProperties } from './WidgetProperties'

interface WidgetInspectorProps {
  /** The selected ones, at least one, in the page's order. */
  widgets: readonly [Widget, ...Widget[]]
  page: LayoutPage
  pages: readonly LayoutPage[]
}

/** Everything about the selection. Another selection starts afresh: what is still being typed belongs to the old one. */
export const WidgetInspector = (props: WidgetInspectorProps) => (
  <Inspector key={props.widgets.map(({ id }) => id).join()} {...props} />
)

/**
 * The style shown is that of the first widget, but a patch goes to every selected one and touches
 * just the changed field. Reset puts an empty object in place of the style instead of deleting it,
 * because the next patch needs an object to write into.
 */
function Inspector({ widgets, page, pages }: WidgetInspectorProps) {
  const [first, ...others] = widgets
  const ids = widgets.map(({ id }) => id)
  const only = others.length === 0
  return (
    <section aria-label="Inspector">
      {only ? <Name widget={first} /> : <Header>{widgets.length} widgets selected</Header>}
      <Arrange widgets={widgets} />
      {only && <Placement widget={first} page={page} />}
      {only && (
        <Section title="Properties">
          <WidgetProperties widget={first} pages={pages} />
        </Section>
      )}
      <StyleEditor
        style={first.style}
        onPatch={(patch) => useLayoutEditor.getState().updateWidgets(ids, ({ style }) => assignOrRemove(style, patch))}
        onReset={() => setFields(ids, { style: {} })}
      />
    </section>
  )
}

/**
 * An emptied name is removed from the widget rather than stored as "".
 */
function Name({ widget }: { widget: Widget }) {
  const { icon: Icon, label } = widgetDefinition(widget.type)
  return (
    <Header>
      <span>
        <Icon />
        {label}
      </span>
      <DraftTextField
        label="Name"
        value={widget.name ?? ''}
        placeholder="Optional"
        maxLength={64}
        onCommit={(name) => setFields([widget.id], { name: name || undefined })}
      />
    </Header>
  )
}

/**
 * Lock and hide take ids, while stacking, duplicating and deleting act on the selection in the
 * store.
 */
function Arrange({ widgets }: { widgets: readonly Widget[] }) {
  const { reorderSelection, duplicateSelection, deleteSelection } = useLayoutEditor.getState()
  const ids = widgets.map(({ id }) => id)
  // True only if every widget is locked, so a mixed selection is first made uniform. With two of
  // three locked, the button reads Lock and locks all three; the next click unlocks them all.
  // Hiding follows the same rule.
  const locked = widgets.every((widget) => widget.locked)
  const hidden = widgets.every((widget) => widget.hidden)
  return (
    <Section title="Arrange">
      <Actions>
        <ToolAction
          label={locked ? 'Unlock' : 'Lock'}
          icon={locked ? <LockIcon /> : <LockOpenIcon />}
          color={locked ? 'primary' : undefined}
          onClick={() => setFields(ids, { locked: !locked })}
        />
        <ToolAction
          label={hidden ? 'Show in performance mode' : 'Hide in performance mode'}
          icon={hidden ? <VisibilityOffIcon /> : <VisibilityIcon />}
          color={hidden ? 'primary' : undefined}
          onClick={() => setFields(ids, { hidden: !hidden })}
        />
        {STACKING.map(({ step, label, icon: Icon }) => (
          <ToolAction key={step} label={label} icon={<Icon />} onClick={() => reorderSelection(step)} />
        ))}
        <ToolAction label="Duplicate" icon={<ContentCopyIcon />} onClick={() => duplicateSelection()} />
        <ToolAction label="Delete" icon={<DeleteIcon />} onClick={deleteSelection} />
      </Actions>
    </Section>
  )
}

/**
 * Turns typed numbers into the store's moves and resizes, and offers the groups that the widget
 * can belong to. If its parent isn't among them, the field shows None.
 */
function Placement({ widget, page }: { widget: Widget; page: LayoutPage }) {
  const { id, rect, locked, parentId = '' } = widget
  // The widget itself and everything inside it. These can't be offered as its parent, or a group
  // could end up within itself.
  const inside = withDescendants(page.widgets, [id])
  const groups = page.widgets.flatMap((each) => (each.type === 'container' && !inside.has(each.id) ? [each] : []))
  // A move takes a distance and a resize takes a full rect. Typing 10 for X while the widget is at
  // 4 therefore calls moveSelection(6, 0), whereas a new width is merged into a copy of the rect.
  const { moveSelection, resizeWidget } = useLayoutEditor.getState()
  // Tests for undefined rather than falsiness, because 0 is a valid X and Y. Positions count from
  // 0, so on 24 columns X goes up to 23, while the width may be the full 24.
  const side = (label: string, field: keyof Rect, min: number, max: number, take: (value: number) => void) => (
    <NumberField
      label={label}
      value={rect[field]}
      min={min}
      max={max}
      onCommit={(value) => value !== undefined && take(value)}
    />
  )
  return (
    <Section title="Position & size">
      <Row>
        {side('X', 'x', 0, page.columns - 1, (x) => moveSelection(x - rect.x, 0))}
        {side('Y', 'y', 0, page.rows - 1, (y) => moveSelection(0, y - rect.y))}
      </Row>
      <Row>
        {side('W', 'w', 1, page.columns, (w) => resizeWidget(id, { ...rect, w }))}
        {side('H', 'h', 1, page.rows, (h) => resizeWidget(id, { ...rect, h }))}
      </Row>
      {locked && (
        <Typography variant="caption" color="textSecondary">
          Locked widgets can’t be moved or resized.
        </Typography>
      )}
      {groups.length > 0 && (
        <ChoiceField
          label="Parent group"
          value={groups.some((group) => group.id === parentId) ? parentId : ''}
          choices={[
            { value: '', label: 'None', style: { fontStyle: 'italic' } },
            ...groups.map((group) => ({ value: group.id, label: group.name || group.title || 'Group' })),
          ]}
          onChange={(group) => setFields([id], { parentId: group || undefined })}
        />
      )}
    </Section>
  )
}

const Header = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(1.5),
  padding: theme.spacing(1.5),
  borderBottom: `1px solid ${theme.palette.divider}`,
  fontWeight: 700,
  '& > span': { display: 'flex', alignItems: 'center', gap: theme.spacing(1) },
  '& > span > svg': { fontSize: 20, color: theme.palette.text.secondary },
}))

/**
 * The buttons fill their columns, and minmax(0, …) lets these shrink with the panel. With a coarse
 * pointer there are half as many columns, which makes each button about twice as wide.
 */
const Actions = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(8, minmax(0, 1fr))',
  '@media (pointer: coarse)': { gridTemplateColumns: 'repeat(4, minmax(0, 1fr))' },
  '& .MuiIconButton-root': { width: '100%', padding: 0 },
})
