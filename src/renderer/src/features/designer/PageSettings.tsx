/*
 * Shows the settings of one layout page: its name, grid size, background, place among the pages
 * and deletion. Values come from the props and nothing is kept here; edits go straight to the
 * layout editor store. Column and row edits pass through setGrid, which changes the grid and
 * refits the widgets in a single store update. Deletion first looks up the pages whose buttons
 * lead here, names them in the question, and goes on only once the user has confirmed.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack'
import ArrowForwardIcon from '@mui/icons-material/ArrowForward'
import DeleteIcon from '@mui/icons-material/Delete'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import type { LayoutDocument, LayoutPage, Widget } from '../../../../shared/schemas/layout'
import { confirm } from '../../components/controls/confirm'
import { buttonsNote } from '../../components/layout/buttonsNote'
import { DraftTextField } from '../../components/pickers/DraftTextField'
import { NumberField } from '../../components/pickers/NumberField'
import { useLayoutEditor } from '../../state/layoutStore'
import { clampToPage, type Grid } from '../../state/placement'
import { ColorField } from './ColorField'
import { Row, Section } from './Section'

/**
 * Limits for columns and rows alike, so the fields span shapes from 96 × 4 to 4 × 96.
 */
const MIN_CELLS = 4
const MAX_CELLS = 96

interface PageSettingsProps {
  doc: LayoutDocument
  page: LayoutPage
}

/**
 * The grid fields ignore undefined and 0, so the page keeps its last size while there is no usable
 * number. Delete is disabled on the last page, which keeps at least one in the layout.
 */
export function PageSettings({ doc, page }: PageSettingsProps) {
  const { id, name, columns, rows, background, widgets } = page
  // Reads the actions without subscribing to the store; new values arrive through the props.
  const { renamePage, updatePage, movePage, deletePage } = useLayoutEditor.getState()
  // Found by identity, so the page must be the very object held in doc.pages. A copy would give
  // -1, and neither move button would be disabled at its end of the row.
  const at = doc.pages.indexOf(page)

  async function remove() {
    // Names of the other pages with a button to this one, each page listed once however many such
    // buttons it has. This page is left out because its own links go with it.
    const linking = doc.pages
      .filter((each) => each !== page && each.widgets.some((widget) => leadsTo(widget, id)))
      .map((each) => each.name)
    const confirmed = await confirm({
      title: 'Delete page?',
      message: `Delete "${name}" and its ${widgets.length} widget(s)? You can undo this until you leave the designer.${buttonsNote('page', linking)}`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (confirmed) deletePage(id)
  }

  return (
    <section aria-label="Page settings">
      <Section title="Page">
        <DraftTextField
          label="Page name"
          value={name}
          required
          maxLength={64}
          onCommit={(text) => renamePage(id, text)}
        />
        <Row>
          <NumberField
            label="Columns"
            value={columns}
            min={MIN_CELLS}
            max={MAX_CELLS}
            onCommit={(next) => next && setGrid(id, { columns: next })}
          />
          <NumberField
            label="Rows"
            value={rows}
            min={MIN_CELLS}
            max={MAX_CELLS}
            onCommit={(next) => next && setGrid(id, { rows: next })}
          />
        </Row>
        <Typography variant="caption" color="textSecondary">
          The grid scales to fill the screen; columns × rows set the aspect ratio and placement precision.
        </Typography>
        <ColorField
          label="Background"
          value={background}
          onCommit={(color) =>
            updatePage(id, (draft) => {
              // Without a colour the field is deleted rather than set to undefined, so a page with
              // no background has no such key.
              if (color) draft.background = color
              else delete draft.background
            })
          }
        />
      </Section>
      <Section title="Order">
        <Row sx={{ '& > button': { px: 1, whiteSpace: 'nowrap' } }}>
          <Button
            size="medium"
            variant="outlined"
            startIcon={<ArrowBackIcon />}
            disabled={at === 0}
            onClick={() => movePage(id, -1)}
          >
            Move left
          </Button>
          <Button
            size="medium"
            variant="outlined"
            endIcon={<ArrowForwardIcon />}
            disabled={at === doc.pages.length - 1}
            onClick={() => movePage(id, 1)}
          >
            Move right
          </Button>
        </Row>
        <Button
          size="medium"
          variant="outlined"
          color="error"
          startIcon={<DeleteIcon />}
          disabled={doc.pages.length <= 1}
          onClick={() => void remove()}
        >
          Delete page
        </Button>
      </Section>
    </section>
  )
}

/**
 * Two kinds of widget can open a page: a navButton through its target and a button through its
 * action. The kind is checked before pageId, since the other variants lead elsewhere.
 */
const leadsTo = (widget: Widget, pageId: string): boolean =>
  (widget.type === 'navButton' && widget.target.kind === 'page' && widget.target.pageId === pageId) ||
  (widget.type === 'button' && widget.action.kind === 'navigatePage' && widget.action.pageId === pageId)

/** Widgets that no longer fit are moved and shrunk, as one step with the grid. */
function setGrid(pageId: string, grid: Partial<Grid>): void {
  useLayoutEditor.getState().updatePage(pageId, (page) => {
    // The new size must be on the page before the loop, because clampToPage reads the grid from
    // it. Going from 24 to 12 columns, each rect is then clamped to 12; in the other order it
    // would be clamped to 24 and could stick out.
    Object.assign(page, grid)
    for (const widget of page.widgets) widget.rect = clampToPage(widget.rect, page)
  })
}
