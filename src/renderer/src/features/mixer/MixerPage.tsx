/*
 * Decides which strips the mixer shows and lays out the bars above them. The UI store's strip set,
 * sends target and spilled DCA are reduced to one view; the view, the topology and the profile's
 * visible kinds give the strips, and useBanks cuts these into banks for the faders. A small window
 * gets a single line with a popover, a larger one gets two bars that can flow into each other. The
 * page also holds the open state of the buttons editor, so that it outlives a change of layout.
 */
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography, { type TypographyProps } from '@mui/material/Typography'
import useMediaQuery from '@mui/material/useMediaQuery'
import { lazy, Suspense, useCallback, useMemo, useRef, useState } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import type { StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { useSidewaysWheel } from '../../components/gestures/useSidewaysWheel'
import { useConsoleStore } from '../../state/consoleStore'
import { useGroupableStrips, useGroupMembers } from '../../state/groupSelectors'
import { useSessionStore } from '../../state/sessionStore'
import { type StripSet, useUiStore } from '../../state/uiStore'
import { BankBar, BankSizeField } from './BankBar'
import { Faders } from './Faders'
import { MixerButtons } from './MixerButtons'
import { MixerSceneBar } from './MixerSceneBar'
import { MoreBars } from './MoreBars'
import { MuteGroupBar } from './MuteGroupBar'
import { NARROW, TABLET } from './mediaQueries'
import { type MixerView, STRIP_SETS, viewKey, viewStrips, visibleSets } from './mixerView'
import { OwnMixLine } from './OwnMixLine'
import { SofTargetBar } from './SofTargetBar'
import { SpillBanner } from './SpillBanner'
import { useBanks } from './useBanks'
import { useIsSmallWindow } from './useIsSmallWindow'

/**
 * Loaded when the editor is first opened. The Suspense around it has no fallback, so the faders
 * simply stay as they are until it arrives.
 */
const MixerButtonsEditor = lazy(() => import('./MixerButtonsEditor'))

/** The console's surface on the screen: a bank of faders, and what an engineer reaches for beside them. */
export function MixerPage() {
  const visibleKinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  const offeredSets = useMemo(() => visibleSets(visibleKinds), [visibleKinds])
  const chosenSet = useUiStore((ui) => ui.mixerSet)
  // Who sees only buses would find an empty mixer.
  const set = offeredSets.includes(chosenSet) ? chosenSet : (offeredSets[0] ?? chosenSet)
  const sofTarget = useUiStore((ui) => ui.sofTarget)
  const spill = useUiStore((ui) => ui.spill)
  // Kept stable between renders, as the strips below are worked out again whenever the view is a
  // new object.
  const view = useMemo<MixerView>(() => {
    // A spill comes before a sends target, and both come before the chosen set, which stays in the
    // store and shows again once they are cleared.
    if (spill) return { mode: 'spill', spill }
    return sofTarget ? { mode: 'sof', target: sofTarget } : { mode: 'set', set }
  }, [set, sofTarget, spill])

  const topology = useConsoleStore((console) => console.topology)
  const groupable = useGroupableStrips()
  // Hooks can't be skipped, so without a spill this asks for DCA 0 among no strips.
  const members = useGroupMembers('dca', spill?.index ?? 0, spill ? groupable : NO_STRIPS)
  const strips = useMemo(
    () => viewStrips(view, { counts: topology?.strips, visibleKinds, members }),
    [view, topology, visibleKinds, members],
  )

  const row = useRef<HTMLDivElement>(null)
  const wheel = useSidewaysWheel<HTMLDivElement>()
  // One ref for two users: the page needs the element to scroll it, the wheel hook to work with
  // it. What the wheel hook returns is passed on to React. The callback is memoized because React
  // detaches and attaches a ref again when its function changes.
  const holdRow = useCallback(
    (element: HTMLDivElement | null) => {
      row.current = element
      return wheel(element)
    },
    [wheel],
  )
  // Does nothing while a message stands in place of the faders, as there is no row then.
  const toLeftEdge = () => row.current?.scrollTo({ left: 0, behavior: 'instant' })
  // The key tells the views apart, so that a bank belongs to its view.
  const banks = useBanks(viewKey(view), strips, toLeftEdge)

  // The target and the spill must be cleared as well: both come before the set in the view, and
  // the chosen one wouldn't show.
  const showSet = (next: StripSet) => {
    const ui = useUiStore.getState()
    ui.setSofTarget(undefined)
    ui.setSpill(undefined)
    ui.setMixerSet(next)
    toLeftEdge()
  }

  /** The buttons as they were when their editor was opened: it must notice what others save meanwhile. */
  const [editedButtons, editButtons] = useState<readonly StreamDeckKey[]>()
  // Opening the editor means storing the list here, and closing it means undefined. An empty list
  // is still an array, so the editor also opens for a profile without buttons.
  const ownButtons = <MixerButtons onEdit={editButtons} isEdited={editedButtons !== undefined} />
  const isSmall = useIsSmallWindow()
  const hasRoomForSets = useMediaQuery('(min-width: 840px)')
  // The popover passes its close function as done; the bars pass nothing. In a spill or a sends
  // view the value is null, so no set looks pressed and a click on the chosen one leads back to
  // it.
  const sets = (done?: () => void) => (
    <Sets
      exclusive
      aria-label="Strip bank"
      value={view.mode === 'set' ? set : null}
      onChange={(_, next: StripSet | null) => {
        // An exclusive group reports null when its pressed button is clicked again. One set has to
        // stay chosen, so that click changes nothing.
        if (!next) return
        showSet(next)
        done?.()
      }}
    >
      {offeredSets.map((key) => (
        <ToggleButton key={key} value={key}>
          {STRIP_SETS[key].label}
        </ToggleButton>
      ))}
    </Sets>
  )
  // Falsy without a shown bank. The wide layout then drops its whole second bar, and the small one
  // puts a spacer in place of the bank bar.
  const bankBar = banks.shown && { banks: banks.all, index: banks.shown.index, onSelect: banks.select }
  const count = banks.shown && countText(banks.shown.strips.length, strips.length)

  // A DCA without members has its own words.
  const isHidden = strips.length === 0 && (!spill || members.length > 0)
  // Without a topology no strips can be known, so the call to connect comes first. A spilled DCA
  // with two members, neither of them visible to this user, gives the access message; one with no
  // members leaves this false.
  const missing = !topology
    ? 'Connect to a WING console to start mixing.'
    : isHidden && "Your user profile doesn't have access to these strips."

  // Both layouts are built from the same pieces, but differ in where these stand. The small one
  // moves the sets into the popover below 840 px of width.
  return (
    <Page data-fills>
      {isSmall ? (
        <Line data-sof={sofTarget !== undefined}>
          {hasRoomForSets && sets()}
          {bankBar ? <BankBar {...bankBar} /> : <Space />}
          <SofTargetBar />
          <MoreBars>
            {(close) => (
              <>
                {!hasRoomForSets && sets(close)}
                <MixerSceneBar onAgreed={close} />
                <MuteGroupBar />
                {ownButtons}
                {bankBar && <BankSizeField size={banks.size} onChange={banks.resize} />}
                <Count>{count}</Count>
              </>
            )}
          </MoreBars>
        </Line>
      ) : (
        <Bars data-sof={sofTarget !== undefined}>
          <Bar>
            {sets()}
            <SofTargetBar />
            <Space />
            <MixerSceneBar />
            <MuteGroups>
              <MuteGroupBar />
            </MuteGroups>
            <NextLine />
          </Bar>
          {bankBar && (
            <Bar>
              <BankBar {...bankBar} size={banks.size} onSizeChange={banks.resize} />
              {ownButtons}
              <Count>{count}</Count>
            </Bar>
          )}
        </Bars>
      )}
      {spill && <SpillBanner dca={spill.index} count={members.length} />}
      {view.mode === 'set' && topology && <OwnMixLine strips={banks.shown?.strips ?? NO_STRIPS} />}

      {missing ? <EmptyPage>{missing}</EmptyPage> : <Faders ref={holdRow} view={viewKey(view)} bank={banks.shown} />}
      {/* Not in the bars: they change with the size of the window and the strips, and would take it with them. */}
      {editedButtons && (
        <Suspense>
          <MixerButtonsEditor initial={editedButtons} onClose={() => editButtons(undefined)} />
        </Suspense>
      )}
    </Page>
  )
}

export default MixerPage

/**
 * One array for all renders: a new literal each time would look like a change to whatever compares
 * by reference.
 */
const NO_STRIPS: readonly StripId[] = []

/**
 * With 8 of 40 strips in the bank it reads "8 of 40 strips"; with all 8 of 8 just "8 strips".
 */
const countText = (shown: number, total: number) =>
  shown === total ? `${total} strips` : `${shown} of ${total} strips`

const Page = styled('div')({ height: '100%', display: 'flex', flexDirection: 'column' })

/**
 * The tint for a sends view is set as a variable, as the element that paints it differs: normally
 * the first bar, but this container at NARROW, where the bars have no box of their own.
 */
const Bars = styled('div')(({ theme }) => ({
  flexShrink: 0,
  borderBottom: `1px solid ${theme.palette.divider}`,
  '&[data-sof=true]': { '--bar': 'rgb(177 77 255 / 12%)' },
  [NARROW]: {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: '0 8px',
    padding: '0 8px',
    background: 'var(--bar)',
  },
}))

/**
 * At NARROW, display: contents makes the children of both bars items of one flex container. Their
 * order values then count across both bars, which is how the mute groups from the first end up
 * beside the bank bar of the second.
 */
const Bar = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: '0 8px',
  padding: '0 8px',
  '& > *': { marginBlock: 3 },
  '&:first-of-type': { background: 'var(--bar)' },
  '& + &': { borderTop: `1px solid ${theme.palette.divider}` },
  [NARROW]: { display: 'contents' },
}))

