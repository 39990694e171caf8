import { useTheme } from '@mui/material/styles'
import { confirm } from '../components/controls/confirm'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { finishingEffects } from '../components/scenes/recallQuestion'
import { mayFinishScene, sceneService, unfinishedText } from '../services/sceneService'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { useSceneStore } from '../state/sceneStore'
import { useSessionStore } from '../state/sessionStore'

/** Lit while the console holds half a scene, which looks like a whole one. */
export function UnfinishedSceneButton() {
  const { wing } = useTheme()
  const scene = useSceneStore((scenes) => scenes.unfinished)
  const live = useConnectionStore(({ connection }) => isLive(connection))
  const mayFinish = useSessionStore(mayFinishScene)
  if (!scene || !live || !mayFinish) return null
  const finish = async () => {
    const agreed = await confirm({
      title: 'Finish the scene?',
      message: `${unfinishedText(scene)} Finishing writes them, and can undo what was set at the desk during an outage, such as an EQ or a gain. Later changes stay.`,
      effects: await finishingEffects(),
      latestEffects: finishingEffects,
      confirmLabel: 'Finish',
      onDesk: true,
    })
    if (agreed) await sceneService.finish()
  }
  return (
    <HintTooltip title={`${unfinishedText(scene)} Click to finish.`}>
      <StateButton
        size="small"
        active
        activeColor={wing.colors.warning}
        aria-label="Finish scene"
        onClick={() => void finish()}
      >
        FINISH SCENE
      </StateButton>
    </HintTooltip>
  )
}
