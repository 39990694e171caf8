/*
 * Lists the widgets of a page as an indented tree, with buttons to select, hide and lock each of
 * them. The widgets come from orderWidgets as a flat list with depths; it is cut into groups, each
 * a container with its contents, and the groups are reversed level by level. Rows write straight
 * to the layout editor's store, and the result comes back through the page and selection props.
 */
import LockIcon from '@mui/icons-material/Lock'
import LockOpenIcon from '@mui/icons-material/LockOpen'
import VisibilityIcon from '@mui/icons-material/Visibility'
import VisibilityOffIcon from '@mui/icons-material/VisibilityOff'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type MouseEvent, memo, useMemo } from 'react'
import type { LayoutPage, Widget } from '../../../../shared/schemas/layout'
import { orderWidgets } from '../../components/layout/paintOrder'
import { widgetDefinition } from '../../components/layout/widgetRegistry'
import { useLayoutEditor } from '../../state/layoutStore'
import { themed } from '../../theme/themed'
import { widgetTitle } from './widgetTitle'

interface LayersPanelProps {
  page: LayoutPage
  selection: readonly string[]
}

/** The page's widgets as they lie, the top-most first. */
export function LayersPanel({ page, selection }: LayersPanelProps) {
  // Sorted again only when the widgets change, not on each new selection.
  const layers = useMemo(() => topFirst(page.widgets), [page.widgets])
  // A set keeps the lookup for each row cheap, however many widgets are selected.
  const selected = useMemo(() => new Set(selection), [selection])
  if (layers.length === 0) {
    return (
      <Typography variant="body2" color="textSecondary" sx={{ p: 2 }}>
        No widgets on this page yet.
      </Typography>
    )
  }
  return (
    <List aria-label="Layers">
      {layers.map(({ widget, depth }) => (
        <LayerRow key={widget.id} widget={widget} depth={depth} selected={selected.has(widget.id)} />
      ))}
    </List>
  )
}

interface Layer {
  widget: Widget
  depth: number
}

/** Each container is followed by what it holds. */
function topFirst(widgets: readonly Widget[]): Layer[] {
  // Each group is a widget of depth 0 with everything that follows it up to the next one. A, a1,
  // a2, B with depths 0, 1, 1, 0 become the groups A a1 a2 and B, and come out as B, A, a2, a1.
  const groups: Layer[][] = []
  for (const { widget, depth } of orderWidgets(widgets)) {
    if (depth === 0) groups.push([])
    groups.at(-1)?.push({ widget, depth })
  }
  return groups.reverse().flatMap(contentsTopFirst)
}

/**
 * Expects the container first and its contents after it, in orderWidgets' order. Whole groups are
 * reversed and not single layers, so a container stays ahead of what it holds: A, b, c, d with
 * depths 0, 1, 2, 1 become A, d, b, c.
 */
function contentsTopFirst([container, ...contents]: Layer[]): Layer[] {
  if (!container) return []
  const groups: Layer[][] = []
  for (const layer of contents) {
    // Only direct children start a group; deeper layers join the group of the child before them
    // and are sorted out by the recursive call.
    if (layer.depth === container.depth + 1) groups.push([])
    groups.at(-1)?.push(layer)
  }
  return [container, ...groups.reverse().flatMap(contentsTopFirst)]
}

/**
 * Memoized, so a change of selection renders only the rows whose selected flag flips, as long as
 * the other widgets remain the same objects.
 */
const LayerRow = memo(function LayerRow({ widget, depth, selected }: Layer & { selected: boolean }) {
  const { id, hidden, locked } = widget
  const { icon: Icon } = widgetDefinition(widget.type)
  const title = widgetTitle(widget)
  const { select, updateWidget } = useLayoutEditor.getState()

  const onClick = ({ shiftKey, metaKey, ctrlKey }: MouseEvent) => select([id], shiftKey || metaKey || ctrlKey)
  const flip = (field: 'hidden' | 'locked') =>
    updateWidget(id, (draft) => {
      // Flips the draft's value and not the one last rendered, so the row need not have been
      // rendered again between two clicks.
      draft[field] = !draft[field]
    })

  // Depths 0, 1 and 2 are indented by 8, 24 and 40 pixels.
  return (
    <Row data-selected={selected} style={{ paddingLeft: 8 + 16 * depth }}>
      <Title
        type="button"
        aria-label={`Select ${title}`}
        aria-pressed={selected}
        data-hidden={hidden}
        onClick={onClick}
      >
        <Icon />
        <span>{title}</span>
      </Title>
      <Flag type="button" aria-label={hidden ? 'Show' : 'Hide'} data-on={hidden} onClick={() => flip('hidden')}>
        {hidden ? <VisibilityOffIcon /> : <VisibilityIcon />}
      </Flag>
      <Flag type="button" aria-label={locked ? 'Unlock' : 'Lock'} data-on={locked} onClick={() => flip('locked')}>
        {locked ? <LockIcon /> : <LockOpenIcon />}
      </Flag>
    </Row>
  )
})

const List = styled('ul')({ margin: 0, padding: 0, listStyle: 'none' })

/**
 * The height and the placeholder height below must agree, or the list's length would jump as rows
 * scroll into view.
 */
const Row = styled('li')({
  display: 'flex',
  alignItems: 'center',
  height: 40,
  // Rows out of sight cost nothing, and a page may have two thousand.
  contentVisibility: 'auto',
  containIntrinsicHeight: 40,
  '&[data-selected=true]': { background: 'var(--cv-strip-selected)' },
  '& svg': { fontSize: 18 },
})

// Plain buttons: thousands of the library's own would take seconds to appear.
const Button = styled('button')(
  themed(({ theme }) => ({
    display: 'flex',
    alignItems: 'center',
    height: '100%',
    padding: 0,
    border: 0,
    background: 'none',
    color: 'inherit',
    cursor: 'pointer',
    '&:focus-visible': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: -2 },
  })),
)

/**
 * The zero minimum width lets the title shrink below its text, without which the ellipsis would
 * never appear.
 */
const Title = styled(Button)(
  themed(({ theme }) => ({
    flex: 1,
    minWidth: 0,
    gap: theme.spacing(1),
    fontFamily: 'inherit',
    fontSize: 13,
    '&[data-hidden=true]': { opacity: 0.5 },
    '& svg': { flexShrink: 0, color: theme.palette.text.secondary },
    '& span': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  })),
)

/**
 * Faint while the widget is visible or unlocked, so that the hidden and locked ones stand out.
 */
const Flag = styled(Button)({ width: 40, justifyContent: 'center', opacity: 0.3, '&[data-on=true]': { opacity: 1 } })
