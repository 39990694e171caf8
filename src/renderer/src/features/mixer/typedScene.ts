import { type KeyboardEvent, useRef } from 'react'

/** Longer than somebody takes from one letter to the next. */
const PAUSE_MS = 1000

/**
 * Keys of a list of scenes that go to the one that is typed for. The menu's own search goes on from the scene that is
 * loaded: "3" would find 30 before 3.
 */
export function useTypedScene() {
  const typed = useRef({ text: '', at: Number.NEGATIVE_INFINITY })
  return {
    onKeyDownCapture(event: KeyboardEvent) {
      const { key, timeStamp } = event
      if (key.length > 1 || event.ctrlKey || event.metaKey || event.altKey) return
      const text = timeStamp - typed.current.at < PAUSE_MS ? typed.current.text + key : key.trim()
      typed.current = { text, at: timeStamp }
      if (!text) return // a blank alone presses the scene
      event.stopPropagation()
      event.preventDefault()
      const scenes = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=menuitem]:not([aria-disabled=true])')]
      const texts = scenes.map(({ textContent }) => textContent)
      scenes[typedAmong(texts, text)]?.focus()
    },
    onKeyUpCapture(event: KeyboardEvent) {
      if (event.key === ' ' && typed.current.text) event.stopPropagation()
    },
  }
}

/** The place of the scene with that number, else of the first that begins with the text, else that has it inside. */
export function typedAmong(scenes: readonly string[], typed: string): number {
  const wanted = words(typed)
  const texts = scenes.map((scene) => `${words(scene)} `)
  const places = [
    texts.findIndex((text) => text.startsWith(`${wanted} `)),
    texts.findIndex((text) => text.startsWith(wanted)),
    texts.findIndex((text) => text.includes(wanted)),
  ]
  return places.find((place) => place >= 0) ?? -1
}

/** Alone, with a blank before each: "3 Ov" finds "3. Overture". */
const words = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+|^/gu, ' ')
    .trimEnd()
