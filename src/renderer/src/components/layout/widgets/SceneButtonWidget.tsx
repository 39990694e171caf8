/*
 * Draws a button that recalls one scene, using the same action hooks as the general button.
 */
import { useSceneStore } from '../../../state/sceneStore'
import { LayoutButton } from '../LayoutButton'
import { recallSceneWithConfirm, useActionActive, useActionAllowed, useIsSceneGone } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'

export function SceneButtonWidget({ widget, mode, cell, height }: WidgetRenderProps<'sceneButton'>) {
  const { sceneId, label, confirm, style } = widget
  // Undefined when the store has no scene with this id; the caption then falls back to a fixed
  // text, unless the widget has a label.
  const sceneName = useSceneStore(({ scenes }) => scenes.find(({ id }) => id === sceneId)?.name)
  // Built here because the widget stores the scene's fields directly and the hooks expect an
  // action.
  const action = { kind: 'recallScene', sceneId, confirm } as const
  const active = useActionActive(action)
  const allowed = useActionAllowed(action)
  const isDead = useIsSceneGone(action)
  // The label wins on the button, while the spoken name and the confirmation prefer the scene's
  // real name.
  const caption = label || sceneName || (sceneId ? 'Scene' : 'No scene')
  return (
    <LayoutButton
      label={caption}
      aria-label={`Recall scene ${sceneName ?? caption}`}
      active={active}
      disabled={!allowed}
      isDead={isDead}
      mode={mode}
      cell={cell}
      height={height}
      style={style}
      onClick={() => void recallSceneWithConfirm(sceneId, confirm, sceneName ?? (label || undefined))}
    />
  )
}
