import { type StripKind, stripId } from '../../src/shared/domain/entities'
import { stripIndex76 } from '../../src/shared/fx/host'
import type { ProcessorSection } from '../../src/shared/fx/records'
import type { ChangedBy, Desk } from './Desk'
import { loadFxModel, loadSectionModel } from './models'

interface FollowUp {
  readonly after: RegExp
  readonly run: (desk: Desk, address: string[], value: string, by: ChangedBy) => void
}

/** What the console does by itself after a change, in this order. Each gets the parts that its pattern captures. */
const FOLLOW_UPS: readonly FollowUp[] = [
  { after: /^\/fx\/(\d+)\/mdl$/, run: ({ tree }, [slot], code) => loadFxModel(tree, Number(slot), code) },
  {
    after: /^(\/(ch|aux|bus|main|mtx)\/\d+)\/(gate|eq|dyn)\/mdl$/,
    run: ({ tree }, [root = '', kind, section], code) =>
      loadSectionModel(tree, { root, kind: kind as StripKind, section: section as ProcessorSection, code }),
  },
  {
    after: /^\/(ch|aux|bus|main|mtx)\/(\d+)\/(preins|postins)\/ins$/,
    run: (desk, [kind, index, insert], value) =>
      moveFxHost(desk, stripIndex76(stripId(kind as StripKind, Number(index))), insert === 'postins' ? 1 : 0, value),
  },
  { after: /\/(name|col|icon|clink|in\/conn\/(grp|in))$/, run: (desk, _, __, by) => refreshShownIdentity(desk, by) },
  { after: /\/\$solo$/, run: refreshSoloLight },
  { after: /^\/io\/in\/[^/]+\/\d+\/mode$|\/in\/conn\/(grp|in)$/, run: refreshInputModes },
]

export function runFollowUps(desk: Desk): void {
  refreshShownIdentity(desk, 'remote')
  desk.follow((address, value, by) => {
    for (const { after, run } of FOLLOW_UPS) {
      const match = after.exec(address)
      if (match) run(desk, match.slice(1), String(value), by)
    }
  })
}

/**
 * The name, colour and icon that a strip shows: those of its source while custom link is on, else its own.
 * The console tells of them only when the change was made at the desk: a remote that writes a name reads them again.
 */
function refreshShownIdentity(desk: Desk, by: ChangedBy): void {
  const { tree } = desk
  const silent = by === 'remote'
  for (const root of desk.roots('ch', 'aux', 'bus', 'main', 'mtx')) {
    const group = tree.text(`${root}/in/conn/grp`, 'OFF')
    const linked = group !== 'OFF' && tree.number(`${root}/clink`) === 1
    const shown = linked ? `/io/in/${group}/${tree.number(`${root}/in/conn/in`, 1)}` : root
    desk.derive(`${root}/$name`, tree.text(`${shown}/name`), { silent })
    desk.derive(`${root}/$col`, tree.number(`${shown}/col`, 1), { silent })
    desk.derive(`${root}/$icon`, tree.number(`${shown}/icon`), { silent })
  }
}

/** Each effect slot reports the one strip whose insert named it last. */
function moveFxHost(desk: Desk, strip: number | undefined, position: 0 | 1, value: string): void {
  if (strip === undefined) return
  const { tree } = desk
  for (const slot of tree.nodes.get('/fx') ?? []) {
    const hosted = tree.number(`/fx/${slot}/$a_chn`) === strip && tree.number(`/fx/${slot}/$a_pos`) === position
    if (hosted) desk.change(`/fx/${slot}/$a_chn`, 0, 'surface')
  }
  const slot = /^FX(\d+)$/.exec(value)?.[1]
  if (slot === undefined) return
  desk.change(`/fx/${Number(slot)}/$a_chn`, strip, 'surface')
  desk.change(`/fx/${Number(slot)}/$a_pos`, position, 'surface')
}

function refreshSoloLight(desk: Desk): void {
  let lit = 0
  for (const root of desk.roots('ch', 'aux', 'bus', 'main', 'mtx', 'dca')) {
    if (desk.tree.number(`${root}/$solo`) !== 0) lit = 1
  }
  desk.derive('/$stat/solo', lit)
}

/** Mono or stereo belongs to the source; a strip reports what its source has. */
function refreshInputModes(desk: Desk): void {
  const { tree } = desk
  for (const root of desk.roots('ch', 'aux')) {
    const source = `/io/in/${tree.text(`${root}/in/conn/grp`, 'OFF')}/${tree.number(`${root}/in/conn/in`, 1)}`
    desk.derive(`${root}/in/set/$mode`, tree.text(`${source}/mode`, 'M'))
  }
}
