/*
 * Sorts a strip's send targets by kind and shows a panel for each kind that has some, or a short
 * text when there are no targets at all. Sends to mains appear here as well as in the routing tab,
 * working on the same parameters.
 */
import Typography from '@mui/material/Typography'
import { STRIP_KIND_LABELS, type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { Panel } from '../../components/controls/Panel'
import { PanelStack } from '../../components/processing/ProcessorPanel'
import { SendList } from './SendList'

/**
 * Sets the order of the panels, whatever the order of the targets. A target of a kind not listed
 * here would not be shown.
 */
const GROUP_ORDER = ['bus', 'mtx', 'main'] as const

/** Everything that a strip sends to other mixes. */
export function SendsSection({ strip, targets }: { strip: StripId; targets: readonly StripId[] }) {
  if (targets.length === 0) return <Typography color="textSecondary">This strip has no sends.</Typography>
  return (
    <PanelStack>
      {stripKindOf(strip) === 'bus' && (
        // Read as what is in a musician's mix, these rows would put it into the others' ears.
        <Typography variant="body2">
          From {stripDefaultLabel(strip)} to other mixes. What goes into it is on the mixer, under “Sends on Fader”.
        </Typography>
      )}
      {GROUP_ORDER.map((kind) => {
        // Keeps the given order within a kind: main.1, bus.2, bus.1 gives bus.2 and bus.1 in the
        // first panel and main.1 in the last.
        const ofKind = targets.filter((target) => stripKindOf(target) === kind)
        const title = `${STRIP_KIND_LABELS[kind]} sends`
        return (
          ofKind.length > 0 && (
            <Panel key={kind} title={title}>
              <SendList strip={strip} targets={ofKind} name={title} />
            </Panel>
          )
        )
      })}
    </PanelStack>
  )
}
