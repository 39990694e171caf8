import Box from '@mui/material/Box'
import { useTheme } from '@mui/material/styles'
import { useState } from 'react'
import type { UnfinishedScene } from '../../../shared/domain/scenes'
import { confirm } from '../components/controls/confirm'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { StandingNotice } from '../components/frame/StandingNotice'
import { finishingEffects } from '../components/scenes/recallQuestion'
import { mayFinishScene, sceneService, unfinishedText } from '../services/sceneService'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { useSceneStore } from '../state/sceneStore'
import { useSessionStore } from '../state/sessionStore'
import { useUiStore } from '../state/uiStore'

/** Lit while the console holds half a scene, which looks like a whole one. */
export function UnfinishedSceneButton() {
  const scene = useSceneStore((scenes) => scenes.unfinished)
  return scene && <FinishScene scene={scene} />
}

function FinishScene({ scene }: { scene: UnfinishedScene }) {
  const { wing } = useTheme()
  const [isRead, setIsRead] = useState(false)
  // A microphone may be open: that is read first.
  const isLostShown = useUiStore(({ notifications }) => notifications.some(({ lost }) => lost))
  const live = useConnectionStore(({ connection }) => isLive(connection))
  const mayFinish = useSessionStore(mayFinishScene)
  if (!live || !mayFinish) return null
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
  const button = (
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
  if (isRead || isLostShown) return button
  // In a narrow window the notice would lie over a button that stayed in the bar.
  return (
    <StandingNotice severity="warning" onClose={() => setIsRead(true)}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        {unfinishedText(scene)}
        {button}
      </Box>
    </StandingNotice>
  )
}
