import { useTheme } from '@mui/material/styles'
import { type KeyboardEvent, type PointerEvent, useEffect, useRef } from 'react'
import { isOn, type TalkChannel } from '../../../../shared/domain/params'
import { useMomentary } from '../../components/bound/useMomentary'
import { StateButton } from '../../components/controls/StateButton'
import { ignoreStrayKeys } from '../../components/gestures/ignoreStrayKeys'
import { isOver } from '../../components/gestures/isOver'
import { useHoldHandlers } from '../../components/gestures/useHoldHandlers'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'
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
  const isOpen = useBool(param)
  const canWrite = useCanWrite(param)
  const hold = useMomentary(mode === 'LATCH' ? undefined : { key: param, down: true, up: false })
  /** Runs from the press that opened it, until the hand has left. */
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(opening.current), [])
  const toggle = {
    press() {
      // "Auto" stays open after a tap, and closes with the hand that held it while it talked, or with its page.
      const isHeld = () => isOn(getParam(param)) && hold.press()
      if (!isOpen) opening.current = setTimeout(isHeld, HELD_MS)
      void consoleService.toggle(param)
    },
    release() {
      clearTimeout(opening.current)
      opening.current = undefined
      hold.release()
    },
  }
  const handlers = useHoldHandlers(isPush ? hold : toggle)
  const leave = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
    const hasOpened = opening.current !== undefined
    act(event)
    // A finger that meant to scroll, or that the tablet took away, is no tap: it must not leave a microphone open.
    const isTap = event.type === 'pointerup' && isOver(event.currentTarget, event.clientX, event.clientY)
    if (hasOpened && !isTap) void consoleService.set(param, false)
  }
  const pressByKey = (event: KeyboardEvent) => {
    // Closing it does no harm.
    if (!isOpen) ignoreStrayKeys(event)
    if (!event.isDefaultPrevented()) handlers.onKeyDown(event)
  }
  return (
    <StateButton
      active={isOpen}
      activeColor={palette.error.main}
      disabled={!canWrite}
      aria-label={`Talkback ${talk} on`}
      sx={{ minWidth: 96, minHeight: 44, touchAction: 'none' }}
      onClick={() => {}}
      {...handlers}
      onKeyDown={isPush ? handlers.onKeyDown : pressByKey}
      onPointerUp={leave(handlers.onPointerUp)}
      onPointerCancel={leave(handlers.onPointerCancel)}
      onLostPointerCapture={leave(handlers.onLostPointerCapture)}
    >
      TALK {talk}
    </StateButton>
  )
}
