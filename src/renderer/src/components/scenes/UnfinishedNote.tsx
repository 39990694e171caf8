import Alert from '@mui/material/Alert'
import type { UnfinishedScene } from '../../../../shared/domain/scenes'
import { mayFinishScene } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { useUnfinishedText } from './unfinishedText'

/** For whoever saves what the console holds: what it lacks of a scene is gone from his, too. */
export function UnfinishedNote() {
  const unfinished = useSceneStore((scenes) => scenes.unfinished)
  return unfinished && <Note scene={unfinished} />
}

function Note({ scene }: { scene: UnfinishedScene }) {
  const text = useUnfinishedText(scene)
  const mayFinish = useSessionStore(mayFinishScene)
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      {text} To save them too, {mayFinish ? 'press' : 'ask the engineer to press'} FINISH SCENE first.
    </Alert>
  )
}
