/*
 * Turns the address into one page of one layout and plays it with live widgets. LayoutRunnerPage
 * settles once what an address stands for, keeps the ids and names as an Opened record, and hands
 * that to Runner. Runner looks the ids up in the current layouts on each render, so edits show at
 * once, while something deleted leaves a message in its place. Choosing a layout, a tab or a
 * navigation button only changes the address, which starts the same path again. The records are
 * also kept by address, for when the user comes back.
 */
import DashboardIcon from '@mui/icons-material/Dashboard'
import EditIcon from '@mui/icons-material/Edit'
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { useEffect, useMemo, useState } from 'react'
import { Navigate, useLocation, useNavigate, useNavigationType, useParams } from 'react-router'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { EmptyState } from '../../components/controls/EmptyState'
import { designerAddress, runnerAddress } from '../../components/layout/layoutAddresses'
import { type LayoutRuntime, LayoutRuntimeContext } from '../../components/layout/layoutRuntime'
import { useCanDesign } from '../../components/layout/useCanDesign'
import { notify } from '../../services/notices'
import { useFreshScenes } from '../../services/useFreshScenes'
import { useConsoleStore } from '../../state/consoleStore'
import { keptWork } from '../../state/keptWork'
import { useSessionStore } from '../../state/sessionStore'
import { LayoutCanvas } from './LayoutCanvas'

/**
 * One shared array, because a new [] from the selector would look like a change of the store on
 * each call.
 */
const NO_LAYOUTS: readonly LayoutDocument[] = []

/** What the address stood for when it was opened. */
interface Opened {
  address: string
  /**
   * The id finds the layout again; the name is kept for the message once the layout is gone.
   */
  layout: Named
  page: Named
}

type Named = Pick<LayoutDocument, 'id' | 'name'>

/** By address. After a reload, or on the way back from the mixer, a deleted page would otherwise open as another one. */
const keptOpened = keptWork<Readonly<Record<string, Opened>>>('corvane.layouts')

/** Plays the layouts of the profile: the engineer's own surfaces. */
export function LayoutRunnerPage() {
  const { layoutId, pageId } = useParams()
  const { pathname: address } = useLocation()
  const layouts = useSessionStore(({ profile }) => profile?.layouts ?? NO_LAYOUTS)
  // Whoever chooses a layout anew gets its first page as it is now.
  const isReturn = useNavigationType() === 'POP'
  const [opened, setOpened] = useState<Opened>()
  // Spreads what is already kept, so the records of other addresses survive this write.
  useEffect(() => {
    if (opened) keptOpened.write({ ...keptOpened.read(), [opened.address]: opened })
  }, [opened])
  // Scene buttons show the names of their scenes, also to those who may not recall them.
  useFreshScenes()

  const [first] = layouts
  // The early returns start only here, after the last hook, since hooks must run in the same order
  // on each render.
  if (!first) return <NoLayouts />
  // Also ends the extra render that setOpened below causes: state set while rendering makes React
  // run this component again at once, and now the addresses match.
  if (opened?.address === address) return <Runner layouts={layouts} opened={opened} />
  // POP covers back, forward and a reload. Links and redirects count as PUSH or REPLACE and
  // resolve the address anew. A record lies under its own address, so restoring it satisfies the
  // check above.
  const before = isReturn ? keptOpened.read()?.[address] : undefined
  if (before) {
    setOpened(before)
    return null
  }
  const layout = layouts.find(({ id }) => id === layoutId)
  // Replaces the entry, so that the back button does not lead to the unknown address and be
  // redirected again.
  if (!layout) return <Navigate to={runnerAddress(first.id)} replace />
  // With pages a and b, the id b opens b; an absent or unknown id opens a. The record then holds a
  // for this address, even if the pages are reordered later.
  const page = layout.pages.find(({ id }) => id === pageId) ?? layout.pages[0]
  if (page) setOpened({ address, layout: named(layout), page: named(page) })
  return null
}

/**
 * Copies just the two fields, so that no whole layout document ends up in the kept records.
 */
const named = ({ id, name }: Named): Named => ({ id, name })

interface RunnerProps {
  layouts: readonly LayoutDocument[]
  opened: Opened
}

