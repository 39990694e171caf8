/*
 * Shows one strip's page: a header, a compact strip and a row of tabs with the open section below.
 * Which tabs exist, and in which order, is worked out from the strip's features and the parameters
 * the console has. The open tab is kept in the page's address, so it outlasts a change of strip as
 * long as the new strip has that section. Some sections can also be opened in a window of their
 * own.
 */
import OpenInNew from '@mui/icons-material/OpenInNew'
import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { useEffect } from 'react'
import { useSearchParams } from 'react-router'
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { PANEL_KINDS, type PanelKind } from '../../../../shared/ipc/records'
import { IconAction } from '../../components/controls/IconAction'
import { DynamicsSection } from '../../components/processing/DynamicsSection'
import { EqSection } from '../../components/processing/EqSection'
import { GateSection } from '../../components/processing/GateSection'
import { useOwnFocus } from '../../components/strip/useOwnFocus'
import { api } from '../../services/api'
import { type StripFeatures, useHasParam, useString, useStripFeatures } from '../../state/selectors'
import { isTablet } from '../../state/tabletMode'
import { useUiStore } from '../../state/uiStore'
import { ChannelHeader } from './ChannelHeader'
import { CompactStrip } from './CompactStrip'
import { ConfigSection } from './ConfigSection'
import { InsertSection } from './InsertSection'
import { PreampSection } from './PreampSection'
import { RoutingSection } from './RoutingSection'
import { SendsSection } from './SendsSection'
import { availableSections, DEFAULT_PROC_ORDER, SECTION_LABELS, type SectionId } from './sections'

/** The editor of one strip. The next strip takes its controls over, and so is there at once. */
export function ChannelDetail({ strip }: { strip: StripId }) {
  const features = useStripFeatures(strip)
  const sections = useSections(strip, features)
  // The first tab, "config", is written as an empty query. Setting a section replaces the whole
  // query, so another parameter kept there would be lost; replacing the history entry keeps Back
  // from stepping through tabs.
  const [query, setQuery] = useSearchParams()
  // Checked against the present tabs at each render: if the console takes a section away, the page
  // falls back to "config" instead of giving Tabs a value without a tab.
  const open = openSection(query.get('section'), sections)

  // The other windows of the computer follow, among them the panels that stay beside the mixer.
  useEffect(() => useUiStore.getState().selectStrip(strip), [strip])

  return (
    <Page data-fills>
      <ChannelHeader strip={strip} />
      <Body ref={useOwnFocus(strip)}>
        <CompactStrip strip={strip} />
        <Sections>
          <TabRow>
            <Tabs
              value={open}
              onChange={(_, section: SectionId) => setQuery(section === 'config' ? {} : { section }, { replace: true })}
              variant="scrollable"
              scrollButtons="auto"
              aria-label="Channel sections"
            >
              {sections.map((section) => (
                <Tab key={section} value={section} label={SECTION_LABELS[section].toUpperCase()} />
              ))}
            </Tabs>
            {isPanelKind(open) && !isTablet() && <PopOutButton kind={open} strip={strip} />}
          </TabRow>
          {/* Another tab starts at its top; another strip stays where the eye is. */}
          <Content key={open} role="tabpanel" aria-label={SECTION_LABELS[open]}>
            <Section section={open} sections={sections} strip={strip} features={features} />
          </Content>
        </Sections>
      </Body>
    </Page>
  )
}

interface SectionProps {
  section: SectionId
  sections: readonly SectionId[]
  strip: StripId
  features: StripFeatures
}

/**
 * Maps a section to its editor. A new SectionId needs a case here as well as a label, or its tab
 * has nothing to show.
 */
