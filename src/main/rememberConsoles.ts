import type { ConnectionState } from '../shared/domain/connection'
import { isSameDesk } from '../shared/domain/console'
import type { ProfileService } from './services/ProfileService'

/**
 * A window saves the console that it has connected. Nobody else does for a tablet, and the next start would go back to the
 * one before; nor where another console has taken over an address, which would go on under the old one's name.
 */
export function rememberConsoles(
  profiles: Pick<ProfileService, 'getActive' | 'rememberConsole'>,
  isTabletCalling: () => boolean,
): (state: ConnectionState) => void {
  let isTabletsChoice = false
  let rememberedAt: number | undefined
  return ({ status, target, identity, connectedAt }) => {
    if (status === 'connecting') isTabletsChoice = isTabletCalling()
    if (status !== 'connected' || !target || !identity || connectedAt === rememberedAt) return
    rememberedAt = connectedAt
    const saved = profiles.getActive().connections.find((each) => isSameDesk(each, target))
    const isNews = saved && saved.lastKnownSerial !== identity.serial
    if (isTabletsChoice || isNews) void profiles.rememberConsole(target, identity)
    isTabletsChoice = false
  }
}
