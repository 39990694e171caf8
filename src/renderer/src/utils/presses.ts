/** Longer than anybody holds a button that acts when he lets go. The clicks of a screen reader follow no press at all. */
const LONGEST_MS = 2000

let cameDownAt = Number.NEGATIVE_INFINITY

export function notePresses(page: EventTarget): void {
  const note = ({ timeStamp }: Event) => {
    cameDownAt = timeStamp
  }
  for (const name of ['pointerdown', 'keydown']) page.addEventListener(name, note, { capture: true })
}

/** Since the finger or key came down that now lets go: a busy window hears of it later. */
export function pressedMsAgo(): number {
  const ago = performance.now() - cameDownAt
  return ago < LONGEST_MS ? ago : 0
}
