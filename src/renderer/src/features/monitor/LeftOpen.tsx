/*
 * Looks up the talk channel's entry in LEFT_TALKS and passes its waiting desks and its way to
 * close the warning on to LeftOnWarnings.
 */
import type { SxProps, Theme } from '@mui/material/styles'
import type { TalkChannel } from '../../../../shared/domain/params'
import { LeftOnWarnings } from '../../components/frame/LeftOnWarnings'
import { LEFT_TALKS } from '../../state/leftTalks'

/** This desk's own talkback may be closed all the while. */
export function LeftOpen({ talk, what, sx }: { talk: TalkChannel; what: string; sx?: SxProps<Theme> }) {
  const { waiting, closeWarning } = LEFT_TALKS[talk]()
  return <LeftOnWarnings desks={waiting} what={what} end="close" onClose={closeWarning} sx={sx} />
}
