import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useEffect, useEffectEvent, useState } from 'react'
import { useParams, useSearchParams } from 'react-router'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { PANEL_KINDS, type PanelKind } from '../../../../shared/ipc/records'
import { ConfirmDialogHost } from '../../components/controls/ConfirmDialogHost'
import { IncompleteReadBanner, OfflineBanner, OscReadOnlyBanner } from '../../components/frame/banners'
import { Notifications } from '../../components/frame/Notifications'
import { PleaseWait } from '../../components/frame/PleaseWait'
import { useStripLabel } from '../../components/strip/stripIdentity'
import { api } from '../../services/api'
import { notify } from '../../services/notices'
import { useUiStore } from '../../state/uiStore'
import { PanelBody } from './PanelBody'
import { PanelHeader } from './PanelHeader'
import { PANEL_TITLES } from './panelTitles'

/** One processor of a strip in a window of its own, which stays beside the mixer. */
export function PanelPage() {
  const { kind: asked } = useParams()
  const kind = PANEL_KINDS.find((known) => known === asked)
  return kind ? <Panel kind={kind} /> : <Typography sx={{ p: 3 }}>Unknown panel.</Typography>
}

export default PanelPage

function Panel({ kind }: { kind: PanelKind }) {
  const { strip, locked, choose, toggleLock } = useShownStrip()
  const label = useStripLabel(strip)
  useEffect(() => {
    document.title = `${PANEL_TITLES[kind]} · ${label}`
  }, [kind, label])

  return (
    <Page>
      <PanelHeader kind={kind} strip={strip} locked={locked} onToggleLock={toggleLock} onChoose={choose} />
      <OfflineBanner />
      <IncompleteReadBanner />
      <OscReadOnlyBanner />
      <Body>
        <PanelBody key={strip} kind={kind} strip={strip} />
      </Body>
      <ConfirmDialogHost />
      <PleaseWait cancel={false} />
      <Notifications />
    </Page>
  )
}

/** The strip selected in any window, until the panel is locked to the one that it shows. */
function useShownStrip() {
  const selected = useUiStore((ui) => ui.selectedStrip)
  const [lockedTo, setLockedTo] = useState<StripId>()
  const [query] = useSearchParams()
  /** Until it is selected here: a panel that opened on another one would move the analyser there. */
  const [first, setFirst] = useState(() => {
    const strip = query.get('strip')
    return strip && isStripId(strip) ? strip : undefined
  })
  const { selectStrip } = useUiStore.getState()

  useEffect(() => {
    if (!first) return
    // Also when this window believes it is selected: if the engineer has gone on meanwhile, the answer says to where.
    if (first === useUiStore.getState().selectedStrip) api().window.selectStrip(first)
    else selectStrip(first)
    setFirst(undefined)
  }, [first, selectStrip])

  // Whoever opens the panel for another strip wants to see that one, also in a locked panel. Its lock would seem to have
  // held, and the next pull would be meant for the strip before.
  const show = useEffectEvent((strip: string) => {
    if (!isStripId(strip)) return
    if (lockedTo && lockedTo !== strip) {
      setLockedTo(strip)
      notify('warning', `Now locked to ${stripDefaultLabel(strip)}, no longer to ${stripDefaultLabel(lockedTo)}.`)
    }
    selectStrip(strip)
  })
  useEffect(() => api().window.onPanelStrip((strip) => show(strip)), [])

  return {
    strip: lockedTo ?? first ?? selected,
    locked: lockedTo !== undefined,
    choose: lockedTo ? setLockedTo : selectStrip,
    toggleLock: () => setLockedTo(lockedTo ? undefined : selected),
  }
}

const Page = styled('div')({ display: 'flex', flexDirection: 'column', height: '100%' })

const Body = styled('main')(({ theme }) => ({ flex: 1, minHeight: 0, overflow: 'auto', padding: theme.spacing(1.5) }))
