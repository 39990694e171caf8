/*
 * Joins the server card and the list of paired tablets to one shared status. Each change goes out
 * through the remote API, and its answer replaces that status, from which both parts are drawn
 * again. Changes that would cut off connected tablets are confirmed first.
 */
import { styled } from '@mui/material/styles'
import type { RemoteConfigRequest, RemoteStatus } from '../../../../../shared/ipc/records'
import type { IpcResult } from '../../../../../shared/ipc/results'
import { confirm } from '../../../components/controls/confirm'
import { api } from '../../../services/api'
import { valueOrNotice } from '../../../services/notices'
import { useCan } from '../../../state/selectors'
import { useSessionStore } from '../../../state/sessionStore'
import { OpenAdministratorNotice } from '../OpenAdministratorNotice'
import { useRemoteStatus } from '../useRemoteStatus'
import { PairedTablets } from './PairedTablets'
import { TabletServerCard } from './TabletServerCard'

/** Which tablets may work with this computer, and how they get there. */
export function TabletsSection() {
  // The hooks stand before the early return, since React needs the same hooks in each render, with
  // or without a status.
  const [status, setStatus] = useRemoteStatus()
  const mayEdit = useCan({ capability: 'settings.edit' })
  const users = useSessionStore(({ profile }) => profile?.users)
  if (!status) return null

  // Resolves to false when no value came back. The status then stays as it was, and the rename
  // dialog stays open.
  async function take(answer: Promise<IpcResult<RemoteStatus>>): Promise<boolean> {
    const answered = await valueOrNotice(answer)
    if (answered) setStatus(answered.value)
    return answered !== undefined
  }
  const { remote } = api()
  const { devices, port } = status

  /** In a show a slip on the switch would take the faders out of every musician's hand. */
  async function set(config: RemoteConfigRequest) {
    const count = devices.filter(({ connected }) => connected).length
    // Only staying enabled on the same port keeps the connections. With two tablets connected, a
    // move from port 8080 to 8081 asks first, and so does switching off; with none connected
    // neither does.
    const cutsOff = count > 0 && !(config.enabled && config.port === port)
    const isAgreed =
      !cutsOff ||
      (await confirm({
        title: `Disconnect ${count === 1 ? 'a tablet' : `${count} tablets`}?`,
        message: 'Whoever works there loses the faders at once, and whoever has a PIN has to sign in again later.',
        confirmLabel: 'Disconnect',
        destructive: true,
      }))
    if (isAgreed) await take(remote.setConfig(config))
  }
  return (
    <Cards>
      <TabletServerCard status={status} mayEdit={mayEdit} onSet={(config) => void set(config)} />
      {users && <OpenAdministratorNotice users={users} />}
      <PairedTablets
        tablets={devices}
        mayEdit={mayEdit}
        onRename={(id, name) => take(remote.rename(id, name))}
        onRemove={(id) => void take(remote.revoke(id))}
      />
    </Cards>
  )
}

const Cards = styled('div')(({ theme }) => ({ display: 'flex', flexDirection: 'column', gap: theme.spacing(2) }))

export default TabletsSection
