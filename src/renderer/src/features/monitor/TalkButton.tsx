import { useTheme } from '@mui/material/styles'
import type { TalkChannel } from '../../../../shared/domain/params'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { useMomentary } from '../../components/bound/useMomentary'
import { StateButton } from '../../components/controls/StateButton'
import { holdHandlers } from '../../components/gestures/holdHandlers'
import { useBool, useCanWrite, useString } from '../../state/selectors'
import { talkKey } from './talkKey'
import { useTapOrHold } from './useTapOrHold'

/** Opens the microphone as the console's own button does. */
export function TalkButton({ talk }: { talk: TalkChannel }) {
  const { palette } = useTheme()
  const param = talkKey(talk, 'on')
  const mode = useString(talkKey(talk, 'mode'))
  const isOn = useBool(param)
  const canWrite = useCanWrite(param)
  const hold = useMomentary(mode === 'LATCH' ? undefined : { key: param, down: true, up: false })
  const tapOrHold = useTapOrHold(param, hold)
  const look = {
    activeColor: palette.error.main,
    'aria-label': `Talkback ${talk} on`,
    sx: { minWidth: 96, minHeight: 44, touchAction: 'none' },
    children: `TALK ${talk}`,
  }
  if (mode !== 'PUSH' && mode !== 'AUTO') return <ParamToggle param={param} {...look} />
  const hand = holdHandlers(mode === 'PUSH' ? hold : tapOrHold)
  return <StateButton active={isOn} disabled={!canWrite} onClick={() => {}} {...hand} {...look} />
}
