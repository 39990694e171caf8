import { type KeyboardEvent, useRef } from 'react'

/** Longer than somebody takes from one letter to the next. */
const PAUSE_MS = 1000

/**
 * Keys of an open list that go to the choice that is typed for. The menu's own search goes on from the present one: "3"
 * would find scene 30 before 3, and "11" input 10.
 */
export function useTypedChoice() {
  const typed = useRef<{ text: string; at: number; list?: HTMLElement }>({ text: '', at: 0 })
  return {
    onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
      const { key, timeStamp, currentTarget: list } = event
      if (key.length > 1 || event.ctrlKey || event.metaKey || event.altKey) return
      // A list that is opened again is another one.
      const isGoingOn = typed.current.list === list && timeStamp - typed.current.at < PAUSE_MS
      const text = isGoingOn ? typed.current.text + key : key.trim()
      typed.current = { text, at: timeStamp, list }
      if (!text) return // a blank alone presses the choice
      event.stopPropagation()
      event.preventDefault()
      const choices = [
        ...list.querySelectorAll<HTMLElement>(':is([role=menuitem], [role=option]):not([aria-disabled=true])'),
      ]
      // biome-ignore lint/performance/useDomNodeTextContent: "4" and "Loaded" in the line below it would be one word
      const texts = choices.map(({ innerText }) => innerText)
      // Where there is no 12, Enter must not take the 1 that its first digit has found.
      const meant = choices[typedAmong(texts, text)] ?? list
      meant.focus()
    },
    onKeyUpCapture(event: KeyboardEvent) {
      if (event.key === ' ' && typed.current.text) event.stopPropagation()
    },
  }
}

/**
 * The place of the cue that is called by that number, else of the choice with that number, else of the first that
 * begins with the text, else that has it inside.
 */
export function typedAmong(choices: readonly string[], typed: string): number {
  const wanted = words(typed)
  const texts = choices.map((choice) => `${words(choice)} `)
  const places = [
    choices.findIndex((choice) => `${words(ownNumber(choice))} `.startsWith(`${wanted} `)),
    texts.findIndex((text) => text.startsWith(`${wanted} `)),
    texts.findIndex((text) => text.startsWith(wanted)),
    texts.findIndex((text) => text.includes(wanted)),
  ]
  return places.find((place) => place >= 0) ?? -1
}

/** "17 Market" in "18. 17 Market": whoever types 17 means that cue, not the one that has come to the 17th place. */
const ownNumber = (choice: string) => /^\d+\. 0*([1-9].*)/.exec(choice)?.[1] ?? ''

/** Alone, with a blank before each: "3 Ov" finds "3. Overture". */
const words = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+|^/gu, ' ')
    .trimEnd()
