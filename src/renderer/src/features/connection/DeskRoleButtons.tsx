import LinkIcon from '@mui/icons-material/Link'
import Button, { type ButtonProps } from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { activeTarget } from '../../../../shared/domain/connection'
import { isSameDesk } from '../../../../shared/domain/console'
import { linkedTarget, withControlOf, withLinkTo } from '../../../../shared/domain/linkedDesk'
import { useWorking } from '../../components/controls/useWorking'
import { api } from '../../services/api'
import { connectionService } from '../../services/connectionService'
import { valueOrNotice } from '../../services/notices'
import { isLive, useConnectionStore } from '../../state/connectionStore'
import { useLinkedStore } from '../../state/linkedStore'
import { isTablet } from '../../state/tabletMode'
import { agreeToLeave } from './agreeToLeave'

interface DeskRoleButtonsProps {
  host: string
  port: number
  name?: string
  disabled?: boolean
}

/** What a desk is to be: the one that this window works on, or the one linked in the background. */
export function DeskRoleButtons({ host, port, name, disabled = false }: DeskRoleButtonsProps) {
  const desk = { host, port }
  const settings = useLinkedStore(({ state }) => state.settings)
  // Its own label, where it has one: whoever is told "FOH" here must not find himself on MONS.
  const { primaryLabel } = withControlOf(settings, desk)
  const { label } = withLinkTo(settings, desk)
  /** How far this desk is in control; undefined when it isn't. */
  const control = useConnectionStore(({ connection }) => {
    if (!isSameDesk(activeTarget(connection), desk)) return undefined
    return isLive(connection) ? 'connected' : connection.status
  })
  const [working, work] = useWorking()

  const isLinked = isSameDesk(linkedTarget(settings), desk)
  const isOff = working || disabled

  async function takeControl() {
    if (!(await agreeToLeave('Connect'))) return
    // One connection a desk. Tablets may not unlink: the computer does it when it connects, also when this fails.
    if (isLinked && !isTablet()) await api().linked.unlink()
    await connectionService.connect(host, port, name)
  }

  return (
    <Roles>
      {control ? (
        <Chip
          color="primary"
          variant={control === 'connected' ? 'filled' : 'outlined'}
          label={`${primaryLabel} · ${control}`}
        />
      ) : (
        <RoleButton
          aria-label={`Connect ${name || host} as ${primaryLabel}`}
          disabled={isOff}
          onClick={() => void work(takeControl)}
        >
          {primaryLabel}
        </RoleButton>
      )}
      {!isTablet() && isLinked && <Chip color="secondary" label={`${label} · linked`} />}
      {!isTablet() && !isLinked && (
        <RoleButton
          color="secondary"
          // Both buttons of a desk may bear its label. Beside the chip there is no room, and nothing to mix up.
          startIcon={!control && <LinkIcon />}
          aria-label={`Link ${name || host} as ${label}`}
          disabled={isOff || control !== undefined}
          onClick={() => void work(() => valueOrNotice(api().linked.link(desk)))}
        >
          {label}
        </RoleButton>
      )}
    </Roles>
  )
}

const Roles = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1),
}))

const RoleButton = (props: ButtonProps) => (
  <Button size="medium" variant="outlined" {...props} sx={{ minWidth: 72, minHeight: 36 }} />
)
