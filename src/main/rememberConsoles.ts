import type { ConnectionState } from '../shared/domain/connection'
import { isSameDesk } from '../shared/domain/console'
import type { Profile } from '../shared/schemas/profile'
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

/**
 * Whoever activates a guest's profile has the guest's own consoles in it. After a power cut the computer would look for one of
 * those, and not for the console of this show, which may just have been away.
 */
export function takeConsoleAlong(
  profiles: Pick<ProfileService, 'getActive' | 'rememberConsole'>,
  connection: () => ConnectionState,
): (profile: Profile) => void {
  let active = profiles.getActive()
  return (profile) => {
    const left = active
    active = profile
    if (profile.id === left.id) return
    const { status, target, identity, lastError } = connection()
    // One that was given up has a reason; one that somebody has disconnected from has none.
    if (!target || (status === 'disconnected' && !lastError)) return
    // At a start with the console still off, nothing has answered yet. An address that never did may be a wrong one.
    const wasUsed = left.connections.some((saved) => isSameDesk(saved, target) && saved.lastConnectedAt)
    if (identity || wasUsed) void profiles.rememberConsole(target, identity)
  }
}
