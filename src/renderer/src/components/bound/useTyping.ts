import { type ChangeEvent, type FocusEvent, type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { notify } from '../../services/notices'
import { useDeskLeft } from '../../state/useDeskLeft'

type TextInput = HTMLInputElement | HTMLTextAreaElement

interface Draft {
  text: string
  isTyped: boolean
  /** What the console had as it began. */
  over: string
  isOvertaken: boolean
}

/**
 * Typing into a field that shows a value of the console. Leaving the field takes the text, unless the value has changed
 * under it: what was typed for one scene and forgotten would be heard in the next. Then only Enter takes it.
 */
export function useTyping(shown: string, take: (text: string, isTyped: boolean) => void) {
  const [draft, setDraft] = useState<Draft>()
  // For good: a scene that brings the old value back is another scene all the same.
  if (draft && !draft.isOvertaken && draft.over !== shown) setDraft({ ...draft, isOvertaken: true })
  // The linked desk may hold the same value.
  useDeskLeft(() => setDraft(undefined))

  const begun = (text: string, isTyped: boolean): Draft => ({ text, isTyped, over: shown, isOvertaken: false })

  return {
    /** The field must say so: its text is not what the console has. */
    isOvertaken: draft?.isOvertaken ?? false,
    input: {
      value: draft?.text ?? shown,
      onFocus({ target }: FocusEvent<TextInput>) {
        setDraft(begun(shown, false))
        // What is typed takes the old text's place.
        target.select()
      },
      onChange({ target: { value: text } }: ChangeEvent<TextInput>) {
        // Whoever starts over has seen what the console has now.
        setDraft(draft?.isTyped && text.length > 1 ? { ...draft, text } : begun(text, true))
      },
      onBlur() {
        setDraft(undefined)
        if (!draft) return
        if (!draft.isOvertaken) take(draft.text, draft.isTyped)
        else if (draft.isTyped && draft.text !== shown)
          notify('warning', `“${draft.text}” was not taken: the console has set something else there since you began.`)
      },
      onKeyDown({ key, target }: KeyboardEvent) {
        if (key !== 'Enter' && key !== 'Escape') return
        flushSync(() => setDraft(key === 'Enter' && draft ? begun(draft.text, draft.isTyped) : undefined))
        ;(target as HTMLElement).blur()
      },
    },
  }
}
