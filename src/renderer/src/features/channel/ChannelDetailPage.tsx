/*
 * Turns the strip address in the route into either the strip's editor or a notice that says why it
 * can't be edited. The page gathers the address, the console's topology and the strip kinds the
 * user may see, and findStrip weighs them up in a fixed order. A string result is a strip id and
 * opens the editor; an object holds the notice's props. Topology and policy are read with store
 * hooks, so a notice gives way to the editor once the console is connected.
 */
import { useParams } from 'react-router'
import type { ConsoleTopology } from '../../../../shared/domain/console'
import { parseStripId, STRIP_KIND_LABELS, type StripId, stripId } from '../../../../shared/domain/entities'
import type { AccessScope } from '../../../../shared/permissions/permissions'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { ChannelDetail } from './ChannelDetail'
import { Notice, type NoticeProps } from './Notice'

/** Everything of one strip, or why there is nothing to edit. */
export function ChannelDetailPage() {
  const { stripId: address = '' } = useParams()
  const topology = useConsoleStore((console) => console.topology)
  const visibleKinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  const found = findStrip(address, topology, visibleKinds)
  return typeof found === 'string' ? <ChannelDetail strip={found} /> : <Notice {...found} />
}

export default ChannelDetailPage

function findStrip(
  address: string,
  topology: ConsoleTopology | undefined,
  visibleKinds: AccessScope['visibleKinds'],
): StripId | NoticeProps {
  const strip = parseStripId(address)
  if (!strip) {
    return { title: 'Unknown strip', message: `“${address}” is not a valid strip. Pick a channel from the mixer.` }
  }
  const { kind, index } = strip
  const kindLabel = STRIP_KIND_LABELS[kind]
  if (kind === 'dca') {
    return {
      title: `DCA ${index}`,
      message:
        'DCAs are control groups, not audio channels, so they have no processing to edit. Use the DCA page to adjust their level, mute, name and colour.',
      action: { label: 'Open DCA page', to: '/dca' },
    }
  }
  // Access is settled before the connection, so a user without rights to this kind reads that
  // reason even while no console is connected.
  if (visibleKinds !== 'all' && !visibleKinds.includes(kind)) {
    return {
      title: 'Not available',
      message: `Your user profile doesn't have access to ${kindLabel.toLowerCase()} strips.`,
    }
  }
  if (!topology) {
    return {
      title: 'Not connected',
      message: 'Connect to a WING console to edit channels.',
      action: { label: 'Connect', to: '/connect' },
    }
  }
  // The count itself is still a valid index: with 8 strips of a kind, 8 passes and 9 gets the
  // notice.
  if (index > topology.strips[kind]) {
    return { title: 'Strip not available', message: `This console has no ${kindLabel} ${index}.` }
  }
  // Built anew from the parsed parts, so the editor's id doesn't depend on how the address was
  // spelled.
  return stripId(kind, index)
}
