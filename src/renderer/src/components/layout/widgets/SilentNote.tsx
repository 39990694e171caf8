import { styled } from '@mui/material/styles'
import { useContext } from 'react'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../../shared/domain/entities'
import { isOn, P, type ParamKey, paramKey, sendPath, splitParamKey } from '../../../../../shared/domain/params'
import { accessRequestForParam } from '../../../../../shared/permissions/permissions'
import { useConsoleStore } from '../../../state/consoleStore'
import { hallsBehind } from '../../../state/playsOnlyIn'
import { useBool, useIsMissing } from '../../../state/selectors'
import { type StripMark, useAltSource, useSendMark, useSendMutedBy, useStripMark } from '../../strip/stripMark'
import { ShownControlsContext } from '../layoutRuntime'

interface SilentNoteProps {
  binding: ParamKey
  /** In pixels, as the size of the caption. */
  width: number
  font: number
}

/**
 * Says why the strip or the send of an open fader is silent, or where alone a strip is heard. A layout may come from a larger
 * console, or bear a slip of the pen.
 */
export function SilentNote({ binding, ...look }: SilentNoteProps) {
  const isMissing = useIsMissing(binding)
  if (isMissing) return <Note style={noteLook(look)}>NOT ON THIS CONSOLE</Note>
  const { entity, path } = splitParamKey(binding)
  if (!isStripId(entity)) return null
  const { sendTarget } = path.startsWith('send.') ? accessRequestForParam(binding) : {}
  if (sendTarget) return <SendReason strip={entity} mix={sendTarget} {...look} />
  return path === P.fader ? <Reason strip={entity} {...look} /> : null
}

type Look = Omit<SilentNoteProps, 'binding'>

const noteLook = ({ width, font }: Look) => ({ width, fontSize: Math.min(Math.max(9, 0.75 * font), width / 5.5) })

function SendReason({ strip, mix, ...look }: { strip: StripId; mix: StripId } & Look) {
  const isOff = useConsoleStore(({ values }) => {
    const on = values[paramKey(strip, sendPath(mix, 'on'))]
    return on !== undefined && !isOn(on)
  })
  const by = useSendMutedBy(strip, mix)
  const open = useSendMark(strip, mix)
  const alt = useAltSource(strip)
  // Who makes the stream louder would make the hall louder, too.
  const halls = useConsoleStore(({ values }) => hallsBehind(values, mix).map(stripDefaultLabel).join(', '))
  const closed = isOff ? 'SEND OFF' : by?.text
  const inHalls = halls ? { text: `IN ${halls}`, spoken: `also in ${halls}`, isHeard: true } : undefined
  const mark = open ?? (closed ? undefined : (alt ?? inHalls))
  return <Telling closed={closed} mark={mark} {...look} />
}

function Reason({ strip, ...look }: { strip: StripId } & Look) {
  const mute = paramKey(strip, P.mute)
  const isMuted = useBool(mute)
  const mark = useStripMark(strip)
  const isMuteInSight = useContext(ShownControlsContext).has(mute)
  const tellsMute = isMuted && !isMuteInSight && !mark?.group
  if (isMuteInSight && mark?.group) return null
  return <Telling closed={tellsMute ? 'MUTED' : undefined} mark={mark} {...look} />
}

function Telling({ closed, mark, ...look }: { closed: string | undefined; mark: StripMark | undefined } & Look) {
  if (!closed && !mark) return null
  return (
    <Note style={noteLook(look)}>
      {closed}
      {/* Without the dot, "muted on CH 5" would say the opposite. */}
      {closed && mark && ' · '}
      {mark && <span data-heard={mark.isHeard}>{mark.text}</span>}
    </Note>
  )
}

/** Over the end of the travel where a fader seldom stands, so that nothing moves when it appears. */
const Note = styled('span')({
  position: 'absolute',
  top: 0,
  left: 0,
  '[data-orientation=horizontal] > &': { textAlign: 'right', background: 'none' },
  background: 'var(--cv-strip-bg)',
  color: 'var(--cv-mute)',
  '& [data-heard]': { color: 'var(--cv-sof)' },
  fontWeight: 800,
  lineHeight: 1.2,
  textAlign: 'center',
  pointerEvents: 'none',
})
