import Add from '@mui/icons-material/Add'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Box from '@mui/material/Box'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { deckPage } from '../../../../../shared/defaults/streamDeck'
import type { StreamDeckPage, StreamDeckStatus } from '../../../../../shared/schemas/streamDeck'
import { confirm } from '../../../components/controls/confirm'
import { IconAction } from '../../../components/controls/IconAction'
import { leadsTo } from './useStreamDeck'

const PAGES_MAX = 50

interface DeckPagesProps {
  pages: readonly StreamDeckPage[]
  status: StreamDeckStatus
  /** The page that the device shows again once its settings are left. */
  turnsBackTo: number | undefined
  mayEdit: boolean
  onShow: (index: number) => void
  onRemove: (index: number) => void
  /** True once the device works with the change. */
  onEdit: (change: (pages: StreamDeckPage[]) => StreamDeckPage[]) => Promise<boolean>
}

/** Turns the pages of a Stream Deck, adds and deletes them. */
export function DeckPages({ pages, status, turnsBackTo, mayEdit, onShow, onRemove, onEdit }: DeckPagesProps) {
  const { connected, keyCount, page: shown } = status
  async function add() {
    const isAdded = await onEdit((before) => [...before, deckPage(`Page ${before.length + 1}`, keyCount)])
    // Not before: the device can't turn to a page that it doesn't know yet.
    if (isAdded) onShow(pages.length)
  }

  async function remove() {
    const emptied = pages.flatMap(({ name, keys }, at) =>
      Object.entries(keys)
        .filter(([, key]) => at !== shown && leadsTo(key, shown))
        .map(([index, { label }]) => `key ${Number(index) + 1}${label ? ` (${label})` : ''} of "${name}"`),
    )
    const agreed = await confirm({
      title: `Delete page "${pages[shown]?.name}"?`,
      message: `Its keys are removed from the Stream Deck${emptied.length > 0 ? `, and so are those that lead to it: ${emptied.join(', ')}` : ''}.`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (agreed) onRemove(shown)
  }

  return (
    <Box sx={{ display: 'flex', alignItems: 'center', borderBottom: 1, borderColor: 'divider' }}>
      <Tabs
        variant="scrollable"
        scrollButtons="auto"
        aria-label="Stream Deck pages"
        value={Math.min(shown, pages.length - 1)}
        onChange={(_, index: number) => onShow(index)}
      >
        {pages.map(({ name }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a page is known by its place alone
          <Tab key={index} label={name} />
        ))}
      </Tabs>
      {mayEdit && (
        <>
          <IconAction label="Add page" icon={<Add />} disabled={pages.length >= PAGES_MAX} onClick={add} />
          <IconAction
            label="Delete page"
            hint="Delete this page"
            icon={<DeleteOutlined />}
            disabled={pages.length < 2}
            onClick={remove}
          />
        </>
      )}
      {connected && (
        // Whoever only looks would take the keys from under the hand that plays the show.
        <Typography
          variant="caption"
          component="div"
          color="textSecondary"
          // With its second line it would push the tabs from under the pointer.
          sx={{ flex: '0 0 340px', px: 2, lineHeight: 1.3 }}
        >
          The deck shows this page, too.
          {turnsBackTo !== undefined && <div>When you leave, it turns back to “{pages[turnsBackTo]?.name}”.</div>}
        </Typography>
      )}
    </Box>
  )
}
