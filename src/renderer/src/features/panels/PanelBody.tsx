/*
 * Shows one processor of one strip, or a message that says why it can't. The checks go from broad
 * to narrow: a console topology, then the strip kinds the user may see, then whether this strip
 * has the processor. The first that fails decides the text. The hooks stand before the first
 * return, since React needs the same ones on every render.
 */
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { STRIP_KIND_LABELS, type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import type { PanelKind } from '../../../../shared/ipc/records'
import { DynamicsSection } from '../../components/processing/DynamicsSection'
import { EqSection } from '../../components/processing/EqSection'
import { GateSection } from '../../components/processing/GateSection'
import { useConsoleStore } from '../../state/consoleStore'
import { useHasParam, useStripFeatures } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { PANEL_TITLES } from './panelTitles'

/** The processor, or why there is none. */
export function PanelBody({ kind, strip }: { kind: PanelKind; strip: StripId }) {
  const isConnected = useConsoleStore(({ topology }) => topology !== undefined)
  const stripKind = stripKindOf(strip)
  // `'all'` is tested first because it is a string, where `includes` would look for a substring.
  const isVisible = useSessionStore(({ policy: { scope } }) =>
    scope.visibleKinds === 'all' ? true : scope.visibleKinds.includes(stripKind),
  )
  const features = useStripFeatures(strip)
  const hasEqOn = useHasParam(paramKey(strip, P.eqOn))

  if (!isConnected) return <Message>Not connected to a console. Connect from the main window.</Message>
  if (!isVisible) {
    const strips = STRIP_KIND_LABELS[stripKind].toLowerCase()
    return <Message>Your user profile doesn't have access to {strips} strips.</Message>
  }
  // No bands but a switch still counts as an EQ: zero bands with `hasEqOn` true shows the section.
  const has = { eq: features.eqBands.length > 0 || hasEqOn, dyn: features.hasDyn, gate: features.hasGate }
  if (!has[kind]) {
    return (
      <Message>
        {stripDefaultLabel(strip)} has no {PANEL_TITLES[kind].toLowerCase()}. Choose another channel.
      </Message>
    )
  }
  // A new kind needs an entry in `has` as well as a case here.
  switch (kind) {
    case 'eq':
      return <EqSection strip={strip} features={features} />
    case 'dyn':
      return <DynamicsSection strip={strip} />
    case 'gate':
      return <GateSection strip={strip} />
  }
}

const Message = ({ children }: { children: ReactNode }) => (
  <Typography color="textSecondary" sx={{ p: 3, textAlign: 'center' }}>
    {children}
  </Typography>
)
