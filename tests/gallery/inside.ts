import { confirm } from '../../src/renderer/src/components/controls/confirm'
import { installFakeApi } from '../../src/renderer/src/services/testing/fakeApi'
import { useConnectionStore } from '../../src/renderer/src/state/connectionStore'
import { useConsoleStore } from '../../src/renderer/src/state/consoleStore'
import { useSessionStore } from '../../src/renderer/src/state/sessionStore'
import { useUiStore } from '../../src/renderer/src/state/uiStore'
import type { ParamKey, ParamRange, ParamValues } from '../../src/shared/domain/params'

useConnectionStore.getState().setConnection({ status: 'connected' })
useConsoleStore.getState().setTopology({
  strips: { ch: 48, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 },
  fxSlots: 16,
  muteGroups: 8,
  sourceGroups: {},
})

/** Adds to what the console behind the gallery holds. */
export function onDesk(values: ParamValues, ranges: Record<ParamKey, ParamRange | undefined> = {}): void {
  const desk = useConsoleStore.getState()
  const rest = { type: 'float', syncPriority: 0, snapshot: true } as const
  desk.apply(Object.entries(values).map(([key, value]) => ({ key: key as ParamKey, value })))
  desk.setDescriptors([
    ...Object.values(desk.descriptors),
    ...Object.entries(ranges).map(([key, range]) => ({ ...rest, key: key as ParamKey, ...(range && { range }) })),
  ])
}

/** What stories and tests reach inside the page. The computer behind it is a stand-in that answers and remembers. */
export const inside = {
  computer: installFakeApi(),
  useConnectionStore,
  useConsoleStore,
  useSessionStore,
  useUiStore,
  confirm,
}

declare global {
  /** For tests, which run outside the page: `page.evaluate(() => gallery.computer.calls('params.set'))`. */
  var gallery: typeof inside
}
globalThis.gallery = inside
