/*
 * Edits one patch list in a form: name, notes, and a line per input with its 48 V flag. The editor
 * owns the draft; LineTable shows its lines and hands back a whole new array for each change.
 * Lines can be typed, pasted into the table, or entered as text in a box that takes the table's
 * place, and both ways of pasting go through the same parser, whose doubts appear as the form's
 * status. While the draft differs from its start it is also written to keptPatchList, and it is
 * forgotten on unmount.
 */
import AddIcon from '@mui/icons-material/Add'
import RemoveIcon from '@mui/icons-material/Close'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Checkbox from '@mui/material/Checkbox'
import IconButton from '@mui/material/IconButton'
import InputBase from '@mui/material/InputBase'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ClipboardEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import {
  BLANK_LINE,
  isBlank,
  PATCH_LIST_MAX_LINES,
  PATCH_NAME_MAX,
  type PatchLine,
} from '../../../../shared/domain/patchLists'
import { sameContent } from '../../../../shared/utils/sameContent'
import { FormDialog } from '../../components/controls/FormDialog'
import { api } from '../../services/api'
import { notify, notifyError } from '../../services/notices'
import { ink } from '../../theme/ink'
import { keptPatchList, type PatchListDraft } from './keptPatchList'
import { parsePatchText, patchText } from './patchText/patchText'

interface PatchListEditorProps {
  /**
   * The state that counts as unchanged. Its id is undefined for a list that hasn't been stored
   * yet.
   */
  start: PatchListDraft
  onClose: () => void
}

export function PatchListEditor({ start, onClose }: PatchListEditorProps) {
  // A draft kept for this same start takes precedence, so interrupted work continues where it was.
  // The start itself stays untouched as the yardstick for isChanged.
  const [draft, setDraft] = useState(() => keptPatchList.draftOf(start) ?? start)
  // Undefined while the table is shown; a string, even an empty one, while the text box is open.
  // Saving is held back during that time, since the text isn't part of the draft yet.
  const [pasted, setPasted] = useState<string>()
  const [doubt, setDoubt] = useState('')
  const { id, name, notes, lines } = draft
  // The lines in text form. It fills the text box, and comparing against it tells whether the box
  // holds anything new.
  const asText = patchText(lines)
  const setLines = (next: PatchLine[]) => setDraft({ ...draft, lines: next })
  // Compares by content, so typing a letter and deleting it again counts as unchanged.
  const isChanged = !sameContent(draft, start)

  useEffect(() => {
    // A list that nobody has changed would open by itself at the next start.
    if (isChanged) keptPatchList.write({ start, draft })
    else keptPatchList.forget()
  }, [start, draft, isChanged])
  // Forgets on unmount, whether the list was saved or cancelled. A page that goes away without
  // unmounting doesn't run this cleanup, and that is when a kept draft outlives the editor.
  useEffect(() => keptPatchList.forget, [])

  // Not a pure parser: it also replaces the doubt shown in the form, so call it from event
  // handlers and not while rendering.
  function read(text: string): PatchLine[] {
    const list = parsePatchText(text)
    setDoubt(list.doubt)
    return list.lines
  }

  /** Enter in the name would save a list that holds nothing yet. */
  function goToFirstLine(event: KeyboardEvent<HTMLElement>) {
    // There is no table body while the text box is open, so nothing is found then and Enter keeps
    // its usual effect.
    const firstLine = event.currentTarget.closest('form')?.querySelector<HTMLElement>('tbody input')
    // Enter that confirms an input method's composition must not move the focus. Once any line has
    // text, Enter in the name is left to the form.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || asText !== '' || !firstLine) return
    event.preventDefault()
    firstLine.focus()
  }

  // Sends the whole draft and closes only on success, so after an error the editor and its text
  // remain.
  async function save() {
    const saved = await api().patchLists.save(draft)
    if (!saved.ok) return notifyError(saved.error)
    // A new list has no id to compare. For an edited one, an id that differs from the draft's
    // means that the text was stored as a separate list, and the message says so.
    if (id === undefined || id === saved.value.id) notify('success', `Saved patch list “${saved.value.name}”`)
    else notify('warning', `“${start.name}” was changed meanwhile. Your version is saved as “${saved.value.name}”.`)
    onClose()
  }

  return (
    <FormDialog
      title={id ? 'Edit patch list' : 'New patch list'}
      submitLabel="Save"
      width="sm"
      whileBusy="keep"
      unsaved={isChanged || (pasted ?? asText) !== asText}
      valid={name.trim() !== '' && pasted === undefined}
      status={
        doubt && (
          <Typography role="alert" variant="body2" sx={{ color: ink('warning.main') }}>
            {doubt}
          </Typography>
        )
      }
      onCancel={onClose}
      onSubmit={save}
    >
      <TextField
        label="Name"
        required
        autoFocus={id === undefined}
        fullWidth
        margin="dense"
        value={name}
        onChange={({ target }) => setDraft({ ...draft, name: target.value })}
        onKeyDown={goToFirstLine}
        slotProps={{ htmlInput: { maxLength: 64, autoComplete: 'off' } }}
      />
      <TextField
        label="Notes"
        fullWidth
        multiline
        maxRows={4}
        margin="dense"
        value={notes}
        onChange={({ target }) => setDraft({ ...draft, notes: target.value })}
        slotProps={{ htmlInput: { maxLength: 2000 } }}
      />
      {pasted === undefined ? (
        <LineTable lines={lines} read={read} onChange={setLines} onPaste={() => setPasted(asText)} />
      ) : (
        <>
          <TextField
            label="Paste the input list"
            helperText="One input per line, e.g. “Kick In, 48V” or “1 Kick In”. Replaces the lines below."
            autoFocus
            fullWidth
            multiline
            minRows={8}
            maxRows={16}
            margin="dense"
            value={pasted}
            onChange={({ target }) => setPasted(target.value)}
            // What is pasted takes the place of the present lines.
            onFocus={({ target }) => target.select()}
          />
          <Box sx={{ display: 'flex', gap: 1, mt: 1 }}>
            <Button
              size="medium"
              variant="outlined"
              disabled={pasted.trim() === ''}
              onClick={() => {
                // Untouched text keeps the present lines as they are, without a trip through the
                // parser.
                if (pasted !== asText) setLines(read(pasted))
                setPasted(undefined)
              }}
            >
              Use these lines
            </Button>
            <Button size="medium" color="inherit" onClick={() => setPasted(undefined)}>
              Cancel
            </Button>
          </Box>
        </>
      )}
    </FormDialog>
  )
}

