import { useTheme } from '@mui/material/styles'
import type { TalkChannel } from '../../../../shared/domain/params'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { useMomentary } from '../../components/bound/useMomentary'
import { StateButton } from '../../components/controls/StateButton'
import { holdHandlers } from '../../components/gestures/holdHandlers'
import { useBool, useCanWrite, useString } from '../../state/selectors'
import { talkKey } from './talkKey'

/** Opens the microphone as the console's own button does: with "Push to talk" only for as long as it is held. */
export function TalkButton({ talk }: { talk: TalkChannel }) {
  const { palette } = useTheme()
  const param = talkKey(talk, 'on')
  const isHeld = useString(talkKey(talk, 'mode')) === 'PUSH'
  const isOn = useBool(param)
  const canWrite = useCanWrite(param)
  const hold = useMomentary(isHeld ? { key: param, down: true, up: false } : undefined)
  const look = {
    activeColor: palette.error.main,
    'aria-label': `Talkback ${talk} on`,
    sx: { minWidth: 96, minHeight: 44, touchAction: 'none' },
    children: `TALK ${talk}`,
  }
  if (!isHeld) return <ParamToggle param={param} {...look} />
  return <StateButton active={isOn} disabled={!canWrite} onClick={() => {}} {...holdHandlers(hold)} {...look} />
}
