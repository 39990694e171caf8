import { IPC_CHANNELS } from '../../shared/ipc/operations'
import type { IpcResult } from '../../shared/ipc/results'
import { REMOTE_FORWARDED_EVENTS } from '../../shared/ipc/tabletAccess'
import type { IpcRouter } from '../ipc/registerIpc'

/**
 * Copies the console's values once for all tablets that ask before there is news. Each copy takes a while, and twenty
 * tablets that open together would hold up the computer. The news are the broadcasts, so somebody has to listen to them.
 */
export function sharingSnapshot(router: IpcRouter): IpcRouter {
  let snapshot: Promise<IpcResult<unknown>> | undefined
  return {
    ...router,
    invoke(channel, args) {
      if (channel !== IPC_CHANNELS.getSnapshot) return router.invoke(channel, args)
      snapshot ??= router.invoke(channel, args)
      return snapshot
    },
    onBroadcast: (listener) =>
      router.onBroadcast((channel, payload) => {
        // That a tablet has come is no news of the console's.
        if (REMOTE_FORWARDED_EVENTS.has(channel)) snapshot = undefined
        listener(channel, payload)
      }),
  }
}
