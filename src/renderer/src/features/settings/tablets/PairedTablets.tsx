/*
 * Lists the tablets that have been paired, with their connection state, and lets an editor rename
 * or remove them. The list is owned by the parent: both actions only call back with the tablet's
 * id, and the rows change when a new list comes in. Removing asks for confirmation first, while
 * renaming goes through a dialog that exists only as long as a tablet is held in state.
 */
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import type { RemoteDeviceInfo } from '../../../../../shared/ipc/records'
import { DEVICE_NAME_MAX } from '../../../../../shared/ipc/tabletProtocol'
import { confirm } from '../../../components/controls/confirm'
import { FormDialog } from '../../../components/controls/FormDialog'
import { Panel } from '../../../components/controls/Panel'
import { RowList, RowText } from '../rows'
import { lastSeenText } from './lastSeen'

interface PairedTabletsProps {
  tablets: readonly RemoteDeviceInfo[]
  /**
   * When false, both buttons of each row are disabled, but the list stays readable.
   */
  mayEdit: boolean
  /** Whether it could be done. */
  onRename: (id: string, name: string) => Promise<boolean>
  onRemove: (id: string) => void
}

export function PairedTablets({ tablets, mayEdit, onRename, onRemove }: PairedTabletsProps) {
  // The tablet whose name is being edited; undefined means that no dialog is open.
  const [renamed, setRenamed] = useState<RemoteDeviceInfo>()
  const now = useMinutes()

  // Nothing is sent until the question is answered, and a refusal leaves the tablet as it is.
  async function remove({ id, name }: RemoteDeviceInfo) {
    const agreed = await confirm({
      title: 'Remove tablet',
      message: `Remove “${name}”? It is disconnected and must be paired again to reconnect.`,
      confirmLabel: 'Remove',
      destructive: true,
    })
    if (agreed) onRemove(id)
  }

  return (
    <Panel title="Paired tablets">
      {tablets.length === 0 ? (
        <Typography color="textSecondary">None yet.</Typography>
      ) : (
        <RowList sx={{ border: 0, '& > li': { px: 0 } }}>
          {tablets.map((tablet) => (
            <li key={tablet.id} aria-label={`Tablet ${tablet.name}`}>
              <RowText
                name={tablet.name}
                badges={tablet.connected && <Chip size="small" color="success" label={connectedText(tablet)} />}
              >
                {!tablet.connected && lastSeenText(tablet.lastSeenAt, now)}
              </RowText>
              <Button color="inherit" disabled={!mayEdit} onClick={() => setRenamed(tablet)}>
                Rename
              </Button>
              <Button color="error" disabled={!mayEdit} onClick={() => void remove(tablet)}>
                Remove
              </Button>
            </li>
          ))}
        </RowList>
      )}
      {renamed && (
        <RenameDialog
          tablet={renamed}
          onCancel={() => setRenamed(undefined)}
          onSubmit={async (name) => {
            // The dialog closes only after success. After a failure it stays open with the typed
            // name, so the user can try again.
            if (await onRename(renamed.id, name)) setRenamed(undefined)
          }}
        />
      )}
    </Panel>
  )
}

interface RenameDialogProps {
  tablet: RemoteDeviceInfo
  onCancel: () => void
  onSubmit: (name: string) => Promise<void>
}

function RenameDialog({ tablet, onCancel, onSubmit }: RenameDialogProps) {
  // Read once, when the dialog mounts. Clearing the renamed tablet unmounts it, so the next dialog
  // starts from its own tablet's name.
  const [name, setName] = useState(tablet.name)
  return (
    <FormDialog
      title="Rename tablet"
      submitLabel="Rename"
      valid={name.trim() !== ''}
      onCancel={onCancel}
      onSubmit={() => onSubmit(name.trim())}
    >
      <TextField
        label="Name"
        autoFocus
        fullWidth
        value={name}
        onChange={({ target }) => setName(target.value)}
        slotProps={{ htmlInput: { maxLength: DEVICE_NAME_MAX, autoComplete: 'off' } }}
        sx={{ mt: 1 }}
      />
    </FormDialog>
  )
}

function connectedText({ userName, asksWho, address }: RemoteDeviceInfo): string {
  // A tablet still asking who is there shows that even if it has a userName. With asksWho off,
  // userName Ana and no address, the result is “Connected as Ana”; with neither name nor address
  // it is just “Connected”.
  const who = asksWho ? ', nobody signed in yet' : userName && ` as ${userName}`
  return `Connected${who ?? ''}${address ? ` · ${address}` : ''}`
}

/** The time, which comes anew with every minute. */
function useMinutes(): number {
  // Date.now is passed uncalled, so React calls it for the first render only.
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    // Without this tick a text such as “last seen 5 min ago” would stand still until something
    // else drew the list again.
    const timer = setInterval(() => setNow(Date.now()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return now
}
