/*
 * Lays out the designer's toolbar: layout picker and file actions, undo and redo, actions on the
 * selection, the snap and grid switches, then import, export, Run and Save. Undo, redo, selection
 * actions and snapping go straight to the layout editor's store, while whatever concerns whole
 * layouts, navigation or the grid's display goes to the parent through callbacks. Subscriptions to
 * the store decide which buttons are enabled and whether Save is offered.
 */
import AddIcon from '@mui/icons-material/Add'
import ContentCopyIcon from '@mui/icons-material/ContentCopy'
import DeleteIcon from '@mui/icons-material/Delete'
import DeleteForeverIcon from '@mui/icons-material/DeleteForever'
import DownloadIcon from '@mui/icons-material/Download'
import EditIcon from '@mui/icons-material/DriveFileRenameOutline'
import GridOnIcon from '@mui/icons-material/GridOn'
import PlayArrowIcon from '@mui/icons-material/PlayArrow'
import RedoIcon from '@mui/icons-material/Redo'
import StraightenIcon from '@mui/icons-material/Straighten'
import UndoIcon from '@mui/icons-material/Undo'
import UploadIcon from '@mui/icons-material/Upload'
import Button from '@mui/material/Button'
import Divider from '@mui/material/Divider'
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import Tooltip from '@mui/material/Tooltip'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { useLayoutEditor } from '../../state/layoutStore'
import { STACKING } from './stacking'
import { ToolAction } from './ToolAction'

interface DesignerToolbarProps {
  layouts: readonly LayoutDocument[]
  /**
   * The layout being edited. Its name may already differ from that of the entry with the same id
   * in layouts.
   */
  doc: LayoutDocument
  /**
   * Held by the parent, unlike snap, which lives in the editor's store.
   */
  showGrid: boolean
  onShowGrid: (on: boolean) => void
  /**
   * The picker's value comes from doc.id and not from this call, so when the parent turns a switch
   * down, doc and the picker's value stay as they were.
   */
  onSwitch: (layoutId: string) => void
  onNew: () => void
  onRename: () => void
  onDelete: () => void
  onImport: () => void
  onExport: () => void
  onRun: () => void
  /**
   * The button calls this only while there are unsaved edits; otherwise it is disabled and reads
   * Saved.
   */
  onSave: () => void
}

/**
 * Only for the key hints in the labels; nothing here listens for keys. Undo reads ⌘Z on Apple
 * platforms and Ctrl+Z elsewhere, and redo puts ⇧ in front.
 */
const MOD = /Mac|iPhone|iPad/.test(navigator.platform) ? '⌘' : 'Ctrl+'

export function DesignerToolbar(props: DesignerToolbarProps) {
  const { layouts, doc, showGrid, onShowGrid } = props
  // These selectors boil the store down to a yes or no, so they ask for a new render only when the
  // answer flips. When past grows from one entry to two, canUndo stays true and this subscription
  // stays quiet.
  const canUndo = useLayoutEditor(({ past }) => past.length > 0)
  const canRedo = useLayoutEditor(({ future }) => future.length > 0)
  const nothingSelected = useLayoutEditor(({ selection }) => selection.length === 0)
  const snap = useLayoutEditor((editor) => editor.snap)
  const dirty = useLayoutEditor((editor) => editor.dirty)
  // Taken without subscribing, for the actions alone. Values that change, such as snap, must come
  // from the hooks above, or the toolbar would go on showing old ones.
  const editor = useLayoutEditor.getState()
  return (
    <Bar role="toolbar" aria-label="Designer">
      <Choice>
        <ChoiceField
          label="Layout"
          value={doc.id}
          // An edited name shows here before it is saved.
          choices={layouts.map(({ id, name }) => ({ value: id, label: id === doc.id ? doc.name : name }))}
          onChange={props.onSwitch}
        />
      </Choice>
      <ToolAction label="New layout" icon={<AddIcon />} onClick={props.onNew} />
      <ToolAction label="Rename layout" icon={<EditIcon />} onClick={props.onRename} />
      <ToolAction label="Delete layout" icon={<DeleteForeverIcon />} onClick={props.onDelete} />
      <Line />
      <ToolAction label="Undo" keys={`${MOD}Z`} icon={<UndoIcon />} disabled={!canUndo} onClick={editor.undo} />
      <ToolAction label="Redo" keys={`⇧${MOD}Z`} icon={<RedoIcon />} disabled={!canRedo} onClick={editor.redo} />
      <Line />
      <ToolAction
        label="Duplicate"
        keys={`${MOD}D`}
        icon={<ContentCopyIcon />}
        disabled={nothingSelected}
        onClick={() => editor.duplicateSelection()}
      />
      <ToolAction
        label="Delete selection"
        keys="Del"
        icon={<DeleteIcon />}
        color="error"
        disabled={nothingSelected}
        onClick={editor.deleteSelection}
      />
      {STACKING.map(({ step, label, key, shift, icon: Icon }) => (
        <ToolAction
          key={step}
          label={label}
          keys={`${shift ? '⇧' : ''}${MOD}${key}`}
          icon={<Icon />}
          disabled={nothingSelected}
          onClick={() => editor.reorderSelection(step)}
        />
      ))}
      <Line />
      <Tooltip title="Snap moves and resizes to whole grid cells">
        <ToggleButton
          size="small"
          value="snap"
          aria-label="Snap to grid"
          selected={snap}
          onChange={() => editor.setSnap(!snap)}
        >
          <StraightenIcon />
        </ToggleButton>
      </Tooltip>
      <Tooltip title="Show grid">
        <ToggleButton
          size="small"
          value="grid"
          aria-label="Show grid"
          selected={showGrid}
          onChange={() => onShowGrid(!showGrid)}
        >
          <GridOnIcon />
        </ToggleButton>
      </Tooltip>
      <Space />
      <ToolAction label="Import layout from file" icon={<UploadIcon />} onClick={props.onImport} />
      <ToolAction data-once label="Export layout to file" icon={<DownloadIcon />} onClick={props.onExport} />
      <Button size="medium" startIcon={<PlayArrowIcon />} onClick={props.onRun}>
        Run
      </Button>
      <Button size="medium" variant="contained" disabled={!dirty} onClick={props.onSave} sx={{ minWidth: 80 }}>
        {dirty ? 'Save' : 'Saved'}
      </Button>
    </Bar>
  )
}

const Line = () => <Divider orientation="vertical" flexItem sx={{ mx: 0.25 }} />

/**
 * Starts at 190 pixels, never grows, and gives way down to 110 when the bar gets narrow.
 */
const Choice = styled('div')({ flex: '0 1 190px', minWidth: 110 })

/**
 * Takes up the free width, which pushes import, export, Run and Save to the far end.
 */
const Space = styled('div')({ flex: 1 })

/**
 * Must not shrink: it shares a column of fixed height with the canvas below, which has to give way
 * instead.
 */
const Bar = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  // On a tablet everything still fits on one line, and on a phone on several.
  '@media (max-width: 960px)': { flexWrap: 'wrap' },
  padding: theme.spacing(1),
  background: theme.palette.background.paper,
  borderBottom: `1px solid ${theme.palette.divider}`,
  '& .MuiToggleButton-root': { flexShrink: 0, width: 40, height: 40 },
  '& .MuiToggleButton-root svg': { fontSize: 20 },
}))
