/*
 * Draws one line of controls for the send from a strip to a target. Each control gets a parameter
 * key made by keyOf and reads and writes through it, so the row itself holds no state. The row
 * reads only what decides its layout: whether the send has a pan, and whether that pan follows the
 * strip. TargetName and TapPoint subscribe to their own values, so a new name or tap renders only
 * them.
 */
import { styled, useTheme } from '@mui/material/styles'
import { memo } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { type ParamKey, paramKey, type SendField, sendPath } from '../../../../shared/domain/params'
import { FALLBACK_RANGES } from '../../components/bound/fallbackRanges'
import { fmt } from '../../components/bound/fmt'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamFader } from '../../components/bound/ParamFader'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { RangedKnob } from '../../components/bound/RangedKnob'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { useStripAccent, useStripLabel } from '../../components/strip/stripIdentity'
import { useBool, useChoices, useHasParam, useString } from '../../state/selectors'

interface SendRowProps {
  /**
   * Both ids are strings, so memo's shallow comparison can skip a row when its list renders again
   * with the same pair. The row still follows the store through its hooks.
   */
  strip: StripId
  target: StripId
}

/** What a strip sends to one mix. The controls are there that the console has for this send. */
export const SendRow = memo(function SendRow({ strip, target }: SendRowProps) {
  const { palette } = useTheme()
  // Puts the strip, the target and the field together into one key. The strip owns the parameter
  // and the target is part of its path, so the two can't be swapped.
  const keyOf = (field: SendField) => paramKey(strip, sendPath(target, field))
  // Uses the default labels, not the names given by users, so the accessible names stay the same
  // when a strip is renamed.
  const send = `${stripDefaultLabel(strip)} send to ${stripDefaultLabel(target)}`
  // Two separate questions: this one decides whether the pan box is there, and the link below
  // decides whether the box holds a knob. A linked pan leaves the box empty, which keeps the row's
  // height.
  const hasPan = useHasParam(keyOf('pan'))
  const followsPan = useBool(keyOf('plink'))
  return (
    <Row>
      <TargetName target={target} />
      <OptionalToggle param={keyOf('on')} activeColor={palette.success.main} aria-label={`${send} on`}>
        ON
      </OptionalToggle>
      <div className="fader">
        <ParamFader
          param={keyOf('level')}
          aria-label={`${send} level`}
          orientation="horizontal"
          width={44}
          height="100%"
          accent="var(--cv-sof)"
        />
      </div>
      <div className="level">
        <LevelReadout param={keyOf('level')} />
      </div>
      <TapPoint param={keyOf('mode')} target={target} />
      <OptionalToggle
        size="small"
        param={keyOf('pre')}
        activeColor={palette.warning.main}
        aria-label={`${send} pre-fader`}
      >
        PRE
      </OptionalToggle>
      <OptionalToggle
        size="small"
        param={keyOf('plink')}
        activeColor={palette.primary.main}
        aria-label={`${send} pan follows the strip`}
      >
        PAN LINK
      </OptionalToggle>
      {hasPan && (
        <div className="pan">
          {!followsPan && (
            <RangedKnob
              param={keyOf('pan')}
              label="Pan"
              fallback={FALLBACK_RANGES.pan}
              format={fmt.pan}
              size={40}
              bipolar
              sideways
              defaultValue={0}
            />
          )}
        </div>
      )}
    </Row>
  )
})

/**
 * The default label appears in small print only when the shown label differs from it, so a strip
 * without a name of its own isn't labelled twice.
 */
function TargetName({ target }: { target: StripId }) {
  const label = useStripLabel(target)
  const accent = useStripAccent(target)
  const number = stripDefaultLabel(target)
  return (
    <div className="name" style={{ borderColor: accent }}>
      {label !== number && <small>{number}</small>}
      <b>{label}</b>
    </div>
  )
}

/** Where the signal leaves the strip. */
function TapPoint({ param, target }: { param: ParamKey; target: StripId }) {
  // Three outcomes: no parameter gives nothing, a parameter with choices gives a select, and one
  // without choices gives its value as plain text, or a dash when that is empty. The hooks come
  // before the first return because their order must not change between renders.
  const exists = useHasParam(param)
  const taps = useChoices(param)
  const tap = useString(param)
  if (!exists) return null
  if (taps.length > 0) return <ParamSelect param={param} label="Tap" options={taps} width={100} />
  return (
    <code role="img" aria-label={`${stripDefaultLabel(target)} send tap point`}>
      {tap || '—'}
    </code>
  )
}

/**
 * The class names here are those that SendRow and TargetName set on their elements. The name's
 * left border has no colour of its own: TargetName sets it inline to the strip's accent. The fader
 * takes the free width between 160px and 560px, and what no longer fits wraps to another line.
 */
const Row = styled('li')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: '4px 12px',
  padding: '4px 0',
  '& + &': { borderTop: `1px solid ${palette.divider}` },
  '& .name': { width: 184, boxSizing: 'border-box', paddingLeft: 8, borderLeft: '4px solid' },
  '& .name small': { display: 'block', fontSize: 11, lineHeight: '14px', color: palette.text.secondary },
  '& .name b': {
    display: 'block',
    lineHeight: '20px',
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
  '& .fader': { flex: '1 1 160px', minWidth: 160, maxWidth: 560 },
  '& .level': { width: 56, display: 'flex', justifyContent: 'flex-end' },
  // The rows below stay where they are when the knob goes.
  '& .pan': { width: 56, height: 72 },
  '& code': { fontFamily: 'var(--cv-mono)', fontSize: 12 },
}))
