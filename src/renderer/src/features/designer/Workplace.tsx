/*
 * Lays out the designer around one page of a layout document: a widget palette on the left, page
 * tabs, canvas and status line in the middle, an inspector with layers on the right. The document
 * and the page arrive as props, while the selection and the snap setting are read from the layout
 * editor's store. Changes go back through that store, and the palette and the canvas share one
 * function for adding a widget. On narrow windows the side panels turn into drawers, of which at
 * most one is open.
 */
import AddIcon from '@mui/icons-material/Add'
import TuneIcon from '@mui/icons-material/Tune'
import WidgetsIcon from '@mui/icons-material/Widgets'
import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { useMemo, useState } from 'react'
import type { LayoutDocument, LayoutPage, Rect, Widget, WidgetType } from '../../../../shared/schemas/layout'
import { titledGroups } from '../../components/layout/groupTitle'
import { type LayoutRuntime, LayoutRuntimeContext } from '../../components/layout/layoutRuntime'
import { createWidget, widgetDefinition } from '../../components/layout/widgetRegistry'
import { currentPage, newId, useLayoutEditor } from '../../state/layoutStore'
import { containerAt, findFreeSpot } from '../../state/placement'
import { DesignCanvas } from './DesignCanvas'
import { LayersPanel } from './LayersPanel'
import { nextStrip } from './nextStrip'
import { PageSettings } from './PageSettings'
import { ToolAction } from './ToolAction'
import { WidgetInspector } from './WidgetInspector'
import { WidgetPalette } from './WidgetPalette'

interface WorkplaceProps {
  doc: LayoutDocument
  page: LayoutPage
  showGrid: boolean
}

/** The page that is being designed, between the widgets for it and what is known of the selected ones. */
export function Workplace({ doc, page, showGrid }: WorkplaceProps) {
  const selection = useLayoutEditor((editor) => editor.selection)
  const snap = useLayoutEditor((editor) => editor.snap)
  // Taken without a subscription: only an action is needed here, so this line causes no further
  // renders.
  const { setPage } = useLayoutEditor.getState()
  const runtime = useMemo<LayoutRuntime>(
    // A button must not lead away from the page on which it is being made.
    () => ({ layoutId: doc.id, pageId: page.id, navigatePage: () => undefined }),
    [doc.id, page.id],
  )
  // Undefined means that both are closed. It shows only on narrow windows, because the wide styles
  // pay no attention to `data-open`.
  const [drawer, setDrawer] = useState<DrawerSide>()
  // With the left drawer open, a flip of “right” replaces it and a second one closes that too.
  const flip = (side: DrawerSide) => setDrawer((open) => (open === side ? undefined : side))
  const ids = new Set(selection)
  // Follows the order of the page's widgets, not the order of selecting, and leaves out
  // identifiers that this page doesn't have. It can therefore be shorter than `selection`.
  const selected = page.widgets.filter(({ id }) => ids.has(id))
  return (
    <Body>
      <Drawer data-side="left" data-open={drawer === 'left'}>
        <WidgetPalette onAdd={addWidget} />
      </Drawer>
      <Middle>
        <PageBar>
          <Handle>
            <ToolAction label="Show widgets" icon={<WidgetsIcon />} onClick={() => flip('left')} />
          </Handle>
          <Tabs
            aria-label="Pages"
            variant="scrollable"
            scrollButtons="auto"
            allowScrollButtonsMobile
            value={page.id}
            onChange={(_, id: string) => setPage(id)}
          >
            {doc.pages.map(({ id, name }) => (
              <Tab key={id} value={id} label={name} />
            ))}
          </Tabs>
          <ToolAction label="Add page" icon={<AddIcon />} onClick={() => addPage(doc, page)} />
          <Handle sx={{ ml: 'auto' }}>
            <ToolAction label="Show properties" icon={<TuneIcon />} onClick={() => flip('right')} />
          </Handle>
        </PageBar>
        <LayoutRuntimeContext value={runtime}>
          <DesignCanvas page={page} selection={selection} snap={snap} showGrid={showGrid} onDropWidget={addWidget} />
        </LayoutRuntimeContext>
        <StatusBar page={page} selected={selected} count={selection.length} />
      </Middle>
      <Drawer data-side="right" data-open={drawer === 'right'}>
        <Sidebar doc={doc} page={page} selected={selected} selection={selection} />
      </Drawer>
    </Body>
  )
}

/** Into the group that surrounds the place, where there is one. */
function addWidget(type: WidgetType, dropped?: Rect) {
  const editor = useLayoutEditor.getState()
  // Looked up at the time of the call, so the function depends on no props and can be handed to
  // the palette and the canvas alike.
  const page = currentPage(editor)
  if (!page) return
  const { w, h } = widgetDefinition(type).defaultSize
  // A dropped rectangle is taken as it is; the default size counts only when a free spot has to be
  // found.
  const rect = dropped ?? findFreeSpot(page, w, h, titledGroups(page.widgets))
  const widget = createWidget(type, rect, { pageId: page.id, strip: nextStrip(page.widgets, type) })
  // A new container gets no parent, so adding one never nests it in another group.
  const group = type === 'container' ? undefined : containerAt(page.widgets, rect)
  editor.addWidget(group ? { ...widget, parentId: group.id } : widget)
}

