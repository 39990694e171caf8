import { type ConsoleLibraryState, sceneAhead } from '../../../../shared/domain/consoleLibrary'
import { sameContent } from '../../../../shared/utils/sameContent'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'
import { confirm } from '../controls/confirm'

const STEPS = {
  prev: { by: -1, word: 'previous', place: 'before' },
  next: { by: 1, word: 'next', place: 'after' },
} as const

export type StepDirection = keyof typeof STEPS

export const stepTarget = (library: ConsoleLibraryState, direction: StepDirection) =>
  sceneAhead(library, STEPS[direction].by)

/** A list that couldn't be read holds one name, however long the show is: the next scene stays in reach then. */
export const isLastScene = ({ scenes, activeIndex }: ConsoleLibraryState) => activeIndex === scenes.length

/** The yes that counts. Who sees nothing happen gives another one, and both together would skip a scene. */
let latestYes: symbol | undefined

/** Asks before the next or the previous scene of the console. */
export async function confirmStep(direction: StepDirection): Promise<boolean> {
  const { word, place } = STEPS[direction]
  const before = useSceneStore.getState().library
  const target = stepTarget(before, direction)
  const { localScene, consoleConfirmsLoad, placeLost } = before
  const elsewhere = placeLost === 'desk' ? ' The last scene was loaded at another desk.' : ''
  const desk = elsewhere + (consoleConfirmsLoad ? ' The desk may ask for a yes too.' : '')
  const question = target
    ? `Load "${target.name}" (scene ${target.index}) on the console now?`
    : `Load the ${word} scene${before.show ? ` of ${before.show}` : ''} on the console now?`
  const agreed = await confirm({
    title: `Go to ${word} scene`,
    // The engineer who sees the arrow beside a song of this computer expects that song's neighbour.
    message: localScene?.name
      ? `${question} It is the console’s own show, not the local scene ${place} “${localScene.name}”.${desk}`
      : question + desk,
    confirmLabel: `GO ${word}`,
    onDesk: true,
  })
  return agreed && isStillAt(before)
}

/**
 * To be asked after a yes to the next, the previous or the loaded scene, which are relative: when the desk has moved on,
 * it would load another one than was named. What the window knows can be seconds old, so it is read again first.
 */
export async function isStillAt(before: ConsoleLibraryState): Promise<boolean> {
  const yes = Symbol('yes')
  latestYes = yes
  await sceneService.console.refresh()
  if (latestYes !== yes) return false
  const now = useSceneStore.getState().library
  if (sameContent(placeIn(now), placeIn(before))) return true
  // A console that has fallen silent has no list to compare.
  if (!now.supported)
    notify('warning', 'The console isn’t answering, so nothing was loaded. Try again when it is back.')
  else notify('warning', 'The console has moved on since you were asked, so nothing was loaded. Check and try again.')
  return false
}

/** A colleague who only saves a scene doesn't move the console on. */
const placeIn = (library: ConsoleLibraryState) => ({
  ...library,
  updatedAt: 0,
  localScene: library.localScene?.loadedAt,
})
