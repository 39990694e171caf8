import { useTheme } from '@mui/material/styles'
import { useRef } from 'react'
import type { TalkChannel } from '../../../../shared/domain/params'
import { useMomentary } from '../../components/bound/useMomentary'
import { StateButton } from '../../components/controls/StateButton'
import { isOver } from '../../components/gestures/isOver'
import { useHoldHandlers } from '../../components/gestures/useHoldHandlers'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite, useString } from '../../state/selectors'
import { talkKey } from './talkKey'

/** Longer than any tap. */
const HELD_MS = 1000

/** Opens the microphone at the press, or what is said while the hand is still down would be lost. */
export function TalkButton({ talk }: { talk: TalkChannel }) {
  const { palette } = useTheme()
  const param = talkKey(talk, 'on')
  const mode = useString(talkKey(talk, 'mode'))
  const isPush = mode === 'PUSH'
  const isOn = useBool(param)
  const canWrite = useCanWrite(param)
  const hold = useMomentary(isPush ? { key: param, down: true, up: false } : undefined)
  /** When the press that is going on opened it. */
  const openedAt = useRef<number>(undefined)
  const close = () => void consoleService.set(param, false)
  const toggle = {
    press() {
      openedAt.current = isOn ? undefined : performance.now()
      void consoleService.toggle(param)
    },
    release() {
      const at = openedAt.current
      openedAt.current = undefined
      // "Auto" stays open after a tap, and closes with the hand that held it while it talked.
      if (mode === 'AUTO' && at !== undefined && performance.now() - at > HELD_MS) close()
    },
  }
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
        const hasOpened = openedAt.current !== undefined
        handlers.onPointerUp(event)
        // A finger that meant to scroll: it must not leave a microphone open.
        if (hasOpened && !isOver(event.currentTarget, event.clientX, event.clientY)) close()
      }}
    >
      TALK {talk}
    </StateButton>
  )
}
