/*
 * Shows the loaded scene, steps through the console's show and recalls scenes from a menu. The
 * scene store supplies the console's library and the local scenes; opening the menu takes a
 * snapshot of both, so that rows keep their places while somebody chooses. Steps and recalls go
 * through one helper that closes the menu, waits for the engineer's answer, reports it to the
 * parent and blocks the controls while the scene service works.
 */
import SkipNextIcon from '@mui/icons-material/SkipNext'
import SkipPreviousIcon from '@mui/icons-material/SkipPrevious'
import Button from '@mui/material/Button'
import Divider from '@mui/material/Divider'
import ListItemText from '@mui/material/ListItemText'
import ListSubheader from '@mui/material/ListSubheader'
import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { type ConsoleLibraryScene, placeAndName } from '../../../../shared/domain/consoleLibrary'
import type { SceneSummary } from '../../../../shared/domain/scenes'
import { mayLoadConsoleScenes } from '../../../../shared/permissions/permissions'
import { IconAction } from '../../components/controls/IconAction'
import { offInPlace } from '../../components/controls/offInPlace'
import { useTypedChoice } from '../../components/controls/typedChoice'
import { ignoreStrayKeys } from '../../components/gestures/ignoreStrayKeys'
import { confirmGo, confirmRecall } from '../../components/scenes/confirmRecall'
import { isLastScene, type StepDirection, stepTarget } from '../../components/scenes/confirmStep'
import { aboutScene } from '../../components/scenes/namesakes'
import { sceneService } from '../../services/sceneService'
import { useFreshScenes } from '../../services/useFreshScenes'
import { useConnectionStore } from '../../state/connectionStore'
import { useSceneStore } from '../../state/sceneStore'
import { useCan } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { useDeskLeft } from '../../state/useDeskLeft'
import { UPRIGHT } from './mediaQueries'
import { QuickSaveButton } from './QuickSaveButton'

/** The loaded scene, and the way to others without leaving the faders. */
export function MixerSceneBar(props: SceneBarProps) {
  // The permission is checked outside SceneBar, so that its hooks, with the refreshing of scenes,
  // don't run for somebody who may not recall.
  return useCan({ capability: 'scenes.recall' }) ? <SceneBar {...props} /> : null
}

interface SceneBarProps {
  /** The engineer has agreed to load a scene, and will want the faders. */
  onAgreed?: () => void
}

