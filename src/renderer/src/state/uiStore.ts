import { create } from 'zustand'
import type { StripId } from '../../../shared/domain/entities'
import type { ParamChange } from '../../../shared/domain/params'

/** The mix whose sends the mixer's faders control. */
export interface SofTarget {
  kind: 'bus' | 'mtx'
  strip: StripId
}

/** The DCA whose members are spread over the mixer's faders. */
export interface Spill {
  kind: 'dca'
  index: number
}

/** The strips that the mixer shows when no mix and no DCA has its faders. */
export type StripSet = 'inputs' | 'buses' | 'outputs' | 'dca'

type Severity = 'success' | 'info' | 'warning' | 'error'

/** What somebody has set, and the console hasn't taken, or may not have. */
export interface LostChange {
  /** How it has left the strips, where that is heard. Unknown: no value that the console says can tell. */
  leftAs?: 'open' | 'muted' | 'as loud as before' | 'unknown' | undefined
  /** What the console holds in its place. */
  held: readonly ParamChange[]
}

export interface Notification {
  id: number
  severity: Severity
  message: string
  /** On the clock of `performance.now()`. */
  at: number
  /** Such a notice stays until somebody closes it, or sets anew what it tells of. */
  lost?: LostChange
}

/** What belongs to this window alone and is gone when it closes. */
interface UiStore {
  /** The same in every window of the computer. */
  readonly selectedStrip: StripId
  /** Never set together with `spill`: both take the faders over. */
  readonly sofTarget: SofTarget | undefined
  readonly spill: Spill | undefined
  /** Kept while the mixer is closed: back from a bus's EQ, the next pull would go to the input in its place. */
  readonly mixerSet: StripSet
  /**
   * Where the bank chosen in each view of the mixer, such as "sof:bus", begins among the view's strips, from 0. The second
   * bank is other strips once somebody, perhaps at another screen, asks for 8 faders in place of 16.
   */
  readonly mixerBankStart: Readonly<Record<string, number>>
  readonly fineMode: boolean
  /** The last five and all that stay, oldest first. */
  readonly notifications: readonly Notification[]

  selectStrip(strip: StripId): void
  setSofTarget(target: SofTarget | undefined): void
  setSpill(spill: Spill | undefined): void
  setMixerSet(set: StripSet): void
  setMixerBankStart(view: string, start: number): void
  setFineMode(on: boolean): void
  notify(severity: Severity, message: string, lost?: LostChange): void
  dismiss(id: number): void
}

const KEPT_NOTICES = 5
export const NOTICE_SHOWN_MS = 4000

let lastNoticeId = 0

export const useUiStore = create<UiStore>()((set) => ({
  selectedStrip: 'ch.1',
  sofTarget: undefined,
  spill: undefined,
  mixerSet: 'inputs',
  mixerBankStart: {},
  fineMode: false,
  notifications: [],

  selectStrip: (selectedStrip) => set({ selectedStrip }),
  setSofTarget: (sofTarget) => set(sofTarget ? { sofTarget, spill: undefined } : { sofTarget }),
  setSpill: (spill) => set(spill ? { spill, sofTarget: undefined } : { spill }),
  setMixerSet: (mixerSet) => set({ mixerSet }),
  setMixerBankStart: (view, start) =>
    set(({ mixerBankStart }) => ({ mixerBankStart: { ...mixerBankStart, [view]: start } })),
  setFineMode: (fineMode) => set({ fineMode }),

  notify: (severity, message, lost) =>
    set(({ notifications }) => {
      // Said twice, the second would come up behind the first, when it is no longer true.
      const others = notifications.filter((notice) => notice.message !== message)
      // A strip's lost MUTE and its lost EQ read the same: set again, the EQ alone would take the word of both away.
      const told = notifications.find((notice) => notice.message === message)?.lost?.held ?? []
      const all = lost && { lost: { ...lost, held: [...told, ...lost.held] } }
      const notice = { id: ++lastNoticeId, severity, message, at: performance.now(), ...all }
      const isKept = (each: Notification, at: number) => each.lost || at > others.length - KEPT_NOTICES
      return { notifications: [...others, notice].filter(isKept) }
    }),
  dismiss: (id) =>
    set(({ notifications }) => ({
      notifications: notifications.filter((notice) => notice.id !== id && !isOldNews(notice)),
    })),
}))

/** Behind a newer notice "Scene recalled" would come up again, when another one is on. What went wrong nobody has read. */
const isOldNews = ({ severity, at }: Notification) =>
  severity === 'success' && performance.now() - at >= NOTICE_SHOWN_MS
