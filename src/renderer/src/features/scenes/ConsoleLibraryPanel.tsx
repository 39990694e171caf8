/*
 * Lists the scenes of the show open on the console and recalls them, by row or step by step. The
 * panel reads the library from the scene store and asks for a refresh on connecting; until there
 * is a connection, support and an open show, notices stand in for the list. Each recall or step is
 * confirmed first and then run through one shared busy state, so two can't be at work at once. The
 * row marked as loaded follows the store's active index, whereas the selected row is local and has
 * no effect on the console.
 */
import PreviousIcon from '@mui/icons-material/ArrowBack'
import NextIcon from '@mui/icons-material/ArrowForward'
import RefreshIcon from '@mui/icons-material/Refresh'
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import {
  type ConsoleLibraryScene,
  type ConsoleLibraryState,
  placeAndName,
} from '../../../../shared/domain/consoleLibrary'
import { confirm } from '../../components/controls/confirm'
import { IconAction } from '../../components/controls/IconAction'
import { offInPlace } from '../../components/controls/offInPlace'
import { useWorking } from '../../components/controls/useWorking'
import { ignoreStrayKeys } from '../../components/gestures/ignoreStrayKeys'
import { confirmStep, isLastScene } from '../../components/scenes/confirmStep'
import { sceneService } from '../../services/sceneService'
import { useConnectionStore } from '../../state/connectionStore'
import { useSceneStore } from '../../state/sceneStore'
import { Row, RowList } from './rows'

/** The show that is open on the console. */
export function ConsoleLibraryPanel() {
  const connected = useConnectionStore(({ connection }) => connection.status === 'connected')
  const library = useSceneStore((store) => store.library)
  // Runs on opening and again after each reconnection, as the show may have changed in between.
  useEffect(() => {
    if (connected) void sceneService.console.refresh()
  }, [connected])

  // The order matters: without a connection the library in the store says nothing about a console,
  // so support is judged only after this. The hooks stand above, as they have to run on each
  // render.
  if (!connected) return <Alert severity="info">Connect to a console to see the scenes stored on it.</Alert>
  if (!library.supported) {
    return <Alert severity="info">This console does not expose its scene library for remote control.</Alert>
  }
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 2 }}>
      <ShowLine library={library} />
      {library.showOpen ? (
        <OpenShow library={library} />
      ) : (
        <Alert severity="warning">
          No show is open on the console. On the WING, open a show from the Library (Open Show); its scenes will appear
          here automatically.
        </Alert>
      )}
      <Typography variant="body2" color="textSecondary">
        Storing, renaming and deleting console scenes is done on the console itself. Use Local scenes to keep snapshots
        in Corvane.
      </Typography>
    </Box>
  )
}

function ShowLine({ library }: { library: ConsoleLibraryState }) {
  // An active index that matches no scene in the list finds nothing, and the line then says that
  // no scene is loaded.
  const active = library.scenes.find(({ index }) => index === library.activeIndex)
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', flexWrap: 'wrap', gap: 1.5 }}>
      <Typography sx={{ fontWeight: 700 }}>Show</Typography>
      {library.showOpen ? <Chip color="primary" label={library.show} /> : 'No show open'}
      <Typography color="textSecondary" sx={{ flex: 1 }}>
        {library.showOpen && (active ? `Loaded: ${placeAndName(active)}` : 'No scene loaded')}
      </Typography>
      <IconAction
        label="Refresh console library"
        hint="Re-read the console library"
        icon={<RefreshIcon />}
        onClick={() => void sceneService.console.refresh()}
      />
    </Box>
  )
}

