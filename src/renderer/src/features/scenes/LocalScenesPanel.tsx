/*
 * Lists the stored scenes and runs the actions on them: recalling, saving, overwriting, renaming
 * and deleting. The scenes come from the scene store, pass through a search filter and go to
 * SceneRows, whose actions return through act. Recall and delete ask for confirmation straight
 * away, while the other actions open one dialog held in a single piece of state. Questions and
 * dialogs can stay open for long, so the handlers compare the scene they were given with the
 * stored one, or check that it is still wanted, before they change anything.
 */
import RefreshIcon from '@mui/icons-material/Refresh'
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useDeferredValue, useMemo, useRef, useState } from 'react'
import { SCENE_SECTIONS, type SceneScope, type SceneSection, type SceneSummary } from '../../../../shared/domain/scenes'
import { confirm } from '../../components/controls/confirm'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { IconAction } from '../../components/controls/IconAction'
import { isAsShown } from '../../components/controls/isAsShown'
import { mayReplace } from '../../components/controls/mayReplace'
import { PageHead } from '../../components/frame/PageHead'
import { isStillCalled } from '../../components/scenes/confirmRecall'
import { heldScene } from '../../components/scenes/heldScene'
import { whichNote } from '../../components/scenes/namesakes'
import { elsewhereNote, recallQuestion } from '../../components/scenes/recallQuestion'
import { savedMutes } from '../../components/scenes/SavedMutesNote'
import { saveScene } from '../../components/scenes/saveScene'
import { sceneService } from '../../services/sceneService'
import { useFreshScenes } from '../../services/useFreshScenes'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { storedScene, useSceneStore } from '../../state/sceneStore'
import { useCan } from '../../state/selectors'
import { sectionNames } from '../../utils/sceneSections'
import { BlankConsoleDialog } from './BlankConsoleDialog'
import { layoutButtonsNote } from './layoutButtonsNote'
import { RecallSafes } from './RecallSafes'
import { RenameSceneDialog } from './RenameSceneDialog'
import { SaveSceneDialog, type SaveSceneValues } from './SaveSceneDialog'
import { type SceneAction, SceneRows } from './SceneRows'
import { filterScenes } from './sceneList'

/**
 * A single value holds the open dialog, so two can't be open together. Only overwriting and
 * renaming need a scene, and the union makes it impossible to open those without one.
 */
type OpenDialog = { kind: 'save' | 'blank' } | { kind: 'overwrite' | 'rename'; scene: SceneSummary }

interface LocalScenesPanelProps {
  /** What a recall may change. */
  sections: readonly SceneSection[]
  onSections: (sections: readonly SceneSection[]) => void
}

