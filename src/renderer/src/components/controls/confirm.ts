import { create } from 'zustand'

export interface ConfirmRequest {
  title: string
  message: string
  /** "Confirm" unless given. */
  confirmLabel?: string | undefined
  destructive?: boolean | undefined
  /** A yes changes the console: with two of them linked, the question names the one that it means. */
  onDesk?: boolean | undefined
}

interface Question extends ConfirmRequest {
  answer(confirmed: boolean): void
}

/** The question that the window shows; one at a time. */
export const useConfirmStore = create<{ question: Question | undefined }>()(() => ({ question: undefined }))

/** Asks before what destroys work or changes the sound of a show. A newer question answers this one with false. */
export function confirm(request: ConfirmRequest): Promise<boolean> {
  useConfirmStore.getState().question?.answer(false)
  return new Promise((resolve) => {
    const answer = (confirmed: boolean) => {
      useConfirmStore.setState({ question: undefined })
      resolve(confirmed)
    }
    useConfirmStore.setState({ question: { ...request, answer } })
  })
}
