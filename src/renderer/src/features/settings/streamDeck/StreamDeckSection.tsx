/*
 * Shows the state of the Stream Deck and its layout, and passes what is changed on to
 * useStreamDeck, which holds both. Two pages are in play: the grid follows the one that the device
 * shows, while the editor stays with the chosen key, even when the device is turned elsewhere.
 * Edits are handed over as functions from the old layout to a new one, and the hook applies them
 * to its latest layout, not to the one last rendered. withPage and withKey build these copies
 * without touching the old layout.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Chip from '@mui/material/Chip'
import FormControlLabel from '@mui/material/FormControlLabel'
import Paper from '@mui/material/Paper'
import Slider from '@mui/material/Slider'
import Switch from '@mui/material/Switch'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { memo } from 'react'
import type {
  StreamDeckConfig,
  StreamDeckKey,
  StreamDeckPage,
  StreamDeckStatus,
} from '../../../../../shared/schemas/streamDeck'
import { KeyEditor } from '../../../components/keys/KeyEditor'
import { useFace } from '../../../components/keys/useFace'
import { useDraft } from '../../../components/pickers/useDraft'
import { agreedReload, confirmGo } from '../../../components/scenes/confirmRecall'
import { useCan } from '../../../state/selectors'
import { ink } from '../../../theme/ink'
import { DeckPages } from './DeckPages'
import { KeyPreview } from './KeyPreview'
import { type DeckKey, useStreamDeck } from './useStreamDeck'

const PAGE_NAME_MAX = 32

/** Sets up the keys of a Stream Deck. The page shown is always the one that the device shows. */
export function StreamDeckSection() {
  const { status, layout, chosen, turnsBackTo, choose, edit, turnTo, removePage, tryOut, setBrightness } =
    useStreamDeck()
  // Without it the layout can only be looked at: keys can still be selected and pages turned.
  const mayEdit = useCan({ capability: 'layouts.edit' })
  // All three are undefined until the first answer has come. The return has to stay below the
  // hooks, which React needs in the same order on every render.
  if (!status || !layout || !chosen) return null

  const shown = status.page
  // Undefined if the layout has no page at that place: the grid then draws keys without a
  // definition, and the name field is left out.
  const page = layout.pages[shown]
  // A smaller device may lack the chosen place: index 20 becomes 14 on a device with 15 keys. The
  // choice itself is kept, so a larger device brings key 21 back.
  const edited = { ...chosen, index: Math.min(chosen.index, status.keyCount - 1) }
  const isShown = edited.page === shown
  const editedPage = layout.pages[edited.page]
  const keyDef = editedPage?.keys[edited.index]
  // Index 2 is “Key 3” on the page shown, and “Key 3 of "Main"” once the device has been turned
  // away from Main.
  const title = `Key ${edited.index + 1}${isShown ? '' : ` of "${editedPage?.name}"`}`
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 4, rowGap: 1, minHeight: 44 }}>
        <StatusChip status={status} enabled={layout.enabled} />
        <FormControlLabel
          label="Enabled"
          control={
            <Switch
              checked={layout.enabled}
              disabled={!mayEdit}
              onChange={(_, enabled) => edit((before) => ({ ...before, enabled }))}
              slotProps={{ input: { 'aria-label': 'Stream Deck enabled' } }}
            />
          }
        />
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, flex: '0 1 280px' }}>
          Brightness
          <Slider
            aria-label="Stream Deck brightness"
            min={5}
            max={100}
            value={layout.brightness}
            disabled={!mayEdit}
            onChange={(_, brightness) => setBrightness(brightness)}
          />
        </Box>
      </Box>
      {layout.enabled && <Notice status={status} />}
      <DeckPages
        pages={layout.pages}
        status={status}
        turnsBackTo={turnsBackTo}
        mayEdit={mayEdit}
        onShow={(page) => turnTo(page)}
        onRemove={removePage}
        onEdit={(change) => edit((before) => ({ ...before, pages: change(before.pages) }))}
      />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 3 }}>
        <Box
          sx={{
            // The largest device's keys give way, so that what they do stands beside them.
            flex: `1 1 ${status.columns * 64 + 116}px`,
            maxWidth: status.columns * 96 + 20,
            display: 'flex',
            flexDirection: 'column',
            gap: 2,
          }}
        >
          <Box
            role="group"
            aria-label="Stream Deck keys"
            sx={{
              display: 'grid',
              gridTemplateColumns: `repeat(${status.columns}, minmax(0, 84px))`,
              gap: 1.5,
              p: 2,
              borderRadius: 2,
              background: '#0b0d10',
            }}
          >
            {Array.from({ length: status.keyCount }, (_, index) => (
              <LiveKey
                // biome-ignore lint/suspicious/noArrayIndexKey: a key is its place on the device
                key={index}
                keyDef={page?.keys[index]}
                index={index}
                page={shown}
                pageCount={layout.pages.length}
                selected={isShown && index === edited.index}
                onSelect={choose}
              />
            ))}
          </Box>
          {mayEdit && page && (
            <PageNameField
              key={shown}
              name={page.name}
              onChange={(name) => edit((before) => withPage(before, shown, (old) => ({ ...old, name })))}
            />
          )}
        </Box>
        <Paper
          component="section"
          variant="outlined"
          aria-label={title}
          sx={{ p: 2, flex: '1 1 280px', maxWidth: 560 }}
        >
          <Typography component="h3" variant="subtitle1" sx={{ mb: 2, fontWeight: 700 }}>
            {title}
          </Typography>
          <KeyEditor
            key={`${edited.page}.${edited.index}`}
            keyDef={keyDef}
            pages={layout.pages}
            disabled={!mayEdit}
            onChange={(next) => edit((before) => withKey(before, edited, next))}
            onTest={async () => {
              // The question comes first. tryOut compares the pages only after it, so a device
              // turned in the meantime gets a notice instead of a press of the wrong key.
              if (await mayPress(keyDef)) await tryOut(edited)
            }}
          />
        </Paper>
      </Box>
    </Box>
  )
}

