/*
 * Gives each grade of link health a colour and, unless it is good, a sentence for the user. The
 * grade comes in already decided; latency and missed heartbeats only choose which cause the
 * sentence names.
 */
import {
  type ConnectionState,
  LATENCY_POOR_MS,
  LATENCY_SLOW_MS,
  type LinkHealth,
} from '../../../../shared/domain/connection'

/** Colours of the theme's palette. */
export const LINK_HEALTH_COLOR: Readonly<Record<LinkHealth, string>> = {
  good: 'text.secondary',
  slow: 'warning.main',
  poor: 'error.main',
}

type Link = Pick<ConnectionState, 'linkHealth' | 'latencyMs' | 'missedHeartbeats'>

/** Why the link isn't good, and what to do about it. */
export function linkHealthHint({ linkHealth, latencyMs = 0, missedHeartbeats }: Link): string | undefined {
  switch (linkHealth) {
    case 'poor':
      // Missed heartbeats win over latency. A count of 0 or none at all leads to the network text.
      return missedHeartbeats
        ? `Console not answering (${missedHeartbeats} of 3 heartbeats missed): the link drops after 3. Check the network cable, switch or Wi-Fi.`
        : `Poor network: over ${LATENCY_POOR_MS} ms round trip, so controls lag. Check the network, or use a wired connection.`
    case 'slow':
      // A missing latency counts as 0 and so leads to the heartbeat text.
      return latencyMs > LATENCY_SLOW_MS
        ? `Slow network: over ${LATENCY_SLOW_MS} ms round trip; faders may feel laggy. Check Wi-Fi or the switch.`
        : 'The console missed a heartbeat in the last 30 s: the network may be dropping packets.'
    default:
      return undefined
  }
}