const Sets = styled(ToggleButtonGroup)({
  flexShrink: 0,
  height: 44,
  [TABLET]: { '& button': { padding: '0 8px' } },
})

/**
 * An item of full width and no height that forces a line break at NARROW. The doubled selector
 * outweighs the margin that the bar gives its children, which would open a gap here.
 */
const NextLine = styled('div')({ display: 'none', [NARROW]: { display: 'block', width: '100%', '&&': { margin: 0 } } })

/**
 * Takes the spare width and so pushes what follows to the right.
 */
const Space = styled('div')({ flex: 1 })

/** At the end of the line that both bars share. */
const MuteGroups = styled('div')({ order: 1, flex: '10 1 336px', maxWidth: 480, marginLeft: 'auto' })

/** One line for a small window. */
const Line = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  gap: 6,
  height: 50,
  padding: '0 6px',
  borderBottom: `1px solid ${theme.palette.divider}`,
  '&[data-sof=true]': { background: 'rgb(177 77 255 / 12%)' },
  // On a phone whose mix it is comes first; the arrows still lead to the other banks.
  '@media (max-width: 480px)': { '&[data-sof=true] [aria-label="Fader bank"]': { display: 'none' } },
}))

/**
 * Worth no line of its own, nor half a text: what doesn't fit wraps below the line, where it is hidden. As wide for any
 * bank, so that nothing beside it moves.
 */
const Count = styled((props: TypographyProps) => <Typography variant="caption" color="textSecondary" {...props} />)({
  order: 1,
  flex: '100 1 0',
  maxWidth: 104,
  height: 20,
  overflow: 'hidden',
  display: 'flex',
  flexWrap: 'wrap',
  justifyContent: 'flex-end',
  whiteSpace: 'nowrap',
  '&::before': { content: '""', height: 20 },
})
