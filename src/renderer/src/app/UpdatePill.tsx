/*
 * Shows a small chip while an update is on offer, loading or ready, and nothing otherwise.
 * pillOf() turns the update status into text and hint and decides whether a press does anything;
 * the component only draws the result.
 */
import Chip from '@mui/material/Chip'
import Tooltip from '@mui/material/Tooltip'
import type { UpdateStatus } from '../../../shared/ipc/records'
import { api } from '../services/api'
import { useUpdateStore } from '../state/updateStore'
import { GIVES_WAY } from './givesWay'

export function UpdatePill() {
  const status = useUpdateStore((store) => store.status)
  const pill = pillOf(status)
  if (!pill) return null
  const { text, hint, opens } = pill
  return (
    <Tooltip title={hint} describeChild>
      <Chip
        size="small"
        color="primary"
        variant="outlined"
        label={text}
        sx={{ fontWeight: 700, minWidth: 76, '&&': { flexShrink: GIVES_WAY.update } }}
        {...(opens && { onClick: () => void api().app.openUpdateDownload() })}
      />
    </Tooltip>
  )
}

/** `opens`: a press lets the update go on. */
function pillOf(status: UpdateStatus): { text: string; hint: string; opens: boolean } | undefined {
  // Progress is a fraction: 0.426 reads as 43%, and a missing one as 0%.
  const { state, current, latest, progress = 0, url } = status
  // Each text names or presumes a newer version, so without one there is no pill, whatever the
  // state.
  if (!latest) return undefined
  switch (state) {
    // The one shown state without a click handler, as there is nothing to confirm until the
    // download ends.
    case 'downloading':
      return {
        text: `↓ v${latest} ${Math.round(progress * 100)}%`,
        hint: `Downloading ${latest} from ${url ? new URL(url).hostname : 'the update site'}.`,
        opens: false,
      }
    case 'ready':
      return {
        text: 'Restart to update',
        hint: `Version ${latest} is ready. Click to restart and install it now; otherwise it installs when you quit.`,
        opens: true,
      }
    case 'available':
      return {
        text: `↑ v${latest} available`,
        hint: `You have ${current}. Click to download and install ${latest}.`,
        opens: true,
      }
    default:
      return undefined
  }
}
