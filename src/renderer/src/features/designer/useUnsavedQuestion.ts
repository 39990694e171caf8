/*
 * Holds up leaving while the working copy has unsaved edits. The function confirmLeave puts a
 * question into state, waits for its onChoose to be called, and resolves to whether leaving may go
 * on. The blocker decides which navigations count as leaving, and is passed to useHeldNavigation
 * together with that function.
 */
import { useState } from 'react'
import { useBlocker } from 'react-router'
import { useHeldNavigation } from '../../components/controls/useHeldNavigation'
import { designerAddress } from '../../components/layout/layoutAddresses'
import { useLayoutEditor } from '../../state/layoutStore'
import { discardEdits, saveWorkingCopy } from './layoutLibrary'
import type { UnsavedChoice } from './UnsavedChangesDialog'

interface Question {
  layoutName: string
  onChoose: (choice: UnsavedChoice) => void
}

/** Asks before unsaved edits are left behind: by whoever calls `confirmLeave`, and by going to another address. */
export function useUnsavedQuestion() {
  const [question, setQuestion] = useState<Question>()

  async function confirmLeave(): Promise<boolean> {
    const { doc, dirty } = useLayoutEditor.getState()
    if (!doc || !dirty) return true
    question?.onChoose('cancel')
    // The promise's own resolve function serves as onChoose, so the answer given to the question
    // resumes this call.
    const choice = await new Promise<UnsavedChoice>((onChoose) => setQuestion({ layoutName: doc.name, onChoose }))
    setQuestion(undefined)
    // Here the result of saving decides whether leaving goes on.
    if (choice === 'save') return saveWorkingCopy()
    if (choice === 'discard') discardEdits()
    return choice === 'discard'
  }

  const blocker = useBlocker(({ currentLocation, nextLocation }) => {
    const { doc, dirty } = useLayoutEditor.getState()
    // Going to the layout that is being edited leaves nothing behind.
    const leaves = ![currentLocation.pathname, doc && designerAddress(doc.id)].includes(nextLocation.pathname)
    return dirty && leaves
  })
  useHeldNavigation(blocker, confirmLeave)
  return { question, confirmLeave }
}