/** The scenes kept on this computer. */
export function LocalScenesPanel({ sections, onSections }: LocalScenesPanelProps) {
  const { scenes, loading } = useSceneStore()
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  const mayManage = useCan({ capability: 'scenes.manage' })
  const [query, setQuery] = useState('')
  const [selectedId, setSelectedId] = useState<string>()
  const [dialog, setDialog] = useState<OpenDialog>()
  // Drives what the rows show during a recall. The ref below is the actual lock: state set here
  // would only be seen after the next render, too late for a second click handled by the same
  // closure.
  const [recallingId, setRecallingId] = useState<string>()
  const recalling = useRef(false)
  // Letters show at once, however many scenes there are to draw.
  const searched = useDeferredValue(query)
  // Works from the deferred query, so the list may trail the text field for a moment.
  const visible = useMemo(() => filterScenes(scenes, searched), [scenes, searched])
  const close = () => setDialog(undefined)
  /** For an answer that comes late: by then another dialog may be open, and somebody typing in it. */
  const closeThis = () => setDialog((open) => (open === dialog ? undefined : open))

  useFreshScenes()

  // True as soon as one section is left out. With every section chosen, recall sends no scope of
  // its own.
  const safesActive = sections.length < SCENE_SECTIONS.length
  // Both the flag and its explanation: undefined means that recalling is possible, and a string
  // says why not. A missing connection is reported ahead of an empty selection.
  const recallBlocked = !connected
    ? 'Connect to a console to recall scenes.'
    : sections.length === 0
      ? 'Select at least one section to recall.'
      : undefined
  const saveBlocked = connected
    ? undefined
    : 'Connect to a console to save scenes — a scene captures the live console state.'

  // Asks first, then recalls through sceneService. The lock is taken only after the answer, so an
  // unanswered question doesn't mark a row as recalling.
  async function recall(scene: SceneSummary) {
    const { id, name, scope } = scene
    if (recallBlocked || recalling.current) return
    const only = safesActive ? ` Only these sections will be recalled: ${sectionNames(sections)}.` : ''
    // What the scene holds and the selection lets through. A scene with sections A and B, recalled
    // with B and C selected, brings only B, and the question is built for that.
    const brought = scope.sections.filter((each) => sections.includes(each))
    const message = `Recall scene “${name}”? This will change the console immediately.${only}`
    const question = await recallQuestion(message, scene, brought)
    const agreed = await confirm({ title: 'Recall scene', ...question, confirmLabel: 'Recall', onDesk: true })
    // Checked again because time passed at both awaits: another recall may have begun, or this
    // scene may no longer be the one called for.
    if (!agreed || recalling.current || !isStillCalled(scene)) return
    recalling.current = true
    setRecallingId(id)
    try {
      // Copied into a new array because the prop is readonly. Undefined stands for no restriction.
      const recalled: SceneScope | undefined = safesActive ? { sections: [...sections], strips: 'all' } : undefined
      // The comparedAt function is optional and is called here, after the answer, not when the
      // question was put together.
      await sceneService.recall(id, true, recalled, question.comparedAt?.())
    } finally {
      // In finally, so that a recall that throws doesn't leave the panel locked.
      recalling.current = false
      setRecallingId(undefined)
    }
  }

  // Serves both new scenes and overwriting. With a replaced scene, its id and the overwrite flag
  // go along and its strip scope is kept; without one the scope is all strips. Empty notes are
  // left out of the options altogether.
  async function save({ name, notes, sections }: SaveSceneValues, replaced?: SceneSummary) {
    const saved = await saveScene(
      name,
      // One microphone's scene would turn into everybody's, and its button open them all.
      { sections, strips: replaced?.scope.strips ?? 'all' },
      { ...(notes && { notes }), ...(replaced && { id: replaced.id, overwrite: true }) },
    )
    // A save that didn't succeed leaves the dialog open with what was typed.
    if (saved) closeThis()
  }

  // Puts the consequences into one question, checks the stored scene after the answer, and then
  // hands over to save with the scene to be replaced.
  async function overwrite(scene: SceneSummary, values: SaveSceneValues) {
    // Remembered before the question, so that isStillTrue can tell whether the held scene has
    // changed since. The same check serves the question and mayReplace.
    const held = heldScene()
    const isStillTrue = async () => heldScene() === held
    // Sections the scene didn't hold before. If it holds A and the dialog returns A and B, the
    // message announces B; a section dropped from the scene isn't mentioned.
    const added = values.sections.filter((section) => !scene.scope.sections.includes(section))
    // A button that loads it without a question would bring back yesterday's patch, too.
    const grows = added.length > 0 ? ` From then on it also holds: ${sectionNames(added)}.` : ''
    // Whoever corrects a song in the break would have it begin in silence.
    const mutes = scene.scope.strips === 'all' && savedMutes(useConsoleStore.getState().values, values.sections)
    const agreed = await confirm({
      title: 'Overwrite scene',
      message: `Overwrite “${scene.name}” with the current console state?${whichNote(scene)}${elsewhereNote(scene)} The previous contents of this scene will be lost.${grows}`,
      effects: mutes ? [{ what: 'When recalled', where: `Muted again: ${mutes}` }] : [],
      confirmLabel: 'Overwrite',
      onDesk: true,
      destructive: true,
      isStillTrue,
    })
    // The stored scene is looked up only after agreement, so mayReplace compares the scene as
    // shown with its state at that moment. Declining at either point saves nothing, and the dialog
    // stays open.
    if (agreed && (await mayReplace(scene, storedScene(scene.id), `“${scene.name}”`, isStillTrue)))
      await save(values, scene)
  }

  // The message waits for layoutButtonsNote, so the question appears only once that note is ready.
  async function remove(scene: SceneSummary) {
    const { id, name } = scene
    const agreed = await confirm({
      title: 'Delete scene',
      message: `Delete scene “${name}”? This cannot be undone.${whichNote(scene)}${await layoutButtonsNote(id)}`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (!agreed) return
    // The list may have aged while the question was open. Reloading first makes the lookup on the
    // next line compare against current scenes.
    await sceneService.refresh()
    // The selection is cleared only if the removal succeeded and this scene is still the selected
    // one; a row selected meanwhile stays selected.
    if (isAsShown(name, scene, storedScene(id)) && (await sceneService.remove(id, true)))
      setSelectedId((selected) => (selected === id ? undefined : selected))
  }

  // Recall and delete bring their own questions. The remaining actions share their names with
  // dialog kinds, so a new action needs either a branch here or a matching kind in OpenDialog.
  function act(action: SceneAction, scene: SceneSummary) {
    if (action === 'recall') void recall(scene)
    else if (action === 'delete') void remove(scene)
    else setDialog({ kind: action, scene })
  }

  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
        <Box sx={{ flex: '1 1 280px' }}>
          <PageHead title="Scenes">
            Snapshots of the console stored on this computer. Select a scene and press Enter or Recall.
          </PageHead>
        </Box>
        <IconAction
          label="Refresh scenes"
          hint="Reload scene list"
          icon={loading ? <CircularProgress size={24} /> : <RefreshIcon />}
          disabled={loading}
          onClick={() => void sceneService.refresh()}
        />
        {mayManage && (
          <>
            <HintTooltip
              title={
                connected
                  ? 'Reset the console to clean defaults (a backup scene is saved first)'
                  : 'Connect to a console first'
              }
            >
              <Button
                variant="outlined"
                color="error"
                disabled={!connected}
                onClick={() => setDialog({ kind: 'blank' })}
              >
                Blank console…
              </Button>
            </HintTooltip>
            <HintTooltip title={saveBlocked ?? ''}>
              <Button
                variant="contained"
                disabled={saveBlocked !== undefined}
                onClick={() => setDialog({ kind: 'save' })}
              >
                Save new scene
              </Button>
            </HintTooltip>
          </>
        )}
      </Box>

      {!connected && (
        <Alert severity="info">
          Not connected to a console. You can browse scenes, but saving and recalling require a live connection.
        </Alert>
      )}
      <RecallSafes sections={sections} onChange={onSections} />
      <TextField
        placeholder="Search scenes by name or notes"
        value={query}
        onChange={({ target }) => setQuery(target.value)}
        slotProps={{ htmlInput: { 'aria-label': 'Search scenes', type: 'search', autoComplete: 'off' } }}
      />

      {visible.length > 0 ? (
        <SceneRows
          scenes={visible}
          selectedId={selectedId}
          recallingId={recallingId}
          recallBlocked={recallBlocked}
          saveBlocked={saveBlocked}
          mayManage={mayManage}
          onSelect={setSelectedId}
          onAct={act}
        />
      ) : (
        <Box sx={{ py: 6, textAlign: 'center' }}>
          <Typography color="textSecondary">
            {loading
              ? 'Loading scenes…'
              : scenes.length === 0
                ? 'No scenes saved yet.'
                : 'No scenes match your search.'}
          </Typography>
          {scenes.length === 0 && !loading && mayManage && connected && (
            <Button variant="outlined" sx={{ mt: 2 }} onClick={() => setDialog({ kind: 'save' })}>
              Save the current console state
            </Button>
          )}
        </Box>
      )}

      {(dialog?.kind === 'save' || dialog?.kind === 'overwrite') && (
        <SaveSceneDialog
          overwrite={dialog.kind === 'overwrite' ? dialog.scene : undefined}
          existingNames={scenes.map(({ name }) => name)}
          onCancel={close}
          onSubmit={(values) => (dialog.kind === 'overwrite' ? overwrite(dialog.scene, values) : save(values))}
        />
      )}
      {dialog?.kind === 'rename' && (
        <RenameSceneDialog
          scene={dialog.scene}
          onCancel={close}
          onSubmit={async (name) => {
            // The name as it was when the dialog opened. It is compared with the stored name, so
            // that a rename made elsewhere in the meantime isn't replaced unnoticed.
            const { id, name: before } = dialog.scene
            if (!(await mayReplace(before, storedScene(id)?.name, `“${before}”`))) return
            // Closes only after a successful rename, and only if this dialog is still the open
            // one.
            if (await sceneService.rename(id, name)) closeThis()
          }}
        />
      )}
      {dialog?.kind === 'blank' && <BlankConsoleDialog onClose={closeThis} />}
    </Box>
  )
}
