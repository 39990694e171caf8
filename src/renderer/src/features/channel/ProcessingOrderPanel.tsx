/*
 * Offers the processing orders that the console lists for a strip, and asks before a change is
 * made. The readable text of an order comes from processingOrderLabel, both in the list and in the
 * question, so the two can't differ. For example, IEGD reads "Insert 1 → EQ → Gate → Compressor".
 */
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { confirm } from '../../components/controls/confirm'
import { Panel, PanelHint } from '../../components/controls/Panel'
import { useChoices } from '../../state/selectors'
import { DEFAULT_PROC_ORDER, processingOrderLabel } from './sections'

/** The order in which a channel runs its gate, EQ, compressor and first insert. */
export function ProcessingOrderPanel({ strip }: { strip: StripId }) {
  const param = paramKey(strip, P.procOrder)
  const orders = useChoices(param)
  // Without choices there is nothing to select, so the whole panel goes. The return has to stay
  // below the hooks, which React needs in the same order on each render.
  if (orders.length === 0) return null
  const label = stripDefaultLabel(strip)
  return (
    <Panel title="Processing order">
      <ParamSelect
        param={param}
        label={`${label} processing order`}
        options={orders}
        optionLabel={processingOrderLabel}
        fallbackValue={DEFAULT_PROC_ORDER}
        width="min(360px, 100%)"
        confirmChange={(order) =>
          confirm({
            title: `Change ${label}’s processing order?`,
            message: `${label} will run ${processingOrderLabel(order)}. The signal passes through them in a different order, so it can sound different straight away.`,
            confirmLabel: 'Change the order',
            onDesk: true,
            about: [param],
            destructive: true,
          })
        }
      />
      <PanelHint>The tabs above are in this order, then Insert 2, sends and routing.</PanelHint>
    </Panel>
  )
}
