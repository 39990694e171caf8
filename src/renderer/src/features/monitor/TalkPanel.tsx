/*
 * Shows one talkback channel: its talk button, its mode and dim controls, and a toggle for each
 * strip it can talk to. The panel keeps no state of its own. Its selectors read the destination
 * values from the console store and derive the line of warnings from them, while the toggles are
 * bound to the same keys, so a changed destination reaches the warnings through the store. Both
 * sides build those keys with `destinationKey`, which keeps them in step.
 */
import Stack from '@mui/material/Stack'
import { styled, useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type StripId, stripDefaultLabel, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import { isStripOpen } from '../../../../shared/domain/outlets'
import { isOn, type ParamValues, type TalkChannel } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { ControlRow, Panel } from '../../components/controls/Panel'
import { useConsoleStore } from '../../state/consoleStore'
import { useShownName } from '../../state/identitySelectors'
import { alsoHeardIn } from '../../state/playsOnlyIn'
import { useHasParam, useStripIds } from '../../state/selectors'
import { ink } from '../../theme/ink'
import { dimText } from './dimText'
import { LeftOpen } from './LeftOpen'
import { TalkButton } from './TalkButton'
import { talkKey } from './talkKey'

/**
 * The keys are the values the mode parameter takes, and their order is the order of the options.
 * `TalkButton` compares the same parameter with `PUSH` and `LATCH`, so a key renamed here would no
 * longer match it.
 */
const BUTTONS: Readonly<Record<string, string>> = { AUTO: 'Auto', PUSH: 'Push to talk', LATCH: 'Latch' }
/**
 * A mode without an entry is shown as it is: `AUTO` gives "Auto", an unlisted `X` gives "X".
 */
const buttonText = (mode: string) => BUTTONS[mode] ?? mode

/** One of the console's two talkback channels. */
export function TalkPanel({ talk }: { talk: TalkChannel }) {
  // The `on` parameter stands for the whole channel: without it the panel draws nothing.
  const exists = useHasParam(talkKey(talk, 'on'))
  const targets = [...useStripIds('bus'), ...useStripIds('mtx'), ...useStripIds('main')]
  // Takes the values as an argument, so that each selector below works on the snapshot the store
  // hands it.
  const chosenIn = (values: Readonly<ParamValues>) =>
    targets.filter((target) => isOn(values[destinationKey(talk, target)]))
  const isHeard = useConsoleStore(({ values }) => chosenIn(values).length > 0)
  const halls = useConsoleStore(({ values }) => alsoHeardIn(values, chosenIn(values)))
  // Joined to one string because strings compare by value; a fresh array would count as a change
  // each time the selector runs. With no closed strip among the chosen ones it is empty, and the
  // warning is left out.
  const silent = useConsoleStore(({ values }) =>
    chosenIn(values)
      .filter((target) => !isStripOpen(values, target))
      .map(stripDefaultLabel)
      .join(', '),
  )
  // Stands after the hooks, which React needs to be called in the same order on every render.
  if (!exists) return null
  return (
    <Panel
      title={`Talkback ${talk}`}
      actions={
        <>
          <LeftOpen talk={talk} what="Left open" sx={BESIDE_BUTTON} />
          <TalkButton talk={talk} />
        </>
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
      {/* One line whatever it says: the keys below stay under the finger that chooses one after another. */}
      <Stack direction="row" sx={{ gap: 1, mt: 1.5, mb: 0.5, whiteSpace: 'nowrap', overflow: 'hidden' }}>
        <Typography variant="caption" component="p" sx={{ color: isHeard ? 'text.secondary' : ink('warning.main') }}>
          {isHeard ? 'Talk to:' : 'Talk to: nobody hears it yet. Choose a destination'}
        </Typography>
        {silent && (
          <Typography variant="caption" component="p" noWrap sx={{ color: ink('warning.main') }}>
            muted or down: {silent}
          </Typography>
        )}
        {halls && (
          <Typography variant="caption" component="p" noWrap sx={{ color: ink('warning.main') }}>
            also heard in {halls}
          </Typography>
        )}
      </Stack>
      <ControlRow role="group" aria-label={`Talkback ${talk} destinations`} sx={{ gap: 1 }}>
        {targets.map((target) => (
          <TalkDestination key={target} talk={talk} target={target} />
        ))}
      </ControlRow>
    </Panel>
  )
}

/** No higher than the button, which stays where it is; a phone has room only below the two. */
const BESIDE_BUTTON = {
  flex: { xs: '1 0 100%', sm: '1 1 0' },
  order: { xs: 1, sm: 0 },
  px: 1,
  fontSize: 12,
  lineHeight: 1.2,
  '& .MuiAlert-icon': { display: 'none' },
  '& .MuiAlert-message': { py: 0 },
  '& .MuiAlert-action': { pt: 0, pl: 0.5 },
}

/**
 * Kind and index make the field: kind `bus` with index 3 gives `bus.3`. The cast holds because the
 * targets are gathered from these three kinds alone; another kind would pass the compiler
 * unnoticed.
 */
const destinationKey = (talk: TalkChannel, target: StripId) =>
  talkKey(talk, `${stripKindOf(target) as 'bus' | 'mtx' | 'main'}.${stripIndexOf(target)}`)

/**
 * The strip's default label is always shown, and its own name goes below it only when there is one
 * and it differs. The aria-label uses the default label alone.
 */
function TalkDestination({ talk, target }: { talk: TalkChannel; target: StripId }) {
  const { palette } = useTheme()
  const name = useShownName(target)
  const label = stripDefaultLabel(target)
  return (
    <OptionalToggle
      param={destinationKey(talk, target)}
      activeColor={palette.primary.main}
      size="small"
      aria-label={`Talkback ${talk} to ${label}`}
      sx={{ '&&': { width: 96, minHeight: 44 } }}
    >
      {label}
      {name && name !== label && <Name>{name}</Name>}
    </OptionalToggle>
  )
}

/**
 * Cut off with an ellipsis, since the toggle around it has a fixed width of 96px.
 */
const Name = styled('span')({
  display: 'block',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  fontSize: 10,
  fontWeight: 400,
})