interface LineTableProps {
  lines: readonly PatchLine[]
  /** Pasted text as lines. */
  read: (text: string) => PatchLine[]
  /**
   * Receives the complete new list of lines, not just the changed one.
   */
  onChange: (lines: PatchLine[]) => void
  onPaste: () => void
}

function LineTable({ lines, read, onChange, onPaste }: LineTableProps) {
  const table = useRef<HTMLTableElement>(null)
  const isFull = lines.length >= PATCH_LIST_MAX_LINES
  const change = (at: number, line: PatchLine) => onChange(lines.map((each, place) => (place === at ? line : each)))

  /** The cursor waits in it, which also brings it into sight. */
  function addLine() {
    // The new row must exist in the DOM before the next statement looks for it. Without flushSync
    // React could render later, and the focus would land on the row that was last before.
    flushSync(() => onChange([...lines, BLANK_LINE]))
    table.current?.querySelector<HTMLElement>('tbody tr:last-child input')?.focus()
  }

  /** Enter would save and close the list in the middle of typing it. */
  function goToNextLine(event: KeyboardEvent<HTMLElement>) {
    // Leaves Enter alone while an input method is composing, where it only confirms the
    // characters.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
    event.preventDefault()
    const next = event.currentTarget.closest('tr')?.nextElementSibling
    // Enter on the last row appends a line, until the list is full; then it does nothing more.
    if (next) next.querySelector('input')?.focus()
    else if (!isFull) addLine()
  }

  /** Rows of a spreadsheet go into this line and those after it, as they would there; those numbered from 9 on, into 9. */
  function pasteLines(event: ClipboardEvent, at: number) {
    const text = event.clipboardData.getData('text')
    // A single cell or word is left to the browser, which inserts it at the cursor. The trim
    // matters because a lone cell may arrive with a line break at its end.
    if (!/[\t\n]/.test(text.trim())) return
    event.preventDefault()
    const placed = read(text)
    // Leading blank lines stand for places the pasted numbers skip. If all lines are blank,
    // findIndex gives -1 and the maximum turns it into 0.
    const first = Math.max(
      0,
      placed.findIndex((line) => !isBlank(line)),
    )
    // Two unnumbered rows pasted into the third line have first 0 and at 2, so they replace
    // indexes 2 and 3. Rows numbered from 9 have first 8, so they start at index 8, even if pasted
    // into the first line.
    const start = Math.max(at, first)
    const pasted = placed.slice(first)
    // Places up to the start keep their lines; those beyond the present end are filled with
    // blanks, so that later rows still land on their number.
    const before = Array.from({ length: start }, (_, place) => lines[place] ?? BLANK_LINE)
    // Lines after the pasted block stay where they were. Whatever exceeds the maximum is cut off
    // at the end.
    onChange([...before, ...pasted, ...lines.slice(start + pasted.length)].slice(0, PATCH_LIST_MAX_LINES))
  }

  return (
    <>
      <Scroll>
        <Table ref={table} aria-label="Inputs">
          <thead>
            <tr>
              <th>#</th>
              <th style={{ textAlign: 'left' }}>Name</th>
              <th>48V</th>
              <th aria-label="Remove" />
            </tr>
          </thead>
          <tbody>
            {lines.map((line, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place, the channel that it belongs to
              <tr key={at}>
                <td>{at + 1}</td>
                <td style={{ width: '100%' }}>
                  <NameInput
                    fullWidth
                    value={line.name}
                    onChange={({ target }) => change(at, { ...line, name: target.value })}
                    onKeyDown={goToNextLine}
                    onPaste={(event) => pasteLines(event, at)}
                    inputProps={{
                      'aria-label': `Input ${at + 1} name`,
                      maxLength: PATCH_NAME_MAX,
                      autoComplete: 'off',
                    }}
                  />
                </td>
                <td>
                  <Checkbox
                    checked={line.phantom}
                    onChange={(_, phantom) => change(at, { ...line, phantom })}
                    slotProps={{ input: { 'aria-label': `Input ${at + 1} 48V` } }}
                  />
                </td>
                <td>
                  <IconButton
                    aria-label={`Remove input ${at + 1}`}
                    onClick={() => onChange(lines.filter((_, each) => each !== at))}
                  >
                    <RemoveIcon fontSize="small" />
                  </IconButton>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      </Scroll>
      <Box sx={{ display: 'flex', gap: 1, mt: 1 }}>
        <Button size="medium" startIcon={<AddIcon />} disabled={isFull} onClick={addLine}>
          Add input
        </Button>
        <Button size="medium" onClick={onPaste}>
          Paste a list…
        </Button>
      </Box>
    </>
  )
}

/**
 * The limited height makes this the scrolling container that the table's sticky head clings to.
 */
const Scroll = styled('div')(({ theme }) => ({
  maxHeight: 380,
  marginTop: theme.spacing(1),
  overflow: 'auto',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
}))

/**
 * The head cells need a background and a z-index of their own, or the rows scrolling beneath would
 * show through them.
 */
const Table = styled('table')(({ theme }) => ({
  width: '100%',
  borderCollapse: 'collapse',
  '& td:first-of-type': { minWidth: '3ch', textAlign: 'right', font: '13px var(--cv-mono)' },
  '& th, & td': { padding: theme.spacing(0, 0.75) },
  '& th': {
    position: 'sticky',
    top: 0,
    zIndex: 1,
    height: 32,
    background: theme.palette.background.paper,
    color: theme.palette.text.secondary,
    fontSize: 12,
  },
}))

const NameInput = styled(InputBase)(({ theme }) => ({
  padding: theme.spacing(0.25, 1),
  borderRadius: theme.shape.borderRadius,
  background: 'var(--cv-surface-raised)',
}))