/** On the device a press is meant for the show; here somebody sets keys up, maybe while it runs. */
async function mayPress(key: StreamDeckKey | undefined): Promise<boolean> {
  // Only scene keys are asked about; an empty key passes, too.
  if (key?.action.kind !== 'scene') return true
  const { command } = key.action
  // For “go” undefined alone means no, so the answer is compared and not tested for being truthy.
  return command === 'go' ? (await agreedReload()) !== undefined : confirmGo(command)
}

/**
 * Pages other than the changed one stay the same objects, and an index without a page changes
 * nothing.
 */
const withPage = (
  { pages, ...rest }: StreamDeckConfig,
  shown: number,
  change: (page: StreamDeckPage) => StreamDeckPage,
): StreamDeckConfig => ({ ...rest, pages: pages.map((page, index) => (index === shown ? change(page) : page)) })

/**
 * Takes the old key out first, so that clearing leaves no entry behind: {3: a, 4: b} with 4
 * cleared becomes {3: a}. The page is rebuilt from name and keys alone, so a further field of a
 * page would have to be carried over here.
 */
const withKey = (layout: StreamDeckConfig, { page, index }: DeckKey, key: StreamDeckKey | undefined) =>
  withPage(layout, page, ({ name, keys: { [index]: _, ...others } }) => ({
    name,
    keys: key ? { ...others, [index]: key } : others,
  }))

interface LiveKeyProps {
  keyDef: StreamDeckKey | undefined
  index: number
  page: number
  pageCount: number
  selected: boolean
  onSelect: (key: DeckKey) => void
}

/**
 * The memo holds because onSelect is a state setter, which never changes, and because withKey
 * keeps the objects of untouched keys. An inline function passed as onSelect would redraw the
 * whole grid with every letter typed.
 */
const LiveKey = memo(function LiveKey({ keyDef, index, page, pageCount, selected, onSelect }: LiveKeyProps) {
  // A hook can't run in the loop over the keys, so each key is a component of its own.
  const face = useFace(keyDef, page, pageCount)
  return <KeyPreview face={face} index={index} selected={selected} onClick={() => onSelect({ page, index })} />
})

function StatusChip({ status, enabled }: { status: StreamDeckStatus; enabled: boolean }) {
  const { connected, model, keyCount } = status
  // Whether it is enabled matters only without a device. A device of unknown model with 15 keys
  // reads “Connected · 15 keys”.
  return connected ? (
    <Chip
      color="success"
      variant="outlined"
      sx={{ color: ink('success.main') }}
      label={`${model ?? 'Connected'} · ${keyCount} keys`}
    />
  ) : (
    <Chip variant="outlined" label={enabled ? 'No Stream Deck connected' : 'Switched off'} />
  )
}

function Notice({ status: { connected, error } }: { status: StreamDeckStatus }) {
  // Comes before the check of the connection, so that a connected device can report an error, too.
  if (error) return <Alert severity="warning">{error}</Alert>
  if (connected) return null
  return (
    <Alert severity="info">
      Plug in an Elgato Stream Deck: Corvane drives it directly over USB. Quit the Elgato Stream Deck app first, since
      it holds the device. You can set the keys up now; they appear as soon as a device is connected.
    </Alert>
  )
}

/** A page is never without a name: while the field is empty it keeps the one that it had. */
function PageNameField({ name, onChange }: { name: string; onChange: (name: string) => void }) {
  const [text, type] = useDraft(name, String)
  return (
    <TextField
      label="Page name"
      helperText="The same in every profile"
      value={text}
      onChange={({ target }) => {
        type(target.value)
        // An empty field is not passed on, and leaving it puts the stored name back: with “Main”
        // selected and deleted at once, “Main” returns. The slice also caps text that was not
        // typed, since maxLength limits only what the user enters.
        if (target.value !== '') onChange(target.value.slice(0, PAGE_NAME_MAX))
      }}
      onBlur={() => type(name)}
      slotProps={{ htmlInput: { maxLength: PAGE_NAME_MAX, autoComplete: 'off', spellCheck: false } }}
      sx={{ width: 240 }}
    />
  )
}

/**
 * The lazy import in the list of sections takes the default export.
 */
export default StreamDeckSection
