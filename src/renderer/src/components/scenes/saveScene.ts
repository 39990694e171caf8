/*
 * Saves a scene, but asks first if recalling it would bring back an oscillator that is live now.
 * The consequence is worked out from the console's current values and the scope; without one, the
 * save goes ahead at once. A no ends in false, and the scene service isn't called.
 */
import { stripDefaultLabel } from '../../../../shared/domain/entities'
import type { SceneScope } from '../../../../shared/domain/scenes'
import { sceneService } from '../../services/sceneService'
import { useConsoleStore } from '../../state/consoleStore'
import { liveCarriers, playsStraight } from '../../utils/carriers'
import { confirm } from '../controls/confirm'
import { heldScene } from './heldScene'

export const saveScene = async (
  name: string,
  scope: SceneScope,
  options: Parameters<typeof sceneService.save>[2],
): Promise<boolean> => (await mayHoldTone(name, scope)) && sceneService.save(name, scope, options)

/** Saved during a line check, a scene would bring the tone back in the middle of a show: that is asked first. */
export async function mayHoldTone(name: string, scope: SceneScope): Promise<boolean> {
  const consequence = broughtBack(scope)
  // Taken before the question is put, so that isStillTrue can tell by identity whether the same
  // scene is still held.
  const held = heldScene()
  return (
    !consequence ||
    confirm({
      title: 'Save while the oscillator is on?',
      message: `Whenever “${name}” is recalled, ${consequence}. To save without it, press Stop on the Oscillator page first.`,
      confirmLabel: 'Save anyway',
      destructive: true,
      isStillTrue: async () => heldScene() === held,
    })
  )
}

/**
 * Undefined means that nothing needs asking. Strips outside the scope don't count.
 */
function broughtBack({ sections, strips }: SceneScope): string | undefined {
  const { values } = useConsoleStore.getState()
  const carriers = liveCarriers(values)
    .filter((strip) => strips === 'all' || strips.includes(strip))
    .map(stripDefaultLabel)
  // Routing would switch the source itself on again, so it is answered first and mix or sends are
  // no longer looked at. The outputs are no strip: they count whatever strips the scope has.
  if (sections.includes('routing')) {
    const places = [...carriers, ...(playsStraight(values) ? ['the outputs'] : [])]
    return places.length > 0 ? `the oscillator would be on again at ${list.format(places)}` : undefined
  }
  // Its fader and its sends, with its own input on them.
  const isOpened = carriers.length > 0 && (sections.includes('mix') || sections.includes('sends'))
  return isOpened ? `${list.format(carriers)} would be as open as the oscillator needs it now` : undefined
}

const list = new Intl.ListFormat('en')
