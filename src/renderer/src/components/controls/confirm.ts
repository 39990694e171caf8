import { create } from 'zustand'
import type { ParamKey } from '../../../../shared/domain/params'
import { notify } from '../../services/notices'
import { getParam } from '../../state/consoleStore'

export interface Effect {
  /** A word or two, such as "Opens". */
  what: string
  where: string
}

export interface ConfirmRequest {
  title: string
  message: string
  /** What a yes brings with it, each in a line below the message: the most audible first. */
  effects?: readonly Effect[] | undefined
  /** While the question stands open, others go on mixing. Where a yes comes too late for that, it is asked anew. */
  latestEffects?: (() => Promise<readonly Effect[] | undefined>) | undefined
  /** "Confirm" unless given. */
  confirmLabel?: string | undefined
  destructive?: boolean | undefined
  /** A yes changes the console: with two of them linked, the question names the one that it means. */
  onDesk?: boolean | undefined
  /** What the question names, such as the effect to replace. Once one of them is another, a yes isn't meant for it. */
  about?: readonly ParamKey[] | undefined
  /** For a question that says more of the console than a few settings. */
  isStillTrue?: (() => Promise<boolean>) | undefined
}

interface Question extends ConfirmRequest {
  /** Asked anew, for what the console has changed to since. */
  hasChanged?: boolean
  answer(confirmed: boolean): void
}

/** The question that the window shows; one at a time. */
export const useConfirmStore = create<{ question: Question | undefined }>()(() => ({ question: undefined }))

/** Asks before what destroys work or changes the sound of a show. A newer question answers this one with false. */
export async function confirm(request: ConfirmRequest, hasChanged = false): Promise<boolean> {
  const { about = [], isStillTrue, latestEffects } = request
  const asked = about.map(getParam)
  if (!(await ask(request, hasChanged))) return false
  if (about.every((key, at) => getParam(key) === asked[at]) && (!isStillTrue || (await isStillTrue()))) return true
  const effects = await latestEffects?.()
  // Whoever looks at the stage would take the scene for recalled if the question were gone.
  if (effects) return confirm({ ...request, effects }, true)
  notify('warning', 'The console has changed since you were asked, so it stays as it is. Check and try again.')
  return false
}

/** Each look takes the computer some hundredths of a second, in which no fader moves. */
const LOOK_AGAIN_MS = 2000

function ask(request: ConfirmRequest, hasChanged: boolean): Promise<boolean> {
  useConfirmStore.getState().question?.answer(false)
  return new Promise((resolve) => {
    const isOpen = () => useConfirmStore.getState().question?.answer === answer
    const lookAgain = async () => {
      if (!isOpen()) return
      const effects = await request.latestEffects?.()
      const { question } = useConfirmStore.getState()
      if (!question || !isOpen()) return
      if (effects) useConfirmStore.setState({ question: { ...question, effects } })
      setTimeout(lookAgain, LOOK_AGAIN_MS)
    }
    if (request.latestEffects) setTimeout(lookAgain, LOOK_AGAIN_MS)
    const answer = (confirmed: boolean) => {
      useConfirmStore.setState({ question: undefined })
      resolve(confirmed)
    }
    useConfirmStore.setState({ question: { ...request, hasChanged, answer } })
  })
}