function OpenShow({ library }: { library: ConsoleLibraryState }) {
  const { scenes, activeIndex, listUncertain, consoleConfirmsLoad } = library
  const [selected, setSelected] = useState<number>()
  // Shared by both GO buttons and all rows: while one action runs, the others are switched off.
  const [busy, work] = useWorking()
  // Attached to the loaded row alone, so it moves along as another scene becomes active, and is
  // empty if none is.
  const loaded = useRef<HTMLLIElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another scene is loaded
  useEffect(() => {
    // With 'nearest' the list stays put if the row is already in view. The scroll margin of the
    // rows counts as part of them here, which keeps the loaded one from ending up beneath the
    // sticky buttons.
    loaded.current?.scrollIntoView({ block: 'nearest' })
  }, [activeIndex])
  // In a list that wasn't read reliably, a name may stand at the wrong number, and recalling by
  // number could load another scene than the one shown. The loaded scene is exempt.
  const isRecallable = (scene: ConsoleLibraryScene) => !listUncertain || scene.index === activeIndex

  // The button, a double click on the row and Enter all end up here, and the last two pass no
  // disabled button, so the conditions are tested again. A double click on the button itself isn't
  // counted as one on the row, or it would ask once more.
  async function recall(scene: ConsoleLibraryScene) {
    if (busy || !isRecallable(scene)) return
    const agreed = await confirm({
      title: 'Recall console scene',
      message: `Recall "${scene.name}" (scene ${scene.index} of ${library.show})? The console will load it immediately.`,
      confirmLabel: 'Recall',
      onDesk: true,
    })
    // The name and the show go along with the number, so the service gets the same three things
    // that the question named.
    if (agreed) await work(() => sceneService.console.recall(scene.index, true, scene.name, library.show))
  }

  // Busy is tested before asking, so no question appears while another recall is still running.
  // Declining sends nothing.
  async function step(direction: 'next' | 'prev') {
    if (!busy && (await confirmStep(direction))) await work(() => sceneService.console.step(direction, true))
  }

  // One handler on the list serves all rows, which name their scene in data-scene. With the focus
  // on a Recall button the target has no such number, Number gives NaN and no scene matches, so
  // Enter keeps its usual effect there. A held key repeats and is ignored, as it would ask again
  // and again.
  function onKeyDown(event: KeyboardEvent) {
    const index = Number((event.target as HTMLElement).dataset.scene)
    const scene = scenes.find((each) => each.index === index)
    if (event.key !== 'Enter' || event.repeat || !scene) return
    event.preventDefault()
    setSelected(index)
    void recall(scene)
  }

  return (
    <>
      <Steps>
        <Go
          size="medium"
          variant="outlined"
          startIcon={<PreviousIcon />}
          onKeyDown={ignoreStrayKeys}
          onClick={() => void step('prev')}
          {...offInPlace(busy || activeIndex <= 1)}
        >
          GO previous
        </Go>
        <Go
          size="medium"
          variant="contained"
          endIcon={<NextIcon />}
          onKeyDown={ignoreStrayKeys}
          onClick={() => void step('next')}
          {...offInPlace(busy || isLastScene(library))}
        >
          GO next
        </Go>
      </Steps>
      {listUncertain && (
        <Alert severity="warning">
          The console's scene list couldn't be read reliably (a scene name may contain a comma), so only the loaded
          scene can be recalled from here. Use GO next / previous, or recall scenes on the console.
        </Alert>
      )}
      {consoleConfirmsLoad && (
        <Alert severity="info">
          The console is set to confirm snapshot loads. Depending on firmware, a load may also need confirming on the
          desk.
        </Alert>
      )}
      {scenes.length === 0 ? (
        <Alert severity="info">The open show has no scenes.</Alert>
      ) : (
        <RowList aria-label="Console scenes" onKeyDown={onKeyDown}>
          {scenes.map((scene) => {
            // Decides the whole look of the row: the ref to scroll to, the chip, the bold name and
            // the quieter button. It is independent of the selection, so a row can be loaded,
            // selected, both or neither.
            const active = scene.index === activeIndex
            return (
              <Row
                key={scene.index}
                ref={active ? loaded : undefined}
                style={FOLLOWED}
                data-scene={scene.index}
                data-active={active}
                aria-current={scene.index === selected}
                tabIndex={0}
                onClick={() => setSelected(scene.index)}
                onDoubleClick={({ target }) => !(target as Element).closest('button') && void recall(scene)}
              >
                <Place>{scene.index}</Place>
                <span style={{ flex: 1, fontWeight: active ? 700 : 400, overflowWrap: 'anywhere' }}>{scene.name}</span>
                {active && <Chip size="small" color="success" label="Loaded" />}
                <Button
                  size="medium"
                  aria-label={`Recall console scene ${scene.name}`}
                  variant={active ? 'outlined' : 'contained'}
                  onClick={() => void recall(scene)}
                  sx={{ minHeight: 40 }}
                  {...offInPlace(busy || !isRecallable(scene))}
                >
                  Recall
                </Button>
              </Row>
            )
          })}
        </RowList>
      )}
    </>
  )
}

/** In reach also far down a long show. */
const Steps = styled('div')(({ theme }) => ({
  position: 'sticky',
  top: 0,
  zIndex: 1,
  display: 'grid',
  gridTemplateColumns: '1fr 1fr',
  gap: theme.spacing(2),
  padding: theme.spacing(1, 0),
  background: theme.palette.background.default,
}))

/** Clear of the buttons above, and with the next few scenes in sight. */
const FOLLOWED = { scrollMargin: '100px 0 25vh' }

const Go = styled(Button)({ minHeight: 72, fontSize: 20 })

/**
 * Room for three digits, set to the right, so that the names start at the same place beside 7 and
 * 112.
 */
const Place = styled('span')(({ theme }) => ({
  minWidth: '3ch',
  textAlign: 'right',
  color: theme.palette.text.secondary,
  fontFamily: 'var(--cv-mono)',
}))
