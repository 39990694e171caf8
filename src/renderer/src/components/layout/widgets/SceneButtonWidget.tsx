import { useSceneStore } from '../../../state/sceneStore'
import { useCan } from '../../../state/selectors'
import { LayoutButton } from '../LayoutButton'
import { isLastRecalled, recallSceneWithConfirm } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'

export function SceneButtonWidget({ widget, mode, cell, height }: WidgetRenderProps<'sceneButton'>) {
  const { sceneId, label, confirm, style } = widget
  const sceneName = useSceneStore(({ scenes }) => scenes.find(({ id }) => id === sceneId)?.name)
  // A guest's layout comes without the scenes of his own computer.
  const isElsewhere = useSceneStore(({ scenes }) => scenes.length > 0 && !scenes.some(({ id }) => id === sceneId))
  const active = useSceneStore((scenes) => isLastRecalled(scenes, sceneId))
  const canRecall = useCan({ capability: 'scenes.recall' })
  const caption = label || sceneName || (sceneId ? 'Scene' : 'No scene')
  return (
    <LayoutButton
      label={caption}
      aria-label={`Recall scene ${sceneName ?? caption}`}
      active={active}
      disabled={!canRecall || sceneId === '' || isElsewhere}
      mode={mode}
      cell={cell}
      height={height}
      style={style}
      onClick={() => void recallSceneWithConfirm(sceneId, confirm, sceneName ?? (label || undefined))}
    />
  )
}
