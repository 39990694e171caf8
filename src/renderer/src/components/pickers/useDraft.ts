import { useState } from 'react'

/**
 * The text of a field while it is edited. It starts from the value, and starts over as soon as the value is another one:
 * after an undo the field never shows what was typed before it.
 */
export function useDraft<T>(value: T, format: (value: T) => string): [text: string, type: (text: string) => void] {
  const [draft, setDraft] = useState({ from: value, text: format(value) })
  const current = Object.is(draft.from, value) ? draft : { from: value, text: format(value) }
  if (current !== draft) setDraft(current)
  return [current.text, (text) => setDraft({ from: value, text })]
}
