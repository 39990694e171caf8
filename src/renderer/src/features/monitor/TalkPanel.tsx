import { styled, useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type StripId, stripDefaultLabel, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import { type ParamKey, paramKey, type TalkChannel, type TalkField, talkPath } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { ControlRow, Panel } from '../../components/controls/Panel'
import { useShownName } from '../../state/identitySelectors'
import { useHasParam, useStripIds } from '../../state/selectors'
import { dimText } from './dimText'

const BUTTONS: Readonly<Record<string, string>> = { AUTO: 'Auto', PUSH: 'Push to talk', LATCH: 'Latch' }
const buttonText = (mode: string) => BUTTONS[mode] ?? mode

const talkKey = (talk: TalkChannel, field: TalkField): ParamKey => paramKey('sys', talkPath(talk, field))

/** One of the console's two talkback channels. */
export function TalkPanel({ talk }: { talk: TalkChannel }) {
  const { palette } = useTheme()
  const on = talkKey(talk, 'on')
  const exists = useHasParam(on)
  const targets = [...useStripIds('bus'), ...useStripIds('mtx'), ...useStripIds('main')]
  if (!exists) return null
  return (
    <Panel
      title={`Talkback ${talk}`}
      actions={
        <ParamToggle
          param={on}
          activeColor={palette.error.main}
          aria-label={`Talkback ${talk} on`}
          sx={{ minWidth: 96, minHeight: 44 }}
        >
          TALK {talk}
        </ParamToggle>
      }
    >
      <ControlRow sx={{ alignItems: 'center' }}>
        <ParamSelect
          param={talkKey(talk, 'mode')}
          label="Button"
          options={Object.keys(BUTTONS)}
          optionLabel={buttonText}
          width={150}
        />
        <RangedKnob
          param={talkKey(talk, 'monDim')}
          label="Monitor dim"
          fallback={FALLBACK_RANGES.dim}
          format={dimText}
        />
        <RangedKnob param={talkKey(talk, 'busDim')} label="Bus dim" fallback={FALLBACK_RANGES.dim} format={dimText} />
      </ControlRow>
      <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 1.5, mb: 0.5 }}>
        Talk to:
      </Typography>
      <ControlRow role="group" aria-label={`Talkback ${talk} destinations`} sx={{ gap: 1 }}>
        {targets.map((target) => (
          <TalkDestination key={target} talk={talk} target={target} />
        ))}
      </ControlRow>
    </Panel>
  )
}

function TalkDestination({ talk, target }: { talk: TalkChannel; target: StripId }) {
  const { palette } = useTheme()
  const name = useShownName(target)
  const label = stripDefaultLabel(target)
  return (
    <OptionalToggle
      param={talkKey(talk, `${stripKindOf(target) as 'bus' | 'mtx' | 'main'}.${stripIndexOf(target)}`)}
      activeColor={palette.primary.main}
      size="small"
      aria-label={`Talkback ${talk} to ${label}`}
      sx={{ '&&': { width: 96, minHeight: 44 } }}
    >
      {label}
      {name && <Name>{name}</Name>}
    </OptionalToggle>
  )
}

const Name = styled('span')({
  display: 'block',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  fontSize: 10,
  fontWeight: 400,
})
