/*
 * Runs the designer page: it picks the layout named in the address, shows toolbar and workplace
 * for it, and carries out creating, switching, renaming, deleting, importing and exporting. The
 * editor's store holds the working copy, while the stored layouts belong to the session's profile
 * and are changed through persistLayouts. Actions that leave the current layout first ask about
 * unsaved edits, then store, and navigate last, because an address needs a stored layout. A tablet
 * gets only a pointer to the computer.
 */
import DesignServicesIcon from '@mui/icons-material/DesignServices'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ChangeEvent, useEffect, useRef, useState } from 'react'
import { Link, useNavigate, useParams } from 'react-router'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { uniqueName } from '../../../../shared/utils/uniqueName'
import { confirm } from '../../components/controls/confirm'
import { EmptyState } from '../../components/controls/EmptyState'
import { designerAddress, runnerAddress } from '../../components/layout/layoutAddresses'
import { exportFile } from '../../services/exportFile'
import { notify } from '../../services/notices'
import { currentPage, newId, newLayoutDocument, useLayoutEditor } from '../../state/layoutStore'
import { useSessionStore } from '../../state/sessionStore'
import { hostNoun, isTablet } from '../../state/tabletMode'
import { DesignerToolbar } from './DesignerToolbar'
import { ImportErrorDialog } from './ImportErrorDialog'
import { KeptEditsDialog } from './KeptEditsDialog'
import { type KeptEdits, keepEdits, keptEdits } from './keptEdits'
import { layoutFileName, MAX_IMPORT_BYTES, megabytes, serializeLayout } from './layoutFile'
import { asNew, discardEdits, persistLayouts, saveWorkingCopy, storedLayouts } from './layoutLibrary'
import { NameDialog } from './NameDialog'
import { readLayoutFile } from './readLayoutFile'
import { UnsavedChangesDialog } from './UnsavedChangesDialog'
import { useDesignerShortcuts } from './useDesignerShortcuts'
import { useActiveLayout, useLoadedLayout } from './useLoadedLayout'
import { useUnsavedQuestion } from './useUnsavedQuestion'
import { Workplace } from './Workplace'

/**
 * One shared array, because a new one made in the selector would differ at every read and look
 * like a changed list.
 */
const NO_LAYOUTS: readonly LayoutDocument[] = []

/** Where engineers build their own surfaces. */
export const LayoutDesignerPage = () => (isTablet() ? <OnComputer /> : <Designer />)

