/*
 * Presents the linked desk: what it is good for, the form to label and link it, and warnings about
 * its connection. The warnings need a linked desk, and they tell a lost connection apart from a
 * desk that was only partly read. Both are worded by whether the user may manage connections.
 */
import Alert from '@mui/material/Alert'
import Typography from '@mui/material/Typography'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import { isUnread, lostDeskText } from '../../state/connectionStore'
import { linkedUnreadAdvice, useLinkedStore } from '../../state/linkedStore'
import { hostNoun, isTablet } from '../../state/tabletMode'
import { useManagesConnection } from '../../state/useManagesConnection'
import { Card } from './Card'
import { LinkedDeskForm } from './LinkedDeskForm'

/** A second console, kept connected in the background. */
export function LinkedDeskCard() {
  const { settings, connection } = useLinkedStore(({ state }) => state)
  const mayManage = useManagesConnection()
  const { label } = settings
  // Taken from the settings and not from the connection's status, since a linked desk that has
  // dropped out must still get its warning below. Without a linked desk, an old error stays
  // hidden.
  const isLinked = linkedTarget(settings) !== undefined
  return (
    <Card title="Linked desk">
      <Typography variant="body2" color="textSecondary" sx={{ maxWidth: 820, mb: 2 }}>
        Keep a second WING connected in the background, e.g. monitors while you work on FOH, so patch lists and input
        names can be pushed to it (Scenes → Patch lists). The rest of the app stays on the desk you’re connected to.
      </Typography>
      {isTablet() && (
        <Typography sx={{ fontWeight: 600 }}>Only Corvane on the {hostNoun()} can link a desk.</Typography>
      )}
      <LinkedDeskForm />
      {isLinked && connection.status !== 'connected' && connection.lastError && (
        <Alert severity="warning" sx={{ mt: 2 }}>
          {lostDeskText(connection.lastError, mayManage)}
        </Alert>
      )}
      {isLinked && isUnread(connection) && (
        <Alert severity="warning" role="status" sx={{ mt: 2 }}>
          Part of {label || 'the linked desk'} could not be read, so what is sent to it may rest on out-of-date values.{' '}
          {linkedUnreadAdvice(mayManage)}
        </Alert>
      )}
    </Card>
  )
}
