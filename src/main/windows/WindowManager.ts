import { BrowserWindow, ipcMain } from 'electron'
import { z } from 'zod'
import { IPC_CHANNELS, OPERATIONS, type Operations } from '../../shared/ipc/operations'
import { PANEL_KINDS, type PanelKind, type WindowPrefs, WORK_KINDS } from '../../shared/ipc/records'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { failureText } from '../ipc/failureText'
import { sendToWindows } from '../ipc/sendToWindows'
import type { PageMessage } from '../ipc/shell'
import { bringForward } from './bringForward'
import { createMainWindow, type WindowOptions } from './createMainWindow'
import type { Size } from './restoreBounds'
import type { WindowStateStore } from './WindowStateStore'

const PANEL_SIZES: Record<PanelKind, { size: Size; min: Size }> = {
  eq: { size: { width: 1000, height: 660 }, min: { width: 560, height: 420 } },
  dyn: { size: { width: 860, height: 640 }, min: { width: 520, height: 420 } },
  gate: { size: { width: 860, height: 640 }, min: { width: 520, height: 420 } },
}

/** Selected in a page that starts. */
const FIRST_STRIP = 'ch.1'

const panelKindSchema = z.enum(PANEL_KINDS)
const stripSchema = z.string().regex(/^[a-z]{2,5}\.\d{1,3}$/, 'Invalid strip')
const windowPrefsSchema = z.object({ remember: z.boolean() })
const workKindSchema = z.enum(WORK_KINDS)
/** A page's own storage takes no more. */
const workSchema = z.string().max(5 * 1024 * 1024)

/** What every window is made of; each adds its route, its size and its place. */
type BaseWindowOptions = Omit<WindowOptions, 'route' | 'size' | 'min' | 'saved'>

interface WindowManagerDeps {
  base: BaseWindowOptions
  places: WindowStateStore
  isTrustedSender(message: PageMessage): boolean
}

/** The main window and its panels: one window at most for each kind of panel, and all of them go with the main one. */
export class WindowManager {
  readonly #deps: WindowManagerDeps
  readonly #panels = new Map<PanelKind, BrowserWindow>()
  #main: BrowserWindow | undefined
  /** As last passed on from one window to the others. */
  #selectedStrip = FIRST_STRIP
  /** Panels that have yet to tell which strip they begin with, and what was selected when they were opened. */
  readonly #starting = new WeakMap<BrowserWindow, string>()

  constructor(deps: WindowManagerDeps) {
    this.#deps = deps
  }

  openMain(): BrowserWindow {
    if (this.#main) return this.#main
    const window = this.#open('main')
    this.#main = window
    window.once('closed', () => {
      this.#main = undefined
      this.#selectedStrip = FIRST_STRIP // a Mac may open another one, whose page starts there
      for (const panel of [...this.#panels.values()]) if (!panel.isDestroyed()) panel.close()
    })
    return window
  }

  /** For what has to be seen at once, also where a Mac goes on without a window. */
  showMain(): BrowserWindow {
    const window = this.openMain()
    bringForward(window)
    return window
  }

  openPanel(kind: PanelKind, strip: string): void {
    const open = this.#panels.get(kind)
    if (open) {
      bringForward(open)
      sendToWindows([open], IPC_CHANNELS.panelStrip, strip)
      return
    }
    const window = this.#open(`panel.${kind}`, {
      ...PANEL_SIZES[kind],
      route: `/panel/${kind}?strip=${encodeURIComponent(strip)}`,
    })
    this.#panels.set(kind, window)
    this.#starting.set(window, this.#selectedStrip)
    window.once('closed', () => this.#panels.delete(kind))
    this.#deps.base.log.info('Panel window opened', { kind, strip })
  }

  /** Answers the operations that depend on the window that asks. A tablet has none, so it can't reach them. */
  registerIpc(): void {
    const { places, isTrustedSender, base } = this.#deps
    const handlers: WindowRequests = {
      getPrefs: (): WindowPrefs => ({ remember: places.remember }),
      setPrefs: async (_window, prefs): Promise<WindowPrefs> => {
        const { remember } = windowPrefsSchema.parse(prefs)
        await places.setRemember(remember)
        base.log.info(remember ? 'Windows remember their place' : 'Windows no longer remember their place')
        return { remember }
      },
      isFullScreen: (window) => window?.isFullScreen() ?? false,
      setFullScreen: (window, wanted) => {
        const on = z.boolean().parse(wanted)
        if (!window) throw new Error('No window to make full screen')
        window.setFullScreen(on)
        return on
      },
      openPanel: (_window, kind, strip) => this.openPanel(panelKindSchema.parse(kind), stripSchema.parse(strip)),
      getWork: (_window, kind) => base.keptWork.read(workKindSchema.parse(kind)),
      keepWork: (_window, kind, json) => base.keptWork.write(workKindSchema.parse(kind), workSchema.parse(json)),
      forgetWork: (_window, kind) => base.keptWork.forget(workKindSchema.parse(kind)),
    }

    for (const [method, run] of Object.entries(handlers)) {
      const { channel } = OPERATIONS.window[method as keyof WindowRequests]
      ipcMain.handle(channel, async (event, ...args): Promise<IpcResult<unknown>> => {
        if (!isTrustedSender(event)) return fail('PERMISSION_DENIED', 'Untrusted sender')
        try {
          return ok(await run(BrowserWindow.fromWebContents(event.sender), ...args))
        } catch (error) {
          return fail('VALIDATION', messageOf(error))
        }
      })
    }

    ipcMain.on(IPC_CHANNELS.selectStrip, (event, strip) => {
      if (isTrustedSender(event)) this.#shareSelection(strip, BrowserWindow.fromWebContents(event.sender))
    })
  }

  #open(key: string, options: Pick<WindowOptions, 'route' | 'size' | 'min'> = {}): BrowserWindow {
    const { base, places } = this.#deps
    const window = createMainWindow({ ...base, ...options, saved: places.saved(key) })
    places.track(key, window)
    return window
  }

  #shareSelection(strip: unknown, from: BrowserWindow | null): void {
    const { data } = stripSchema.safeParse(strip)
    if (data === undefined) return
    if (from && this.#hasFallenBehind(from)) {
      sendToWindows([from], IPC_CHANNELS.selectedStrip, this.#selectedStrip)
      return
    }
    if (data === this.#selectedStrip) return
    this.#selectedStrip = data
    const others = BrowserWindow.getAllWindows().filter((window) => window !== from)
    sendToWindows(others, IPC_CHANNELS.selectedStrip, data)
  }

  /** The engineer has gone on to another strip while the panel started. */
  #hasFallenBehind(panel: BrowserWindow): boolean {
    const selectedAtStart = this.#starting.get(panel)
    this.#starting.delete(panel)
    return selectedAtStart !== undefined && selectedAtStart !== this.#selectedStrip
  }
}

type WindowOperations = Operations['window']

/** Each gets the window that asks and its arguments as they came. What it throws is the engineer's answer. */
type WindowRequests = {
  [Method in keyof WindowOperations as WindowOperations[Method]['kind'] extends 'request' ? Method : never]: (
    window: BrowserWindow | null,
    ...args: unknown[]
  ) => unknown
}

const messageOf = (error: unknown): string => {
  if (error instanceof z.ZodError) return error.issues.map(({ message }) => message).join('; ')
  return failureText(error)
}
