import Alert from '@mui/material/Alert'
import { mayFinishScene, unfinishedText } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'

/** For whoever saves what the console holds: what it lacks of a scene is gone from his, too. */
export function UnfinishedNote() {
  const unfinished = useSceneStore((scenes) => scenes.unfinished)
  const mayFinish = useSessionStore(mayFinishScene)
  if (!unfinished) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      {unfinishedText(unfinished)} To save them too, {mayFinish ? 'press' : 'ask the engineer to press'} FINISH SCENE
      first.
    </Alert>
  )
}
