import { useTheme } from '@mui/material/styles'
import type { TalkChannel } from '../../../../shared/domain/params'
import { useMomentary } from '../../components/bound/useMomentary'
import { StateButton } from '../../components/controls/StateButton'
import { isOver } from '../../components/gestures/isOver'
import { useHoldHandlers } from '../../components/gestures/useHoldHandlers'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite, useString } from '../../state/selectors'
import { talkKey } from './talkKey'

/** Opens the microphone at the press, or what is said while the hand is still down would be lost. */
export function TalkButton({ talk }: { talk: TalkChannel }) {
  const { palette } = useTheme()
  const param = talkKey(talk, 'on')
  const isPush = useString(talkKey(talk, 'mode')) === 'PUSH'
  const isOn = useBool(param)
  const canWrite = useCanWrite(param)
  const hold = useMomentary(isPush ? { key: param, down: true, up: false } : undefined)
  const toggle = { press: () => void consoleService.toggle(param), release: () => undefined }
  const handlers = useHoldHandlers(isPush ? hold : toggle)
  return (
    <StateButton
      active={isOn}
      activeColor={palette.error.main}
      disabled={!canWrite}
      aria-label={`Talkback ${talk} on`}
      sx={{ minWidth: 96, minHeight: 44, touchAction: 'none' }}
      onClick={() => {}}
      {...handlers}
      onPointerUp={(event) => {
        handlers.onPointerUp(event)
        // A finger that meant to scroll: it must not leave a microphone open.
        if (!isPush && !isOver(event.currentTarget, event.clientX, event.clientY)) toggle.press()
      }}
    >
      TALK {talk}
    </StateButton>
  )
}
