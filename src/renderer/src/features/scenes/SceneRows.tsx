/*
 * Lists the scenes with their actions, and handles mouse and keyboard for all rows in one place.
 * Events bubble up to the list, which finds the scene through the row's data attribute and the
 * action through the button's, then tells the parent; selection comes back as a prop. Only part of
 * a long list is drawn: a marker at its end asks for the next batch, and the selected row is drawn
 * in any case.
 */
import DeleteIcon from '@mui/icons-material/DeleteOutlined'
import RenameIcon from '@mui/icons-material/DriveFileRenameOutline'
import OverwriteIcon from '@mui/icons-material/SaveAs'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type KeyboardEvent, type MouseEvent, memo, useEffect, useRef, useState } from 'react'
import type { SceneSummary } from '../../../../shared/domain/scenes'
import { clamp } from '../../../../shared/utils/faderLaw'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { IconAction } from '../../components/controls/IconAction'
import { offInPlace } from '../../components/controls/offInPlace'
import { hasNamesake } from '../../components/scenes/namesakes'
import { useSceneStore } from '../../state/sceneStore'
import type { TimeStyle } from '../../utils/dateAndTime'
import { Row, RowList } from './rows'
import { formatSceneTime } from './sceneList'

export type SceneAction = 'recall' | 'overwrite' | 'rename' | 'delete'

interface RowState {
  /** Why not. */
  recallBlocked: string | undefined
  /**
   * Undefined allows overwriting; a text switches the button off and becomes its hint.
   */
  saveBlocked: string | undefined
  mayManage: boolean
}

interface SceneRowsProps extends RowState {
  scenes: readonly SceneSummary[]
  selectedId: string | undefined
  recallingId: string | undefined
  onSelect: (id: string) => void
  onAct: (action: SceneAction, scene: SceneSummary) => void
}

/** Rows are costly, and a venue keeps a thousand scenes: further ones are drawn as the list is scrolled. */
const ROWS_AT_ONCE = 25

export function SceneRows({ scenes, selectedId, recallingId, onSelect, onAct, ...state }: SceneRowsProps) {
  const list = useRef<HTMLUListElement>(null)
  // Set by the arrow keys just before they change the selection. A click or a change from outside
  // leaves it false, so the focus isn't pulled away then.
  const focusFollows = useRef(false)
  // An id from this session comes first. Without one, the local scene counts only if its two times
  // are equal; with no local scene both are undefined, and so is the result.
  const lastRecalledId = useSceneStore(({ lastRecalledId: id, library: { localScene } }) =>
    // After a restart only the computer still knows. One that was saved since is a copy that nobody has recalled.
    id === undefined && localScene?.at === localScene?.loadedAt ? localScene?.id : id,
  )
  const [drawn, setDrawn] = useState(ROWS_AT_ONCE)
  const selectedAt = scenes.findIndex(({ id }) => id === selectedId)
  // Reaches one row past the selected one. With the selection at index 40 that makes 42 rows
  // although only 25 were asked for; with none selected the index is -1, and the number drawn
  // decides.
  const rows = scenes.slice(0, Math.max(drawn, selectedAt + 2))

  // Has to wait for the render with the new selection: only then does the new row exist for
  // certain and carry the attribute that is searched for.
  useEffect(() => {
    if (!focusFollows.current || selectedId === undefined) return
    focusFollows.current = false
    list.current?.querySelector<HTMLElement>('[aria-current=true]')?.focus()
  }, [selectedId])

  /** One for all rows, so that they are redrawn only when their own scene changes. */
  function onClick({ target }: MouseEvent) {
    const scene = sceneAt(scenes, target)
    if (!scene) return
    onSelect(scene.id)
    // The buttons have no handlers of their own, so each needs its data-action to do anything. The
    // scene is selected before the action is passed on.
    const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset.action
    if (action) onAct(action as SceneAction, scene)
  }

  function onDoubleClick({ target }: MouseEvent) {
    const scene = sceneAt(scenes, target)
    // A double click on a button has already arrived as two clicks, and must not add a recall.
    if (scene && !(target as Element).closest('button')) onAct('recall', scene)
  }

  function onKeyDown(event: KeyboardEvent) {
    if (!(event.target as HTMLElement).matches('[data-scene]')) return // a button's own key
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault()
      const step = event.key === 'ArrowDown' ? 1 : -1
      // With nothing selected, either arrow picks the first scene. At the end of ten scenes, down
      // gives clamp(10, 0, 9) = 9, the same scene again, and the next line stops there. An empty
      // list yields undefined and stops as well.
      const next = scenes[selectedAt < 0 ? 0 : clamp(selectedAt + step, 0, scenes.length - 1)]
      if (!next || next.id === selectedId) return
      focusFollows.current = true
      onSelect(next.id)
    } else if (event.key === 'Enter') {
      event.preventDefault()
      const scene = sceneAt(scenes, event.target)
      // A key that is held down recalls once, not again with every repeat.
      if (!scene || event.repeat) return
      onSelect(scene.id)
      onAct('recall', scene)
    }
  }

  // The marker is keyed by the number of rows, so each batch mounts a new one whose observer
  // reports afresh. Under the old one a marker that stayed in range after 25 more rows would cause
  // no further report, and the list would stop growing. For the time style a row is compared only
  // with its direct neighbours.
  return (
    <>
      <RowList ref={list} aria-label="Scenes" onClick={onClick} onDoubleClick={onDoubleClick} onKeyDown={onKeyDown}>
        {rows.map((scene, at) => (
          <SceneRow
            key={scene.id}
            scene={scene}
            // In a list by name they stand beside it.
            time={hasNamesake(scene, scenes.slice(Math.max(0, at - 1), at + 2)) ? 'medium' : 'short'}
            selected={scene.id === selectedId}
            lastRecalled={scene.id === lastRecalledId}
            recalling={recallingId === undefined ? 'none' : recallingId === scene.id ? 'this' : 'another'}
            {...state}
          />
        ))}
      </RowList>
      {rows.length < scenes.length && <More key={rows.length} onSeen={() => setDrawn(rows.length + ROWS_AT_ONCE)} />}
    </>
  )
}