function SceneBar({ onAgreed }: SceneBarProps) {
  const library = useSceneStore((s) => s.library)
  const lastLoaded = useSceneStore((s) => s.lastLoaded)
  const { supported, showOpen, show = '', scenes, activeIndex, listUncertain = false, localScene } = library
  const localScenes = useSceneStore((s) => s.scenes)
  const loading = useSceneStore((s) => s.loading)
  const status = useConnectionStore(({ connection }) => connection.status)
  const connected = status === 'connected'
  const mayLoad = useSessionStore(({ policy }) => mayLoadConsoleScenes(policy))
  // The GO buttons and the console's part of the menu need all three: a console that supports it,
  // an open show and the right to load from it. Local scenes don't depend on this.
  const isShowOpen = supported && showOpen && mayLoad
  // True while a scene is being loaded, not yet while the question stands.
  const [busy, setBusy] = useState(false)
  // The button that the menu hangs from. It is also the open state: undefined means closed.
  const [anchor, setAnchor] = useState<Element>()
  /** As it was when the list was opened: in a new order the next cue would slip under the finger. */
  const [opened, setOpened] = useState({ isShowOpen, show, scenes, localScenes })
  // Scenes that have arrived since the menu was opened go to the end: opened with A and B, a store
  // that now holds C, A, B gives A, B, C. One deleted meanwhile keeps its row until the menu is
  // opened again.
  const isNew = ({ id }: SceneSummary) => !opened.localScenes.some((scene) => scene.id === id)
  const rows = [...opened.localScenes, ...localScenes.filter(isNew)]
  const typing = useTypedChoice()

  useFreshScenes(connected)
  // A tap in the list would load its scene on the other one.
  useDeskLeft(() => setAnchor(undefined))

  const disabled = !connected || busy
  // Undefined when no scene in the list has the active index.
  const active = scenes.find(({ index }) => index === activeIndex)
  // A console that can't be reached goes on playing it.
  const held = status === 'reconnecting' || status === 'disconnected' ? lastLoaded : active
  // A local scene comes before the console's. The || also catches an empty name, so the button is
  // not left blank.
  const current = (localScene ? localScene.name : held && placeAndName(held)) || 'No scene'

  // The question is passed as a promise that is already running, and its answer goes on to load,
  // which may need more from it than a yes.
  const whenAgreed = async <Yes,>(question: Promise<Yes | false>, load: (yes: Yes) => unknown) => {
    // Closed before waiting, so that no second row can be chosen while the question is open.
    setAnchor(undefined)
    const agreed = await question
    // After a no, the parent isn't told and nothing is loaded.
    if (!agreed) return
    onAgreed?.()
    setBusy(true)
    try {
      await load(agreed)
    } finally {
      // Also reached when loading fails, or the controls would stay disabled.
      setBusy(false)
    }
  }

  const step = (direction: StepDirection) =>
    whenAgreed(confirmGo(direction), () => sceneService.console.step(direction, true))

  // Gives false without an open show, which React renders as nothing. The props from offInPlace
  // are spread last, so that they win over the handlers above them.
  const goButton = (direction: StepDirection, isAtEnd: boolean) =>
    isShowOpen && (
      <IconAction
        {...GO[direction]}
        hint={goHint(stepTarget(library, direction))}
        data-once
        onKeyDown={ignoreStrayKeys}
        onClick={() => void step(direction)}
        {...offInPlace(disabled || isAtEnd)}
      />
    )

  // The snapshot is taken before the refresh is asked for, so the menu opens at once with what is
  // known. New local scenes then join at the end.
  const openMenu = (anchor: Element) => {
    setAnchor(anchor)
    setOpened({ isShowOpen, show, scenes, localScenes })
    // Somebody else may have saved or deleted one meanwhile.
    void sceneService.refresh()
  }

  // Index, name and show are those of the row that was tapped. The question and the call both use
  // the show from the snapshot, so they agree even if the console has opened another one
  // meanwhile.
  const recallFromConsole = ({ index, name }: ConsoleLibraryScene) => {
    const message = `Recall "${name}" (scene ${index} of ${opened.show})? The console will load it immediately.`
    return whenAgreed(confirmRecall({ title: 'Recall console scene', message, confirmLabel: 'Recall' }), () =>
      sceneService.console.recall(index, true, name, opened.show),
    )
  }

  // The answer to the question carries comparedAt, which goes along with the recall.
  const recallLocal = (scene: SceneSummary) => {
    const { id, name } = scene
    const message = `Recall scene "${name}"? This will change the console immediately.`
    const question = confirmRecall({ title: 'Recall scene', message, confirmLabel: 'Recall' }, scene)
    return whenAgreed(question, ({ comparedAt }) => sceneService.recall(id, true, undefined, comparedAt))
  }

  // Rows come from the snapshot, but the mark for the loaded scene follows the store, so it moves
  // while the menu is open. With a local scene loaded no console row is marked. While the
  // console's list is uncertain, just the row of the active scene can be chosen. The divider needs
  // rows on both sides, and the hint about missing scenes waits until loading has ended.
  return (
    <Bar role="group" aria-label="Scene recall">
      {goButton('prev', activeIndex <= 1)}
      <Current
        size="medium"
        variant="outlined"
        color="inherit"
        aria-label={`Recall scene (current: ${current})`}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => openMenu(currentTarget)}
        {...offInPlace(disabled)}
      >
        <span>{current}</span>
      </Current>
      {goButton('next', isLastScene(library))}
      <QuickSaveButton />
      {anchor && (
        <Scenes open anchorEl={anchor} onClose={() => setAnchor(undefined)} slotProps={{ list: typing }}>
          {opened.isShowOpen && <ListSubheader>Console · {opened.show}</ListSubheader>}
          {opened.isShowOpen &&
            opened.scenes.map((scene) => (
              <MenuItem
                key={scene.index}
                selected={!localScene && scene.index === activeIndex}
                disabled={busy || (listUncertain && scene.index !== activeIndex)}
                onClick={() => void recallFromConsole(scene)}
              >
                <ListItemText
                  primary={placeAndName(scene)}
                  secondary={!localScene && scene.index === activeIndex && 'Loaded'}
                />
              </MenuItem>
            ))}
          {opened.isShowOpen && rows.length > 0 && <Divider />}
          {rows.length > 0 && <ListSubheader>Local scenes</ListSubheader>}
          {rows.map((scene) => (
            <MenuItem
              key={scene.id}
              selected={scene.id === localScene?.id}
              disabled={busy}
              onClick={() => void recallLocal(scene)}
            >
              <ListItemText primary={scene.name} secondary={aboutScene(scene, rows)} />
            </MenuItem>
          ))}
          {rows.length === 0 && loading && <MenuItem disabled>Loading scenes…</MenuItem>}
          {rows.length === 0 && !loading && !opened.isShowOpen && (
            <MenuItem disabled sx={{ maxWidth: 300, whiteSpace: 'normal' }}>
              No scenes yet. Save local scenes on the Scenes page{mayLoad && ', or open a show on the console'}.
            </MenuItem>
          )}
        </Scenes>
      )}
    </Bar>
  )
}

/**
 * Keyed by direction, so that goButton can spread label and icon straight into its button.
 */
const GO = {
  prev: { label: 'GO previous scene', icon: <SkipPreviousIcon /> },
  next: { label: 'GO next scene', icon: <SkipNextIcon /> },
}

/**
 * Without a target the hint is undefined.
 */
const goHint = (target: ConsoleLibraryScene | undefined) => target && `GO ${placeAndName(target)} of the console’s show`

/** Keeps its width whatever the scene is called: the buttons beside it stay under the hand. */
const Bar = styled('div')({
  flex: '100 1 200px',
  minWidth: 0,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'flex-end',
  maxWidth: 380,
  // Beside the mute groups.
  [UPRIGHT]: { order: 1, flexBasis: 300 },
})

/**
 * A flex item doesn't shrink below its content unless minWidth is 0; without it a long name would
 * push the GO buttons aside instead of ending in an ellipsis.
 */
const Current = styled(Button)(({ theme }) => ({
  borderColor: theme.palette.divider,
  flex: 1,
  minWidth: 0,
  maxWidth: 240,
  minHeight: 44,
  padding: '0 8px',
  '& span': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap', fontWeight: 700 },
}))

/**
 * The height follows the window but stops at 640 px. In a window 600 px high the limit is 504 px,
 * and longer lists scroll.
 */
const Scenes = styled(Menu)({
  '& .MuiMenu-paper': { maxHeight: 'min(640px, 100% - 96px)', minWidth: 260 },
  // A second line fits in: one that comes while the list is open would push the rows below it away.
  '& .MuiMenuItem-root': { minHeight: 44, paddingBlock: 3 },
  '& .MuiListItemText-root': { margin: 0 },
  '& .MuiListItemText-primary': { lineHeight: 1.25 },
  '& .MuiListItemText-secondary': { whiteSpace: 'normal', lineHeight: 1.2 },
})