/**
 * The new page takes over the grid of the page on view and starts empty. Its name comes from the
 * count: a layout with three pages gets “Page 4”.
 */
function addPage({ pages }: LayoutDocument, { columns, rows }: LayoutPage) {
  const page = { id: newId('page'), name: `Page ${pages.length + 1}`, columns, rows, widgets: [] }
  useLayoutEditor.getState().addPage(page)
}

function StatusBar({ page, selected, count }: { page: LayoutPage; selected: readonly Widget[]; count: number }) {
  const { widgets, columns, rows } = page
  // Position and size appear for exactly one widget. With none, `only` is undefined and so is the
  // rectangle; with two, `others` has one element and the rectangle is left out.
  const [only, ...others] = selected
  const rect = others.length === 0 ? only?.rect : undefined
  return (
    <Status>
      <span>
        {widgets.length} widget{widgets.length === 1 ? '' : 's'} · {columns}×{rows} grid
      </span>
      {rect && (
        <span>
          x {rect.x} y {rect.y} · {rect.w}×{rect.h}
        </span>
      )}
      {count > 1 && <span>{count} selected</span>}
      <span>Shift-click / drag to multi-select · arrows nudge · Alt+arrows resize</span>
    </Status>
  )
}

interface SidebarProps {
  doc: LayoutDocument
  page: LayoutPage
  selected: readonly Widget[]
  selection: readonly string[]
}

/**
 * The selection decides what the properties tab holds. Without a selected widget the page's
 * settings take the inspector's place, keyed by the page so that another page starts them with
 * fresh state.
 */
function Sidebar({ doc, page, selected, selection }: SidebarProps) {
  const [tab, setTab] = useState<'properties' | 'layers'>('properties')
  // Split so that the check of `first` also proves to the type checker that the list rebuilt for
  // the inspector isn't empty.
  const [first, ...others] = selected
  return (
    <Side aria-label="Properties panel">
      <Tabs variant="fullWidth" value={tab} onChange={(_, next) => setTab(next)}>
        <Tab value="properties" label="Properties" />
        <Tab value="layers" label={`Layers (${page.widgets.length})`} />
      </Tabs>
      <div>
        {tab === 'layers' && <LayersPanel page={page} selection={selection} />}
        {tab === 'properties' &&
          (first ? (
            <WidgetInspector widgets={[first, ...others]} page={page} pages={doc.pages} />
          ) : (
            <PageSettings key={page.id} doc={doc} page={page} />
          ))}
      </div>
    </Side>
  )
}

/**
 * The relative position makes this the frame in which the absolutely placed drawers are laid out.
 */
const Body = styled('div')({ position: 'relative', flex: 1, minHeight: 0, display: 'flex' })

type DrawerSide = 'left' | 'right'

/** Beside both panels there would be no room left for the page. */
const NARROW = '@media (max-width: 900px)'
/**
 * Where a drawer begins on narrow windows. It has to match the height of the page bar, or an open
 * drawer would cover the handles that close it.
 */
const PAGE_BAR_PX = 49

/**
 * On wide windows the wrapper makes no box of its own, so the panel inside takes part directly in
 * the row of `Body`. On narrow ones it leaves the row, lies over the canvas and stays hidden until
 * `data-open` is true.
 */
const Drawer = styled('div')({
  display: 'contents',
  [NARROW]: {
    position: 'absolute',
    zIndex: 1,
    top: PAGE_BAR_PX,
    bottom: 0,
    display: 'none',
    boxShadow: '0 0 24px rgb(0 0 0 / 50%)',
    '&[data-open=true]': { display: 'flex' },
    '&[data-side=left]': { left: 0 },
    '&[data-side=right]': { right: 0 },
  },
})

const Handle = styled('div')({ display: 'none', [NARROW]: { display: 'block' } })

/**
 * Without the zero minimum a long row of tabs could keep this column from shrinking and push the
 * right panel out.
 */
const Middle = styled('div')({ flex: 1, minWidth: 0, display: 'flex', flexDirection: 'column' })

const PageBar = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  paddingRight: theme.spacing(1),
  borderBottom: `1px solid ${theme.palette.divider}`,
}))

/**
 * The last span, the hint about keys, is pushed to the right and is the one cut short with an
 * ellipsis when room runs out.
 */
const Status = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  gap: theme.spacing(2),
  padding: theme.spacing(0.5, 1.5),
  borderTop: `1px solid ${theme.palette.divider}`,
  font: '11px/18px var(--cv-mono)',
  color: theme.palette.text.secondary,
  whiteSpace: 'nowrap',
  overflow: 'hidden',
  '& > :last-of-type': { marginLeft: 'auto', overflow: 'hidden', textOverflow: 'ellipsis' },
}))

/**
 * Both children are divs: the first is the tab row, which keeps its height, and the last is the
 * open panel, which takes the rest and scrolls by itself.
 */
const Side = styled('aside')(({ theme }) => ({
  flexShrink: 0,
  boxSizing: 'border-box',
  width: 300,
  display: 'flex',
  flexDirection: 'column',
  background: theme.palette.background.paper,
  borderLeft: `1px solid ${theme.palette.divider}`,
  '& > :first-of-type': { flexShrink: 0, borderBottom: `1px solid ${theme.palette.divider}` },
  '& > :last-of-type': { flex: 1, minHeight: 0, overflow: 'hidden auto' },
}))
