import type { ParamKey, ParamValue } from '../../../shared/domain/params'

/** What the keys of one write go back to when it is refused. */
export type HeldBefore = Map<ParamKey, ParamValue | undefined>

/** Of each write on its way, oldest first. */
export const unansweredWrites = new Set<HeldBefore>()

/** A cue that muted the microphone meanwhile: were the old value shown again, it would look open. */
export function noteSaidMeanwhile(said: (key: ParamKey) => ParamValue | undefined): void {
  for (const before of unansweredWrites) {
    for (const key of before.keys()) {
      const value = said(key)
      if (value !== undefined) before.set(key, value)
    }
  }
}