const sceneAt = (scenes: readonly SceneSummary[], target: EventTarget) => {
  // A click between the rows finds no such element, so the id is undefined and no scene matches.
  const id = (target as Element).closest<HTMLElement>('[data-scene]')?.dataset.scene
  return scenes.find((scene) => scene.id === id)
}

interface SceneRowProps extends RowState {
  scene: SceneSummary
  time: TimeStyle
  selected: boolean
  lastRecalled: boolean
  recalling: 'none' | 'this' | 'another'
}

/**
 * The memo compares props shallowly. Handing each row a fresh handler or object would redraw the
 * whole list at every arrow key; as it is, a new selection changes the props of just the old and
 * the new row.
 */
const SceneRow = memo(function SceneRow({
  scene: { id, name, notes, updatedAt, paramCount },
  time,
  selected,
  lastRecalled,
  recalling,
  recallBlocked,
  saveBlocked,
  mayManage,
}: SceneRowProps) {
  // The two attributes are relied on by the list: data-scene leads from an event to its scene, and
  // aria-current marks the row that takes the focus.
  return (
    <Row data-scene={id} tabIndex={0} aria-current={selected}>
      <Text>
        <Name>
          {name}
          {lastRecalled && <Chip size="small" color="success" variant="outlined" label="Last recalled" />}
        </Name>
        <Facts>
          Updated {formatSceneTime(updatedAt, time)}
          {paramCount !== undefined && ` · ${paramCount.toLocaleString()} parameters`}
        </Facts>
        {notes && (
          <Typography variant="body2" sx={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
            {notes}
          </Typography>
        )}
      </Text>
      {mayManage && (
        <>
          <IconAction
            data-action="overwrite"
            label={`Overwrite ${name}`}
            hint={saveBlocked ?? 'Overwrite with current console state'}
            icon={<OverwriteIcon />}
            disabled={saveBlocked !== undefined}
          />
          <IconAction data-action="rename" label={`Rename ${name}`} hint="Rename" icon={<RenameIcon />} />
          <IconAction data-action="delete" label={`Delete ${name}`} hint="Delete" icon={<DeleteIcon />} />
        </>
      )}
      <HintTooltip title={recallBlocked ?? ''}>
        <Button
          data-action="recall"
          aria-label={`Recall ${name}`}
          variant={selected ? 'contained' : 'outlined'}
          sx={{ minWidth: 96 }}
          {...offInPlace(recallBlocked !== undefined || recalling !== 'none')}
        >
          {recalling === 'this' ? <CircularProgress size={24} /> : 'Recall'}
        </Button>
      </HintTooltip>
    </Row>
  )
})

/** Stands at the end of what is drawn, and asks for more before it comes into view. */
function More({ onSeen }: { onSeen: () => void }) {
  const end = useRef<HTMLDivElement>(null)
  // Keeps the callback of the first render. That is enough, because the marker is mounted anew
  // whenever the number of rows in that callback changes.
  const seen = useRef(onSeen)
  useEffect(() => {
    // The margin makes the marker count as visible while it is still up to 1000 px away, so that
    // rows are there before the scrolling reaches them.
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && seen.current(), {
      rootMargin: '1000px',
    })
    if (end.current) observer.observe(end.current)
    return () => observer.disconnect()
  }, [])
  return <div ref={end} style={{ height: 1 }} />
}

const Text = styled('div')({ flex: '1 1 260px', minWidth: 0 })

const Name = styled('div')(({ theme }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
  fontWeight: 700,
  overflowWrap: 'anywhere',
}))

const Facts = styled('div')(({ theme }) => ({
  color: theme.palette.text.secondary,
  font: '12px/1.6 var(--cv-mono)',
}))
