import type { ConsoleDriver } from '../protocol/consoleDriver'
import { pause } from './pause'

const ANSWER_MS = 1000
/** One question may get lost on its way. */
const UNANSWERED = 2
const LOOK_MS = 250

/** A signal that comes once the console answers nothing any more, or its session has ended. It is looked for until `done`. */
export function silenceOf(driver: Pick<ConsoleDriver, 'identify'>, done: AbortSignal): AbortSignal {
  const silence = new AbortController()
  const listen = async () => {
    for (let unanswered = 0; !done.aborted; ) {
      const isAnswered = await driver.identify(ANSWER_MS).then(
        () => true,
        () => false,
      )
      unanswered = isAnswered ? 0 : unanswered + 1
      if (unanswered === UNANSWERED) return silence.abort()
      if (isAnswered) await pause(LOOK_MS, done)
    }
  }
  void listen()
  return silence.signal
}
