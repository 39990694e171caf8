import Alert from '@mui/material/Alert'
import { unfinishedText } from '../../services/sceneService'
import { useSceneStore } from '../../state/sceneStore'

/** For whoever saves what the console holds: what it lacks of a scene is gone from his, too. */
export function UnfinishedNote() {
  const unfinished = useSceneStore((scenes) => scenes.unfinished)
  if (!unfinished) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      {unfinishedText(unfinished)} To save them too, press FINISH SCENE first.
    </Alert>
  )
}