function Section({ section, sections, strip, features }: SectionProps) {
  switch (section) {
    case 'config':
      // The input is shown here only for a strip without a preamp tab.
      return <ConfigSection strip={strip} showInput={!sections.includes('preamp')} />
    case 'preamp':
      return <PreampSection strip={strip} features={features} />
    case 'gate':
      return <GateSection strip={strip} />
    case 'eq':
      return <EqSection strip={strip} features={features} />
    case 'dyn':
      return <DynamicsSection strip={strip} />
    case 'insert1':
      // The two insert tabs share one editor; position tells it which side it edits, "pre" for
      // insert1 and "post" for insert2.
      return <InsertSection strip={strip} position="pre" />
    case 'insert2':
      return <InsertSection strip={strip} position="post" />
    case 'sends':
      return <SendsSection strip={strip} targets={features.sendTargets} />
    case 'routing':
      return <RoutingSection strip={strip} features={features} />
  }
}

/** Follows the console: another processing order puts the tabs in another order at once. */
function useSections(strip: StripId, features: StripFeatures): readonly SectionId[] {
  // Four separate calls on purpose: written as useHasParam(…) || useHasParam(…), the second hook
  // would be skipped whenever the first gave true, and React needs the same hooks in the same
  // order at each render.
  const hasPreOn = useHasParam(paramKey(strip, P.preInsertOn))
  const hasPreSlot = useHasParam(paramKey(strip, P.preInsertSlot))
  const hasPostOn = useHasParam(paramKey(strip, P.postInsertOn))
  const hasPostSlot = useHasParam(paramKey(strip, P.postInsertSlot))
  // Either parameter of an insert, its switch or its slot, is enough for the tab. Without a
  // processing order from the console, the default one applies.
  return availableSections(strip, {
    features,
    hasEqOn: useHasParam(paramKey(strip, P.eqOn)),
    hasInsert1: hasPreOn || hasPreSlot,
    hasInsert2: hasPostOn || hasPostSlot,
    proc: useString(paramKey(strip, P.procOrder), DEFAULT_PROC_ORDER),
  })
}

function openSection(asked: string | null, sections: readonly SectionId[]): SectionId {
  // Saved links may ask for "inserts", which is two tabs.
  const wanted = asked === 'inserts' ? (sections.includes('insert1') ? 'insert1' : 'insert2') : asked
  // "inserts" on a strip without insert1 asks for "insert2"; if that is missing too, or nothing
  // was asked for, the result is "config". Text from the address is returned only if it matches a
  // present section.
  return sections.find((section) => section === wanted) ?? 'config'
}

/**
 * Narrows the type too: only after this check may the open section be passed to PopOutButton as
 * its kind.
 */
const isPanelKind = (section: SectionId): section is PanelKind => PANEL_KINDS.some((kind) => kind === section)

/**
 * The window is opened for the strip shown at the moment of the click.
 */
function PopOutButton({ kind, strip }: { kind: PanelKind; strip: StripId }) {
  return (
    <IconAction
      label={`Open ${SECTION_LABELS[kind]} in its own window`}
      icon={<OpenInNew />}
      onClick={() => void api().window.openPanel(kind, strip)}
    />
  )
}

/**
 * This and the minHeight 0 of the boxes inside let them shrink below their content, so that
 * Content scrolls and the header and tabs stay in place.
 */
const Page = styled('div')({ display: 'flex', flexDirection: 'column', height: '100%', minHeight: 0 })

const Body = styled('div')({ flex: 1, minHeight: 0, display: 'flex' })

/**
 * minWidth 0 lets the column get narrower than its tabs; otherwise they would widen the page
 * instead of scrolling.
 */
const Sections = styled('div')({ flex: 1, minWidth: 0, display: 'flex', flexDirection: 'column' })

/**
 * flexShrink 0 keeps the tabs at full height when the window is low; Content gives way instead.
 */
const TabRow = styled('div')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  paddingRight: theme.spacing(1),
  borderBottom: `1px solid ${theme.palette.divider}`,
  // All tabs of a channel are in sight on a tablet that lies on its side. They leave room for the arrows that it had
  // while it stood upright: those go only once everything fits beside them.
  '& .MuiTab-root': { minWidth: 0, padding: '12px 10px' },
}))

/**
 * The one box of this column that scrolls. It is also what the key on the open section replaces,
 * and with it the scroll position.
 */
const Content = styled('div')(({ theme }) => ({
  flex: 1,
  minHeight: 0,
  overflow: 'auto',
  padding: theme.spacing(1.5),
}))
