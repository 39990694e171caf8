import AddIcon from '@mui/icons-material/Add'
import DesignServicesIcon from '@mui/icons-material/DesignServices'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { type ChangeEvent, useEffect, useMemo, useRef, useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import type { LayoutDocument, LayoutPage, Rect, Widget, WidgetType } from '../../../../shared/schemas/layout'
import { confirm } from '../../components/controls/confirm'
import { designerAddress, runnerAddress } from '../../components/layout/layoutAddresses'
import { type LayoutRuntime, LayoutRuntimeContext } from '../../components/layout/layoutRuntime'
import { createWidget, widgetDefinition } from '../../components/layout/widgetRegistry'
import { notify } from '../../services/notices'
import { currentPage, newId, newLayoutDocument, useLayoutEditor } from '../../state/layoutStore'
import { containerAt, findFreeSpot } from '../../state/placement'
import { useSessionStore } from '../../state/sessionStore'
import { downloadText } from '../../utils/downloadText'
import { DesignCanvas } from './DesignCanvas'
import { DesignerToolbar } from './DesignerToolbar'
import { IconAction } from './IconAction'
import { ImportErrorDialog } from './ImportErrorDialog'
import { LayersPanel } from './LayersPanel'
import { layoutFileName, MAX_IMPORT_BYTES, megabytes, readFileAsText, serializeLayout } from './layoutFile'
import { asNew, persistLayouts, saveWorkingCopy, storedLayouts } from './layoutLibrary'
import { NameDialog } from './NameDialog'
import { PageSettings } from './PageSettings'
import { UnsavedChangesDialog } from './UnsavedChangesDialog'
import { uniqueName } from './uniqueName'
import { useDesignerShortcuts } from './useDesignerShortcuts'
import { useUnsavedQuestion } from './useUnsavedQuestion'
import { WidgetInspector } from './WidgetInspector'
import { WidgetPalette } from './WidgetPalette'

const NO_LAYOUTS: readonly LayoutDocument[] = []

/** Where engineers build their own surfaces. */
export function LayoutDesignerPage() {
  const { layoutId } = useParams()
  const navigate = useNavigate()
  const layouts = useSessionStore(({ profile }) => profile?.layouts ?? NO_LAYOUTS)
  const doc = useActiveLayout(layoutId, layouts)
  const page = useLayoutEditor(currentPage)
  const chooser = useRef<HTMLInputElement>(null)
  const [naming, setNaming] = useState<'new' | 'rename'>()
  const [importErrors, setImportErrors] = useState<readonly string[]>()
  const [showGrid, setShowGrid] = useState(true)

  const open = (id: string) => void navigate(designerAddress(id))
  const save = () => saveWorkingCopy((id) => void navigate(designerAddress(id), { replace: true }))
  const { question, confirmLeave } = useUnsavedQuestion()
  const isDeleting = useLoadedLayout(layoutId, layouts)
  useDesignerShortcuts(() => void save(), doc !== undefined)

  async function switchLayout(id: string) {
    if (id !== layoutId && (await confirmLeave())) open(id)
  }

  async function createLayout(name: string) {
    if (!(await confirmLeave())) return
    const created = newLayoutDocument(newId('layout'), uniqueName(name, storedLayouts()), newId('page'))
    if (await persistLayouts((stored) => [...stored, created])) open(created.id)
  }

  async function deleteLayout() {
    if (!doc) return
    const { id, name } = doc
    const confirmed = await confirm({
      title: 'Delete layout?',
      message: `Delete “${name}” with all its pages? This cannot be undone.`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (!confirmed) return
    isDeleting.current = true
    const deleted = await persistLayouts((stored) => stored.filter((each) => each.id !== id))
    isDeleting.current = false
    if (!deleted) return
    useLayoutEditor.getState().unload()
    void navigate('/designer', { replace: true })
    notify('info', `Deleted “${name}”`)
  }

  async function importFile({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0]
    // The same file can be chosen again.
    target.value = ''
    if (!file) return
    const read = await readLayout(file)
    if (!read.ok) return setImportErrors(read.errors)
    if (!(await confirmLeave())) return
    const imported = { ...asNew(read.layout, storedLayouts()), updatedAt: Date.now() }
    if (!(await persistLayouts((stored) => [...stored, imported]))) return
    notify('success', `Imported “${imported.name}”`)
    open(imported.id)
  }

  function nameGiven(name?: string) {
    setNaming(undefined)
    if (!name) return
    if (naming === 'new') void createLayout(name)
    else useLayoutEditor.getState().renameLayout(name)
  }

  const startImport = () => chooser.current?.click()
  return (
    <>
      {layouts.length === 0 && <NoLayouts onCreate={() => setNaming('new')} onImport={startImport} />}
      {doc && page && (
        <Column data-fits>
          <DesignerToolbar
            layouts={layouts}
            doc={doc}
            showGrid={showGrid}
            onShowGrid={setShowGrid}
            onSwitch={(id) => void switchLayout(id)}
            onNew={() => setNaming('new')}
            onRename={() => setNaming('rename')}
            onDelete={() => void deleteLayout()}
            onImport={startImport}
            onExport={exportLayout}
            onRun={() => void navigate(runnerAddress(doc.id, page.id))}
            onSave={() => void save()}
          />
          <Workplace doc={doc} page={page} showGrid={showGrid} />
        </Column>
      )}
      <input
        ref={chooser}
        type="file"
        hidden
        accept=".json,application/json"
        onChange={(event) => void importFile(event)}
      />
      {naming && (
        <NameDialog
          title={naming === 'new' ? 'New layout' : 'Rename layout'}
          label="Layout name"
          initial={naming === 'new' ? uniqueName('New layout', layouts) : (doc?.name ?? '')}
          confirmLabel={naming === 'new' ? 'Create' : 'Rename'}
          onClose={nameGiven}
        />
      )}
      {question && <UnsavedChangesDialog {...question} />}
      {importErrors && <ImportErrorDialog errors={importErrors} onClose={() => setImportErrors(undefined)} />}
    </>
  )
}

/** The working copy, while it is that of the address and not about to go. */
function useActiveLayout(layoutId: string | undefined, layouts: readonly LayoutDocument[]): LayoutDocument | undefined {
  const doc = useLayoutEditor((editor) => editor.doc)
  const dirty = useLayoutEditor((editor) => editor.dirty)
  // One that was deleted in another window can still be saved.
  return doc && doc.id === layoutId && (dirty || layouts.some(({ id }) => id === doc.id)) ? doc : undefined
}

/** Loads the layout that the address names, and goes to the first one where it names none that exists. */
function useLoadedLayout(layoutId: string | undefined, layouts: readonly LayoutDocument[]) {
  const navigate = useNavigate()
  const isDeleting = useRef(false)
  useEffect(() => {
    if (isDeleting.current) return
    const { doc, dirty, load, unload } = useLayoutEditor.getState()
    const [first] = layouts
    if (layoutId === undefined) {
      if (first) void navigate(designerAddress(first.id), { replace: true })
      else if (doc) unload()
      return
    }
    const stored = layouts.find(({ id }) => id === layoutId)
    if (!stored) void navigate('/designer', { replace: true })
    else if (doc?.id !== layoutId || (!dirty && doc.updatedAt !== stored.updatedAt)) load(stored)
  }, [layoutId, layouts, navigate])
  // Whoever comes next must not find these edits, and the window may close again.
  useEffect(() => () => useLayoutEditor.getState().unload(), [])
  return isDeleting
}

function exportLayout() {
  const { doc } = useLayoutEditor.getState()
  if (doc) downloadText(layoutFileName(doc), serializeLayout(doc))
}

async function readLayout(file: File): Promise<{ ok: true; layout: LayoutDocument } | { ok: false; errors: string[] }> {
  if (file.size > MAX_IMPORT_BYTES) {
    const limit = MAX_IMPORT_BYTES / 1024 / 1024
    return {
      ok: false,
      errors: [`The file is ${megabytes(file.size)} MB; layouts larger than ${limit} MB are not supported.`],
    }
  }
  // Only an import needs the schemas.
  const { parseLayoutJson } = await import('./parseLayoutJson')
  const text = await readFileAsText(file).catch(() => undefined)
  return text === undefined ? { ok: false, errors: ['The file could not be read.'] } : parseLayoutJson(text)
}

/** Into the group that surrounds the place, where there is one. */
function addWidget(type: WidgetType, dropped?: Rect) {
  const editor = useLayoutEditor.getState()
  const page = currentPage(editor)
  if (!page) return
  const { w, h } = widgetDefinition(type).defaultSize
  const rect = dropped ?? findFreeSpot(page, w, h)
  const widget = createWidget(type, rect, { pageId: page.id })
  const group = type === 'container' ? undefined : containerAt(page.widgets, rect)
  editor.addWidget(group ? { ...widget, parentId: group.id } : widget)
}

function addPage({ pages }: LayoutDocument, { columns, rows }: LayoutPage) {
  const page = { id: newId('page'), name: `Page ${pages.length + 1}`, columns, rows, widgets: [] }
  useLayoutEditor.getState().addPage(page)
}

interface WorkplaceProps {
  doc: LayoutDocument
  page: LayoutPage
  showGrid: boolean
}

function Workplace({ doc, page, showGrid }: WorkplaceProps) {
  const selection = useLayoutEditor((editor) => editor.selection)
  const snap = useLayoutEditor((editor) => editor.snap)
  const { setPage } = useLayoutEditor.getState()
  const runtime = useMemo<LayoutRuntime>(
    // A button must not lead away from the page on which it is being made.
    () => ({ layoutId: doc.id, pageId: page.id, navigatePage: () => undefined }),
    [doc.id, page.id],
  )
  const ids = new Set(selection)
  const selected = page.widgets.filter(({ id }) => ids.has(id))
  return (
    <Body>
      <WidgetPalette onAdd={addWidget} />
      <Middle>
        <PageBar>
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
          <IconAction label="Add page" icon={<AddIcon />} onClick={() => addPage(doc, page)} />
        </PageBar>
        <LayoutRuntimeContext value={runtime}>
          <DesignCanvas page={page} selection={selection} snap={snap} showGrid={showGrid} onDropWidget={addWidget} />
        </LayoutRuntimeContext>
        <StatusBar page={page} selected={selected} count={selection.length} />
      </Middle>
      <Sidebar doc={doc} page={page} selected={selected} selection={selection} />
    </Body>
  )
}

function StatusBar({ page, selected, count }: { page: LayoutPage; selected: readonly Widget[]; count: number }) {
  const { widgets, columns, rows } = page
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

function Sidebar({ doc, page, selected, selection }: SidebarProps) {
  const [tab, setTab] = useState<'properties' | 'layers'>('properties')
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

const NoLayouts = ({ onCreate, onImport }: { onCreate: () => void; onImport: () => void }) => (
  <Empty>
    <DesignServicesIcon />
    <Typography component="h1" variant="h5">
      Design your own control surface
    </Typography>
    <Typography color="textSecondary" sx={{ maxWidth: 480 }}>
      Drag faders, meters, mutes, scene and action buttons onto a grid, across as many pages as you need. Layouts are
      saved in the current profile.
    </Typography>
    <div>
      <Button variant="contained" size="large" onClick={onCreate}>
        Create layout
      </Button>
      <Button size="large" onClick={onImport}>
        Import…
      </Button>
    </div>
  </Empty>
)

const Column = styled('div')({ height: '100%', display: 'flex', flexDirection: 'column' })

const Body = styled('div')({ flex: 1, minHeight: 0, display: 'flex' })

const Middle = styled('div')({ flex: 1, minWidth: 0, display: 'flex', flexDirection: 'column' })

const PageBar = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  paddingRight: theme.spacing(1),
  borderBottom: `1px solid ${theme.palette.divider}`,
}))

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

const Empty = styled('div')(({ theme }) => ({
  minHeight: '100%',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: theme.spacing(2),
  padding: theme.spacing(3),
  textAlign: 'center',
  '& > svg': { fontSize: 64, color: theme.palette.text.secondary },
  '& > div': { display: 'flex', gap: theme.spacing(1) },
}))

export default LayoutDesignerPage
