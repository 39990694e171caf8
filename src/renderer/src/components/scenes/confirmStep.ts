import { sameContent } from '../../../../shared/utils/sameContent'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'
import { confirm } from '../controls/confirm'

const STEPS = {
  prev: { by: -1, word: 'previous' },
  next: { by: 1, word: 'next' },
} as const

/**
 * Asks before the next or the previous scene of the console. Both are relative: when the desk has moved on, a yes would
 * load another scene than the one that was named. What the window knows can be seconds old, so it is read again first.
 */
export async function confirmStep(direction: keyof typeof STEPS): Promise<boolean> {
  const { by, word } = STEPS[direction]
  const before = useSceneStore.getState().library
  const target = before.listUncertain ? undefined : before.scenes.find(({ index }) => index === before.activeIndex + by)
  const agreed = await confirm({
    title: `Go to ${word} scene`,
    message: target
      ? `Load "${target.name}" (scene ${target.index}) on the console now?`
      : `Load the ${word} scene${before.show ? ` of ${before.show}` : ''} on the console now?`,
    confirmLabel: `GO ${word}`,
  })
  if (!agreed) return false
  await sceneService.console.refresh()
  const now = useSceneStore.getState().library
  if (sameContent({ ...now, updatedAt: 0 }, { ...before, updatedAt: 0 })) return true
  notify('warning', 'The console has moved on since you were asked, so nothing was loaded. Check and try again.')
  return false
}
