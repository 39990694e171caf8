import { useCallback, useEffect, useRef, useState } from 'react'
import type { StreamDeckConfig, StreamDeckKey, StreamDeckStatus } from '../../../../../shared/schemas/streamDeck'
import { api } from '../../../services/api'
import { notify, valueOrNotice } from '../../../services/notices'

const BRIGHTNESS_REST_MS = 200

export interface DeckKey {
  page: number
  /** Its place on the device, from 0. */
  index: number
}

/** The Stream Deck as the computer drives it, and its layout as it is edited here. */
export function useStreamDeck() {
  const [status, setStatus] = useState<StreamDeckStatus>()
  const [layout, setLayout] = useState<StreamDeckConfig>()
  /** What is edited. Turned at the device, another key would get what is typed for this one, or be cleared in its place. */
  const [chosen, choose] = useState<DeckKey>()
  /** The layout with every edit so far: two quick ones must not undo each other. */
  const latest = useRef<StreamDeckConfig>(undefined)
  /** The page that the device showed before it was turned here. */
  const before = useRef<number>(undefined)
  /** How often it is being turned here just now. */
  const turning = useRef(0)
  const shownPage = useRef(0)
  const brightnessTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const show = useCallback((next: StreamDeckConfig) => {
    latest.current = next
    setLayout(next)
  }, [])

  useEffect(() => {
    let isLeft = false
    let keyCount: number | undefined
    const follow = (next: StreamDeckStatus) => {
      // Whoever plays on it finds it there: turned back, its GO would be another page's mute. Also when he has gone once round.
      const isTurned = next.page !== shownPage.current
      if ((isTurned || next.isPlayed) && turning.current === 0) before.current = undefined
      shownPage.current = next.page
      setStatus(next)
    }
    const load = async () => {
      const answer = await api().streamDeck.get()
      if (isLeft || !answer.ok) return
      keyCount = answer.value.status.keyCount
      follow(answer.value.status)
      show(answer.value.config)
      choose((before) => before ?? { page: answer.value.status.page, index: 0 })
    }
    void load()
    const stop = api().streamDeck.onStatus((next) => {
      follow(next)
      // A device of another size may have changed the first layout.
      if (keyCount !== undefined && next.keyCount !== keyCount) void load()
      keyCount = next.keyCount
    })
    // Whoever plays the show finds the keys where they were.
    const turnBack = () => {
      if (before.current !== undefined) void api().streamDeck.showPage(before.current)
    }
    // A window that closes takes its page away as it is.
    addEventListener('beforeunload', turnBack)
    return () => {
      isLeft = true
      stop()
      removeEventListener('beforeunload', turnBack)
      turnBack()
    }
  }, [show])

  const send = async () =>
    latest.current !== undefined && (await valueOrNotice(api().streamDeck.setConfig(latest.current))) !== undefined

  /** Stores the layout after a change: true once the device works with it. */
  async function edit(change: (layout: StreamDeckConfig) => StreamDeckConfig): Promise<boolean> {
    if (!latest.current) return false
    // Whoever has set up a page expects to play on it.
    before.current = undefined
    show(change(latest.current))
    return send()
  }

  /** Until this page is left. */
  async function turnTo(page: number, from = before.current ?? shownPage.current) {
    before.current = from
    choose((key) => ({ page, index: key?.index ?? 0 }))
    turning.current++
    await api().streamDeck.showPage(page)
    turning.current--
  }

  /** The page before it takes its place. */
  function removePage(index: number) {
    const from = before.current ?? index
    void edit((layout) => withoutPage(layout, index))
    void turnTo(Math.max(0, index - 1), from < index ? from : Math.max(0, from - 1))
  }

  /** The device presses a key of the page that it shows, whichever is meant. */
  async function tryOut({ page, index }: DeckKey) {
    if (page === shownPage.current) await api().streamDeck.press(index)
    else notify('warning', 'Turn the Stream Deck back to this key’s page to try it out.')
  }

  /** Is stored once the hand rests, also when the page has been left by then. */
  function setBrightness(brightness: number) {
    if (!latest.current) return
    show({ ...latest.current, brightness })
    clearTimeout(brightnessTimer.current)
    brightnessTimer.current = setTimeout(send, BRIGHTNESS_REST_MS)
  }

  // Whatever changes it changes one of the states, too.
  const turnsBackTo = before.current === status?.page ? undefined : before.current
  return { status, layout, chosen, turnsBackTo, choose, edit, turnTo, removePage, tryOut, setBrightness }
}

export const leadsTo = ({ action }: StreamDeckKey, page: number) => action.kind === 'page' && action.target === page

/**
 * Keys that lead to a page behind it go on leading there, and those that led to it are empty: the show would find other keys
 * under the same finger.
 */
function withoutPage({ pages, ...rest }: StreamDeckConfig, gone: number): StreamDeckConfig {
  const moved = (key: StreamDeckKey): StreamDeckKey => {
    const { action } = key
    if (action.kind !== 'page' || typeof action.target !== 'number' || action.target < gone) return key
    return { ...key, action: { ...action, target: action.target - 1 } }
  }
  return {
    ...rest,
    pages: pages
      .filter((_, at) => at !== gone)
      .map(({ name, keys }) => ({
        name,
        keys: Object.fromEntries(
          Object.entries(keys).flatMap(([at, key]) => (leadsTo(key, gone) ? [] : [[at, moved(key)]])),
        ),
      })),
  }
}
