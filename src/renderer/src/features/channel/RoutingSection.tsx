/*
 * Shows the source picker and the main assigns of a strip, each only if the strip has it. The tab
 * is offered by availableSections under the same two conditions, a source or a send to a main, so
 * both places must change together.
 */
import Alert from '@mui/material/Alert'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { Panel } from '../../components/controls/Panel'
import { useConsoleStore } from '../../state/consoleStore'
import type { StripFeatures } from '../../state/selectors'
import { SendList } from './SendList'
import { SourceSelect } from './SourceSelect'
import { TabGrid } from './TabGrid'

interface RoutingSectionProps {
  strip: StripId
  features: StripFeatures
}

/** Where a strip's signal comes from, and which mains it goes to. */
export function RoutingSection({ strip, features: { hasSource, sendTargets } }: RoutingSectionProps) {
  const isAlt = useConsoleStore(({ values }) => isOnAlt(values, strip))
  // Targets bus.1 and main.1 leave only main.1 here. An empty result hides the panel.
  const mains = sendTargets.filter((target) => stripKindOf(target) === 'main')
  return (
    <TabGrid>
      {hasSource && (
        <Panel title="Input source">
          <SourceSelect strip={strip} />
          {isAlt && (
            <Alert severity="warning" sx={{ mt: 2 }}>
              This channel plays its alt source. The input chosen here isn’t heard now.
            </Alert>
          )}
        </Panel>
      )}
      {mains.length > 0 && (
        <Panel title="Main assign" sx={{ gridColumn: '1 / -1' }}>
          <SendList strip={strip} targets={mains} name="Main assigns" />
        </Panel>
      )}
    </TabGrid>
  )
}
