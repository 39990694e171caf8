/*
 * Shows the stored patch lists and leads to editing, deleting and applying them, and to copying
 * input names between this desk and a linked one. Lines taken from either desk become a draft for
 * the editor or a temporary list for the apply dialog; nothing in this panel writes to a desk
 * itself. Two pieces of state decide which dialog is open: the draft for PatchListEditor and the
 * applied list for ApplyPatchDialog. Actions that depend on the desk wait until it is connected,
 * completely read, and known to have channels.
 */
import DeleteIcon from '@mui/icons-material/DeleteOutlined'
import EditIcon from '@mui/icons-material/EditOutlined'
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { BLANK_LINE, type PatchLine, type PatchList } from '../../../../shared/domain/patchLists'
import { confirm } from '../../components/controls/confirm'
import { IconAction } from '../../components/controls/IconAction'
import { isAsShown } from '../../components/controls/isAsShown'
import { useWorking } from '../../components/controls/useWorking'
import { PageHead } from '../../components/frame/PageHead'
import { api } from '../../services/api'
import { notify, notifyError, valueOrNotice } from '../../services/notices'
import { deskUnreadAdvice, isLive, isUnread, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { isLinkedReady, linkedUnreadAdvice, useLinkedStore } from '../../state/linkedStore'
import { useCan } from '../../state/selectors'
import { useManagesConnection } from '../../state/useManagesConnection'
import { ApplyPatchDialog, type PatchTarget } from './ApplyPatchDialog'
import { keptPatchList, type PatchListDraft } from './keptPatchList'
import { PatchListEditor } from './PatchListEditor'
import { captureLines } from './patchPlan'
import { readLinked } from './readLinked'
import { usePatchLists } from './usePatchLists'

/** Input lists of festivals and tours: names and 48 V for whatever feeds each channel. */
export function PatchListsPanel() {
  const lists = usePatchLists()
  // The target is set only for copies between desks and left out when a stored list is applied.
  // The dialog gets the current version of the list if its id is still among the stored ones, and
  // otherwise the object kept here, which is how a temporary copy reaches it.
  const [applied, setApplied] = useState<{ list: PatchList; target?: PatchTarget }>()
  // True while names are being fetched from the linked desk; the button is disabled for that time,
  // so a second fetch can't be started from it.
  const [pulling, pull] = useWorking()
  // Falls back to 0 until the topology is known, which also keeps planReady false.
  const channels = useConsoleStore(({ topology }) => topology?.strips.ch ?? 0)
  const connected = useConnectionStore(({ connection }) => isLive(connection))
  const unread = useConnectionStore(({ connection }) => isUnread(connection))
  const linked = useLinkedStore(({ state }) => state)
  const mayManage = useCan({ capability: 'scenes.manage' })
  // The initializer runs once, on mount: a draft kept from before opens the editor at once, but
  // only for somebody who may manage scenes.
  const [draft, setDraft] = useState<PatchListDraft | undefined>(() => (mayManage ? keptPatchList.start() : undefined))
  const managesConnection = useManagesConnection()
  const linkedReady = isLinkedReady(linked)
  const { primaryLabel, label } = linked.settings
  // A partly read desk doesn't count as ready, since a plan made from it would rest on missing
  // values.
  const planReady = connected && channels > 0 && !unread

  /** The lines of this desk, or nothing after saying that it has none. */
  function captureHere(whenEmpty: string): PatchLine[] | undefined {
    // Reads the store at the moment of the click instead of subscribing, so the panel doesn't
    // render again with each console value.
    const lines = captureLines(useConsoleStore.getState().values, channels)
    if (lines.length > 0) return lines
    notify('info', whenEmpty)
    return undefined
  }

  // Opens the editor with a draft that has no id, so it counts as a new list, and nothing is
  // stored until somebody saves it.
  function startFromConsole() {
    const lines = captureHere('The console’s channels have no input names to copy.')
    if (lines) setDraft({ name: 'From console', notes: '', lines })
  }

  // Takes this desk's names as the list and the linked desk as the target; copyFromLinked is the
  // reverse.
  function copyToLinked() {
    const lines = captureHere('This desk’s channels have no input names to copy.')
    if (lines) setApplied({ list: copyOf(primaryLabel, lines), target: 'linked' })
  }

  async function copyFromLinked() {
    // The linked desk has a channel count of its own, which may differ from this one's. It bounds
    // both the reading and the capture below.
    const count = linked.connection.topology?.strips.ch ?? 0
    if (count === 0) return notify('info', `${label}’s layout isn’t known yet; try again in a moment.`)
    // Unlike this desk's values, which are taken from the store, these are requested on each
    // click, so this can fail and has to be awaited.
    const read = await readLinked(count)
    if (!read.ok) return notifyError(read.error)
    const lines = captureLines(read.value, count)
    if (lines.length === 0) return notify('info', `${label}’s channels have no names to copy.`)
    // Opens the apply dialog aimed at this desk. Nothing has been changed up to here.
    setApplied({ list: copyOf(label, lines), target: 'primary' })
  }

  // Asks, loads the lists afresh, and deletes only if the list still passes isAsShown against the
  // one that the question was about.
  async function remove(list: PatchList) {
    const { id, name } = list
    const agreed = await confirm({
      title: `Delete “${name}”?`,
      message: 'The patch list is removed from this computer. The console isn’t changed.',
      confirmLabel: 'Delete',
      destructive: true,
    })
    // Declining gives false without any request. A failed request is reported by valueOrNotice and
    // ends in the same early return.
    const stored = agreed && (await valueOrNotice(api().patchLists.list()))
    if (!stored) return
    // Undefined if the list has disappeared in the meantime; isAsShown is given that result as
    // well.
    const now = stored.value.find((each) => each.id === id)
    if (isAsShown(name, list, now)) await valueOrNotice(api().patchLists.delete(id, true))
  }

  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 2 }}>
      <PageHead title="Patch lists">
        Input lists stored on this computer. Applying one names the input feeding each channel (line 1 → channel 1’s
        input), on whichever console is connected.
      </PageHead>
      {unread && (
        <Alert severity="warning">
          Patch lists are held back: part of the desk could not be read. {deskUnreadAdvice(managesConnection)}
        </Alert>
      )}
      {isUnread(linked.connection) && (
        <Alert severity="warning">
          {label || 'The linked desk'} is left out: part of it could not be read.{' '}
          {linkedUnreadAdvice(managesConnection)}
        </Alert>
      )}
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}>
        {linkedReady && (
          <>
            <Button variant="outlined" disabled={!planReady} onClick={copyToLinked}>
              Copy names to {label}
            </Button>
            <Button variant="outlined" disabled={!planReady || pulling} onClick={() => void pull(copyFromLinked)}>
              Copy names from {label}
            </Button>
          </>
        )}
        {mayManage && (
          <>
            <Button variant="outlined" disabled={!planReady} onClick={startFromConsole}>
              From console
            </Button>
            <Button variant="contained" onClick={() => setDraft({ name: '', notes: '', lines: [BLANK_LINE] })}>
              New list
            </Button>
          </>
        )}
      </Box>

      {lists.length === 0 && (
        <Typography color="textSecondary" sx={{ py: 4, textAlign: 'center' }}>
          No patch lists yet.
          {mayManage &&
            ' Make one with New list (you can paste a whole input list, one name per line), or copy the connected console’s input names with From console.'}
        </Typography>
      )}
      {lists.map((list) => (
        <Paper key={list.id} variant="outlined" sx={{ display: 'flex', alignItems: 'center', gap: 1, p: 1.5 }}>
          <Box sx={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
            <Typography sx={{ fontWeight: 700 }}>{list.name}</Typography>
            <Typography variant="body2" color="textSecondary">
              {summaryOf(list)}
            </Typography>
          </Box>
          {mayManage && (
            <>
              <IconAction
                label={`Edit ${list.name}`}
                hint="Edit"
                icon={<EditIcon />}
                onClick={() =>
                  setDraft({
                    id: list.id,
                    editedFrom: list.updatedAt,
                    name: list.name,
                    notes: list.notes ?? '',
                    lines: list.lines,
                  })
                }
              />
              <IconAction
                label={`Delete ${list.name}`}
                hint="Delete"
                icon={<DeleteIcon />}
                onClick={() => void remove(list)}
              />
            </>
          )}
          <Button variant="outlined" disabled={!planReady} onClick={() => setApplied({ list })}>
            Apply
          </Button>
        </Paper>
      ))}

      {draft && <PatchListEditor start={draft} onClose={() => setDraft(undefined)} />}
      {applied && (
        <ApplyPatchDialog
          list={lists.find(({ id }) => id === applied.list.id) ?? applied.list}
          target={applied.target}
          channels={channels}
          onClose={() => setApplied(undefined)}
        />
      )}
    </Box>
  )
}

/** Never stored. */
const copyOf = (desk: string, lines: PatchLine[]): PatchList => ({
  id: 'copy',
  name: `Names from ${desk}`,
  createdAt: 0,
  updatedAt: 0,
  lines,
})

/**
 * Builds the line under a list's name. Twelve lines, three of them with phantom set, and the notes
 * “Main stage” give “12 inputs · 48V on 3 · Main stage”; without notes the last part and its
 * separator are left out. Blank lines count as inputs too, since they hold a place.
 */
function summaryOf({ lines, notes }: PatchList): string {
  const powered = lines.filter(({ phantom }) => phantom).length
  const inputs = `${lines.length} ${lines.length === 1 ? 'input' : 'inputs'}`
  return [inputs, `48V on ${powered}`, ...(notes ? [notes] : [])].join(' · ')
}
