import { type ApiTransport, buildApi, type CorvaneApi } from '../../../shared/ipc/api'
import { type IpcResult, ok } from '../../../shared/ipc/results'
import { REMOTE_ALLOWED_INVOKE, REMOTE_ALLOWED_SEND, REMOTE_FORWARDED_EVENTS } from '../../../shared/ipc/tabletAccess'
import type { Profile } from '../../../shared/schemas/profile'
import { notOnTablet, type TabletProfile } from './TabletProfile'

/** The page API of a tablet: what is the computer's alone is answered here, without asking it. */
export function tabletApi(
  { invoke, send, on, connectMeters, watchMeters }: ApiTransport,
  profile: TabletProfile,
): CorvaneApi {
  const api = buildApi({
    invoke: async (channel, args) => (REMOTE_ALLOWED_INVOKE.has(channel) ? invoke(channel, args) : notOnTablet()),
    send: (channel, args) => {
      if (REMOTE_ALLOWED_SEND.has(channel)) send(channel, args)
    },
    on: (channel, listener) => (REMOTE_FORWARDED_EVENTS.has(channel) ? on(channel, listener) : () => {}),
    connectMeters,
    watchMeters,
  })
  const { getActive, switchUser, onChanged } = api.profiles
  const shown = (answer: IpcResult<Profile>) => (answer.ok ? ok(profile.take(answer.value)) : answer)
  onChanged((shared) => profile.take(shared))
  return {
    ...api,
    profiles: {
      ...api.profiles,
      // With its pictures it takes a slow link seconds, and the computer tells of every change.
      getActive: async () => (profile.latest ? ok(profile.latest) : shown(await getActive())),
      switchUser: async (userId, pin) => shown(await switchUser(userId, pin)),
      onChanged: (listener) => onChanged((shared) => listener(profile.take(shared))),
      save: async (next) => profile.save(next),
    },
    // Its browser has a full screen of its own.
    window: { ...api.window, isFullScreen: async () => ok(false) },
  }
}
