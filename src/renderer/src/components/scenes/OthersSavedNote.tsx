import Alert from '@mui/material/Alert'
import { isInputStrip, STRIP_KINDS, stripIds } from '../../../../shared/domain/entities'
import type { SceneScope } from '../../../../shared/domain/scenes'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { openNames } from '../strip/OpenStripsNote'

/**
 * For who has or sees only some strips: a guest's microphone that the desk has opened meanwhile would be open in the scene,
 * and so at anybody's next recall. Among the mixes, which are nearly always open, nobody would find it.
 */
export function OthersSavedNote({ sections, strips }: SceneScope) {
  const { can } = useSessionStore()
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  const saved = strips === 'all' ? STRIP_KINDS.flatMap((kind) => stripIds(kind, counts?.[kind] ?? 0)) : strips
  const others = saved.filter((strip) => !can({ capability: 'scenes.manage', strip }))
  const open = useConsoleStore(({ values }) =>
    sections.includes('mix') ? openNames(values, others.filter(isInputStrip)) : '',
  )
  if (others.length === 0 || sections.every((section) => section === 'fx')) return null
  return (
    <Alert severity={open ? 'warning' : 'info'} sx={{ my: 1 }}>
      Strips that aren’t yours are saved as they are now, too{open && `; open: ${open}`}.
    </Alert>
  )
}
