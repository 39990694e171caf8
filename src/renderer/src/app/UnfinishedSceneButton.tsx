/*
 * Tells of a scene that reached the console only in part and lets the user finish it. The scene
 * store's `unfinished` drives everything: while it is set, a notice with the button stands in the
 * bar, and after the notice is closed the button stands alone. A press asks for confirmation and
 * then hands over to the scene service.
 */
import { useTheme } from '@mui/material/styles'
import { useState } from 'react'
import type { UnfinishedScene } from '../../../shared/domain/scenes'
import { mayLoadConsoleScenes } from '../../../shared/permissions/permissions'
import { confirm, useConfirmStore } from '../components/controls/confirm'
import { HintTooltip } from '../components/controls/HintTooltip'
import { StateButton } from '../components/controls/StateButton'
import { StandingNotice } from '../components/frame/StandingNotice'
import { finishingEffects } from '../components/scenes/recallQuestion'
import { leftOpen, leftText, unfinishedText, useUnfinishedText } from '../components/scenes/unfinishedText'
import { mayFinishScene, sceneService } from '../services/sceneService'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { useConsoleStore } from '../state/consoleStore'
import { useSceneStore } from '../state/sceneStore'
import { useSessionStore } from '../state/sessionStore'
import { useShownLost } from '../state/shownLost'

/** What the console lacks of a scene, until that is read; then the button alone. */
export function UnfinishedSceneButton() {
  const scene = useSceneStore((scenes) => scenes.unfinished)
  return scene && <Unfinished scene={scene} />
}

function Unfinished({ scene }: { scene: UnfinishedScene }) {
  // Kept for as long as a scene is unfinished. Once there is none, this component goes, and the
  // next notice starts unread.
  const [isRead, setIsRead] = useState(false)
  // A microphone may be open: that is read first, and has the button beside it.
  const isLostShown = useShownLost().length > 0
  const live = useConnectionStore(({ connection }) => isLive(connection))
  const isToldOf = useSessionStore(({ policy }) => mayLoadConsoleScenes(policy))
  const mayFinish = useSessionStore(mayFinishScene)
  const text = useUnfinishedText(scene)
  // Checked against the console's current values, so the notice drops from error to warning as
  // soon as nothing is left open.
  const isOpen = useConsoleStore(({ values }) => leftOpen(scene, values).length > 0)
  // This comes before the check of isRead, so lost connection or a lost-items notice hides the
  // button here too, without marking anything as read.
  if (!live || !isToldOf || isLostShown) return null
  if (isRead) return <FinishSceneButton />
  return (
    <StandingNotice
      severity={isOpen ? 'error' : 'warning'}
      button={<FinishSceneButton />}
      onClose={() => setIsRead(true)}
    >
      {text}
      {!mayFinish && ' Ask the engineer to press FINISH SCENE.'}
    </StandingNotice>
  )
}

/** Lit while the console holds half a scene, which looks like a whole one. */
export function FinishSceneButton() {
  const scene = useSceneStore((scenes) => scenes.unfinished)
  const live = useConnectionStore(({ connection }) => isLive(connection))
  const mayFinish = useSessionStore(mayFinishScene)
  // It checks the right itself, so the notice can pass it in for everybody: who may not finish
  // sees no button, but the request to ask the engineer.
  return scene && live && mayFinish && <Finish scene={scene} />
}

function Finish({ scene }: { scene: UnfinishedScene }) {
  const { wing } = useTheme()
  const text = useUnfinishedText(scene)
  const finish = async () => {
    // A colleague may finish it, too: a yes would then be answered as if something had gone wrong.
    const stopWatching = useSceneStore.subscribe(({ unfinished }) => {
      // Answering no closes the question and leaves `agreed` false, so the service is not called
      // for a scene that is already finished.
      if (!unfinished) useConfirmStore.getState().question?.answer(false)
    })
    // The effects are awaited before confirm() is called, so the question opens with them in
    // place.
    const agreed = await confirm({
      title: 'Finish the scene?',
      message: `${unfinishedText(scene)} Finishing sets them, and can undo what was set at the desk during the outage. Later changes stay.${leftText(scene)}`,
      effects: await finishingEffects(),
      latestEffects: finishingEffects,
      confirmLabel: 'Finish',
      onDesk: true,
    })
    // The watcher says no to whatever question is open, so it must end with this one, or it could
    // answer a later one.
    stopWatching()
    if (agreed) await sceneService.finish()
  }
  return (
    <HintTooltip title={`${text} Click to finish.`}>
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