function Runner({ layouts, opened }: RunnerProps) {
  const navigate = useNavigate()
  const canEdit = useCanDesign()
  const hasConsole = useConsoleStore(({ topology }) => topology !== undefined)
  // Once they are deleted nothing takes their place by itself: a tap on a MUTE would open another microphone.
  const layout = layouts.find(({ id }) => id === opened.layout.id)
  // Matched by id, so a renamed page stays open under its new name.
  const page = layout?.pages.find(({ id }) => id === opened.page.id)
  // Memoised so that readers of the context draw again only when the layout, the page or navigate
  // changes, not with each render of Runner.
  const runtime = useMemo<LayoutRuntime>(
    () => ({
      layoutId: layout?.id,
      pageId: page?.id,
      navigatePage(pageId) {
        // True also when the layout itself is gone, so past this check it is defined. Tabs and
        // navigation buttons both come through here.
        if (!layout?.pages.some(({ id }) => id === pageId))
          return notify('warning', 'The page of this button isn’t in this layout any more.')
        void navigate(runnerAddress(layout.id, pageId))
      },
    }),
    [layout, page?.id, navigate],
  )
  // When the page is gone the tabs get false, which in MUI selects none, and the layout's other
  // pages can still be chosen.
  return (
    <LayoutRuntimeContext value={runtime}>
      <Column data-fits>
        <Bar>
          <Choice>
            <ChoiceField
              label="Layout"
              value={layout?.id ?? ''}
              choices={layouts.map(({ id, name }) => ({ value: id, label: name }))}
              onChange={(id) => void navigate(runnerAddress(id))}
            />
          </Choice>
          <Tabs
            aria-label="Layout pages"
            variant="scrollable"
            scrollButtons="auto"
            allowScrollButtonsMobile
            value={page?.id ?? false}
            onChange={(_, pageId: string) => runtime.navigatePage(pageId)}
            sx={{ flex: '1 0 200px' }}
          >
            {layout?.pages.map(({ id, name }) => (
              <Tab key={id} value={id} label={name} />
            ))}
          </Tabs>
          {canEdit && layout && (
            <Button size="medium" startIcon={<EditIcon />} onClick={() => void navigate(designerAddress(layout.id))}>
              Edit
            </Button>
          )}
        </Bar>
        {!hasConsole && (
          <Alert severity="warning" square sx={{ py: 0 }}>
            The console isn’t there yet: nothing below is its state.
          </Alert>
        )}
        {/* Another page starts afresh: what is held on this one is let go. */}
        {page && <LayoutCanvas key={`${layout?.id} ${page.id}`} page={page} />}
        {page?.widgets.length === 0 && <EmptyPage>This page is empty.</EmptyPage>}
        {!page && (
          <EmptyPage>
            {layout ? `The page “${opened.page.name}”` : `The layout “${opened.layout.name}”`} is no longer there.
            Choose another one above.
          </EmptyPage>
        )}
      </Column>
    </LayoutRuntimeContext>
  )
}

/**
 * Also appears while the session has no profile, as the list is empty then too.
 */
function NoLayouts() {
  const navigate = useNavigate()
  const canEdit = useCanDesign()
  return (
    <EmptyState icon={<DashboardIcon />} title="No custom layouts yet">
      <Typography color="textSecondary" sx={{ maxWidth: 440 }}>
        Layouts are your own control surfaces: faders, meters, mutes, scene and action buttons arranged on as many pages
        as you need.
      </Typography>
      {canEdit ? (
        <Button variant="contained" onClick={() => void navigate('/designer')}>
          Open designer
        </Button>
      ) : (
        <Typography color="textSecondary">Ask an administrator to create a layout for you.</Typography>
      )}
    </EmptyState>
  )
}

/**
 * Positioned, so that EmptyPage is placed against this column.
 */
const Column = styled('div')({ position: 'relative', height: '100%', display: 'flex', flexDirection: 'column' })

/**
 * Shrinks from 220 to 110 px where room is short, while the tabs keep their basis of 200 px.
 */
const Choice = styled('div')({ flex: '0 1 220px', minWidth: 110 })

const Bar = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(2),
  minHeight: 48,
  padding: theme.spacing(1),
  borderBottom: `1px solid ${theme.palette.divider}`,
}))

/**
 * Lies over the space below the bar, so it lets presses through to whatever is beneath.
 */
const EmptyPage = styled('div')(({ theme }) => ({
  position: 'absolute',
  inset: '60px 0 0',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  textAlign: 'center',
  color: theme.palette.text.secondary,
  pointerEvents: 'none',
}))

export default LayoutRunnerPage
