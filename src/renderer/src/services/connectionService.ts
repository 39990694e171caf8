/*
 * Connects to, swaps, leaves and searches for consoles through the page API, and puts the answers
 * into the connection and linked stores. A console goes into the active profile only once it has
 * answered: at once if connect already finds it live, otherwise by way of the one pending entry,
 * which onState settles when the matching desk reports connected. A swap takes that second way
 * too, and asks for the state itself so as not to depend on when the event comes.
 */
import type { ConnectionState } from '../../../shared/domain/connection'
import {
  type ConnectionTarget,
  DEFAULT_WING_OSC_PORT,
  EMULATOR_TARGET,
  isSameDesk,
} from '../../../shared/domain/console'
import { linkedTarget } from '../../../shared/domain/linkedDesk'
import { isOn, paramKey, TALK_CHANNELS, talkPath } from '../../../shared/domain/params'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { getParam } from '../state/consoleStore'
import { useLinkedStore } from '../state/linkedStore'
import { useSessionStore } from '../state/sessionStore'
import { hostNoun } from '../state/tabletMode'
import { api } from './api'
import { notify, valueOrNotice } from './notices'
import { profileService } from './profileService'

const DISCOVERY_MS = 1500

/** A console that was asked for and is still being retried. It is remembered once it answers. */
interface PendingConsole {
  target: ConnectionTarget
  name: string | undefined
  /** Whoever switches profiles meanwhile doesn't find it among their own consoles. */
  profileId: string | undefined
}

/**
 * At most one console waits here. An answered connect or swap replaces the entry and a disconnect
 * clears it, but a connect that fails leaves it as it was.
 */
let pending: PendingConsole | undefined

export const connectionService = {
  async connect(host: string, port: number = DEFAULT_WING_OSC_PORT, name?: string): Promise<void> {
    const target = { host: host.trim(), port }
    const answered = await valueOrNotice(api().connection.connect(target))
    if (!answered) return
    const state = answered.value
    useConnectionStore.getState().setConnection(state)

    // The state that comes back may be about another desk than the one asked for; then nothing is
    // remembered or left pending.
    const asked = isSameDesk(state.target, target)
    pending = asked && state.status === 'reconnecting' ? { target, name, profileId: activeProfileId() } : undefined
    if (asked && isLive(state)) await remember(target, name, state)
  },

  /** For every state of the session with the desk in control. */
  async onState(state: ConnectionState): Promise<void> {
    if (!pending || state.status !== 'connected' || !isSameDesk(state.target, pending.target)) return
    const { target, name, profileId } = pending
    // Cleared before the await, so that a second connected state arriving during the save doesn't
    // remember the console again.
    pending = undefined
    if (profileId === activeProfileId()) await remember(target, name, state)
  },

  /** Control moves to the linked desk, and the desk in control becomes the linked one. */
  async swapDesks(): Promise<boolean> {
    const { swapping, state, setSwapping } = useLinkedStore.getState()
    const { settings, connection } = state
    const next = linkedTarget(settings)
    if (swapping || !next) return false
    // Target, name and open talk channels are read before the swap, because afterwards the stores
    // may already describe the other desk.
    const left = useConnectionStore.getState().connection.target
    const name = connection.identity?.name
    const open = TALK_CHANNELS.filter((talk) => isOn(getParam(paramKey('sys', talkPath(talk, 'on')))))

    setSwapping(true, settings.label)
    try {
      const answered = await valueOrNotice(api().linked.swap())
      if (!answered) return false
      useLinkedStore.getState().setState(answered.value)
      for (const talk of open) notify('warning', `TALK ${talk} was open at ${settings.primaryLabel}, and may still be.`)
      // Set before the awaits below, so that a connected state arriving during them finds it.
      pending = { target: next, name, profileId: activeProfileId() }
      if (left && activeProfileId()) await profileService.moveAutoConnect(left, next, name)

      // The connected state may have come before pending was set, and onState ignored it then.
      // Whichever comes first now, event or answer, uses up the entry, and the other does nothing.
      const now = await api().connection.getState()
      if (now.ok) {
        useConnectionStore.getState().setConnection(now.value)
        await connectionService.onState(now.value)
      }
      return true
    } finally {
      // Also after a failure: if swapping stayed set, every later swap would return false at the
      // check above.
      setSwapping(false)
    }
  },

  async disconnect(): Promise<void> {
    // Dropped before the request, so a connected state that still comes in is not remembered.
    pending = undefined
    await valueOrNotice(api().connection.disconnect())
  },

  /** The computer starts its emulator when asked to connect to it. */
  startEmulator: (): Promise<void> => connectionService.connect(EMULATOR_TARGET.host, EMULATOR_TARGET.port, 'Emulator'),

  async stopEmulator(): Promise<void> {
    await valueOrNotice(api().emulator.stop())
  },

  async discover(): Promise<void> {
    const { setDiscovering, setDiscovered } = useConnectionStore.getState()
    setDiscovering(true)
    try {
      const found = await valueOrNotice(api().connection.discover(DISCOVERY_MS))
      // No answer at all is different from an empty list: only a search that worked and found
      // nothing gives the hint below.
      if (!found) return
      setDiscovered(found.value)
      if (found.value.length === 0) {
        notify(
          'info',
          `No console answered. It must be switched on and on the ${hostNoun()}’s network. You can also type its address.`,
        )
      }
    } finally {
      setDiscovering(false)
    }
  },
}

async function remember(target: ConnectionTarget, name: string | undefined, state: ConnectionState): Promise<void> {
  // Without a profile there is nowhere to remember it, and the connection works all the same.
  if (activeProfileId()) await profileService.rememberConnection(target, name, state.identity)
}

const activeProfileId = () => useSessionStore.getState().profile?.id