function Designer() {
  const { layoutId } = useParams()
  const navigate = useNavigate()
  const layouts = useSessionStore(({ profile }) => profile?.layouts ?? NO_LAYOUTS)
  const doc = useActiveLayout(layoutId, layouts)
  const page = useLayoutEditor(currentPage)
  // The one file input serves both the toolbar and the empty state, so it is rendered outside
  // either of them.
  const chooser = useRef<HTMLInputElement>(null)
  // Says both that the name dialog is open and what the name is for.
  const [naming, setNaming] = useState<'new' | 'rename'>()
  const [importErrors, setImportErrors] = useState<readonly string[]>()
  const [showGrid, setShowGrid] = useState(true)

  const open = (id: string) => void navigate(designerAddress(id))
  // Replaces the address instead of adding one, so saving leaves no extra step for Back.
  const save = () => saveWorkingCopy((id) => void navigate(designerAddress(id), { replace: true }))
  const { question, confirmLeave } = useUnsavedQuestion()
  // A flag shared with useLoadedLayout, which deleteLayout raises while it removes the layout from
  // the store.
  const isDeleting = useLoadedLayout(layoutId, layouts)
  // Read during the first render, before the effect below starts keepEdits, so edits kept from
  // earlier are picked up first.
  const [kept, setKept] = useState(keptEdits.read)
  useEffect(keepEdits, [])
  useDesignerShortcuts(() => void save(), doc !== undefined)

  async function goOnWith({ layout, savedAt }: KeptEdits) {
    // One that has been deleted meanwhile is saved at once: an address needs a stored layout.
    const isStored = layouts.some(({ id }) => id === layout.id)
    // If storing fails, kept is still set and the dialog stays open, so nothing is lost and the
    // user can try again.
    if (!isStored && !(await persistLayouts((stored) => [...stored, layout]))) return
    setKept(undefined)
    // savedAt is passed on only for a layout that was already stored; one stored just now has no
    // earlier save to compare with.
    useLayoutEditor.getState().load(layout, isStored ? savedAt : undefined)
    // Else they stay kept until they are saved: forgotten first, a power cut in that moment would take them.
    if (!useLayoutEditor.getState().dirty) keptEdits.forget()
    open(layout.id)
  }

  function discardKept() {
    setKept(undefined)
    keptEdits.forget()
  }

  async function switchLayout(id: string) {
    // Choosing the layout that is already open asks nothing and does nothing.
    if (id !== layoutId && (await confirmLeave())) open(id)
  }

  async function createLayout(name: string) {
    // Asked before anything is stored, so staying with the current edits leaves no empty layout
    // behind.
    if (!(await confirmLeave())) return
    // The stored names are read after the answer, so the new name is made unique against the list
    // as it is then.
    const created = newLayoutDocument(newId('layout'), uniqueName(name, storedLayouts()), newId('page'))
    if (await persistLayouts((stored) => [...stored, created])) open(created.id)
  }

  async function deleteLayout() {
    if (!doc) return
    // Taken before the waiting starts, so that the question, the removal and the notice all speak
    // of the same layout.
    const { id, name } = doc
    const confirmed = await confirm({
      title: 'Delete layout?',
      message: `Delete “${name}” with all its pages? This cannot be undone.`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (!confirmed) return
    // Must be up before the layout leaves the store and comes down again whether or not that
    // succeeded.
    isDeleting.current = true
    const deleted = await persistLayouts((stored) => stored.filter((each) => each.id !== id))
    isDeleting.current = false
    // After a failure the edits and the address are left as they were.
    if (!deleted) return
    // Only once the layout is gone, as its edits have nothing left to be saved to.
    discardEdits()
    // Replaced, so that Back does not lead to the address of a deleted layout.
    void navigate('/designer', { replace: true })
    notify('info', `Deleted “${name}”`)
  }

  async function importFile({ target }: ChangeEvent<HTMLInputElement>) {
    const file = target.files?.[0]
    // The same file can be chosen again.
    target.value = ''
    if (!file) return
    const read = await readLayoutFile(file)
    // A file that can't be used is reported before the question about unsaved edits, which would
    // then be pointless.
    if (!read.ok) return setImportErrors(read.errors)
    if (!(await confirmLeave())) return
    // Turned into a new layout against the list as it is now, and stamped with the time of the
    // import.
    const imported = { ...asNew(read.layout, storedLayouts()), updatedAt: Date.now() }
    if (!(await persistLayouts((stored) => [...stored, imported]))) return
    notify('success', `Imported “${imported.name}”`)
    open(imported.id)
  }

  // Closes the dialog in any case; a dismissed one gives no name and changes nothing. The check of
  // naming below still sees the value from this render, although it has just been reset. Renaming
  // touches only the working copy and reaches the stored layout when that is saved.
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
      {kept && (
        <KeptEditsDialog layoutName={kept.layout.name} onDiscard={discardKept} onGoOn={() => void goOnWith(kept)} />
      )}
      {question && <UnsavedChangesDialog {...question} />}
      {importErrors && <ImportErrorDialog errors={importErrors} onClose={() => setImportErrors(undefined)} />}
    </>
  )
}

/**
 * Exports the working copy from the store, unsaved edits included.
 */
function exportLayout() {
  const { doc } = useLayoutEditor.getState()
  if (!doc) return
  const text = serializeLayout(doc)
  // The limit counts bytes, while the text's length counts UTF-16 units: an “é” has length 1 but
  // takes two bytes.
  const { size } = new Blob([text])
  // A layout of exactly the limit is still exported; a larger one is refused here, where the user
  // can still choose another way.
  if (size <= MAX_IMPORT_BYTES) return void exportFile(layoutFileName(doc), text)
  const limit = MAX_IMPORT_BYTES / 1024 / 1024
  notify(
    'error',
    `With its pictures this layout has ${megabytes(size)} MB, and no layout file larger than ${limit} MB can be imported again. Save it and export the whole profile instead (Settings → Profiles).`,
  )
}

const OnComputer = () => (
  <EmptyState icon={<DesignServicesIcon />} title={`Layouts are designed on the ${hostNoun()}`}>
    <Typography color="textSecondary" sx={{ maxWidth: 480 }}>
      Open the designer in Corvane there. What is saved appears here at once.
    </Typography>
    <Button component={Link} to="/layouts" variant="contained">
      Open layouts
    </Button>
  </EmptyState>
)

/**
 * Shown while the profile has no layouts, when there is no toolbar to create or import one from.
 */
const NoLayouts = ({ onCreate, onImport }: { onCreate: () => void; onImport: () => void }) => (
  <EmptyState icon={<DesignServicesIcon />} title="Design your own control surface">
    <Typography color="textSecondary" sx={{ maxWidth: 480 }}>
      Drag faders, meters, mutes, scene and action buttons onto a grid, across as many pages as you need. Layouts are
      saved in the current profile.
    </Typography>
    <div>
      <Button variant="contained" onClick={onCreate}>
        Create layout
      </Button>
      <Button onClick={onImport}>Import…</Button>
    </div>
  </EmptyState>
)

const Column = styled('div')({ height: '100%', display: 'flex', flexDirection: 'column' })

export default LayoutDesignerPage
