/*
 * Draws the bar above an open strip: the way back to the mixer, the strip's kind and label, its
 * name and colour, and buttons to the strips beside it. The neighbours are found by the strip's
 * position in the shared strip sequence. A missing neighbour becomes a disabled button whose hint
 * says that the end is reached.
 */
import ArrowBack from '@mui/icons-material/ArrowBack'
import ChevronLeft from '@mui/icons-material/ChevronLeft'
import ChevronRight from '@mui/icons-material/ChevronRight'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { Link, useLocation, useNavigate } from 'react-router'
import {
  STRIP_KIND_LABELS,
  type StripId,
  stripDefaultLabel,
  stripIndexOf,
  stripKindOf,
} from '../../../../shared/domain/entities'
import { IconAction } from '../../components/controls/IconAction'
import { StripNameField } from '../../components/strip/StripNameField'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { useStripSequence } from '../../state/useStripSequence'
import { ColorPickerButton } from './ColorPickerButton'

/** Which strip is open, and the way to the next one. */
export function ChannelHeader({ strip }: { strip: StripId }) {
  const accent = useStripAccent(strip)
  const sequence = useStripSequence()
  // Is -1 when the open strip is not in the sequence. Next would then read sequence[0] and offer
  // the first strip, hence its own check for a negative place. Previous needs none: it reads
  // sequence[-2] then, or sequence[-1] at place 0, and both are undefined.
  const place = sequence.indexOf(strip)
  // The colour button is keyed by strip, so going to a neighbour mounts a new one and a popover
  // open for the old strip doesn't stay open.
  return (
    <Bar style={{ borderTopColor: accent }}>
      <IconAction component={Link} to="/mixer" label="Back to mixer" icon={<ArrowBack />} />
      <Identity>
        <small>{STRIP_KIND_LABELS[stripKindOf(strip)]}</small>
        {stripDefaultLabel(strip)}
      </Identity>
      <StripNameField strip={strip} size="heading" />
      <ColorPickerButton key={strip} strip={strip} />
      <Neighbours>
        <ToStrip name="Previous strip" to={sequence[place - 1]} word="Previous" atEnd="First strip">
          <ChevronLeft />
        </ToStrip>
        <span>{stripIndexOf(strip)}</span>
        <ToStrip name="Next strip" to={place < 0 ? undefined : sequence[place + 1]} word="Next" atEnd="Last strip">
          <ChevronRight />
        </ToStrip>
      </Neighbours>
    </Bar>
  )
}

interface ToStripProps {
  name: string
  /**
   * Undefined at an end of the sequence, which disables the button and shows atEnd as its hint.
   */
  to: StripId | undefined
  word: string
  atEnd: string
  children: ReactNode
}

/** The next strip opens on the same tab. */
function ToStrip({ name, to, word, atEnd, children }: ToStripProps) {
  const navigate = useNavigate()
  // Holds its own question mark, or is empty, so it can be put right behind the path.
  const { search } = useLocation()
  return (
    <IconAction
      label={name}
      hint={to ? `${word}: ${stripDefaultLabel(to)}` : atEnd}
      icon={children}
      disabled={!to}
      onClick={() => void navigate(`/channel/${to}${search}`)}
      sx={{ width: 48, height: 48 }}
    />
  )
}

/**
 * The top border gets its colour inline from the strip's accent.
 */
const Bar = styled('header')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(0, 1.5),
  padding: theme.spacing(0.5, 1),
  borderTop: '4px solid',
  borderBottom: `1px solid ${theme.palette.divider}`,
  background: theme.palette.background.paper,
  // On a phone one line less: what is edited needs it.
  '& > .MuiTextField-root': { flex: '1 1 140px' },
}))

const Identity = styled('div')(({ theme }) => ({
  font: '700 16px/20px var(--cv-mono)',
  whiteSpace: 'nowrap',
  '& small': {
    display: 'block',
    font: `11px/14px ${theme.typography.fontFamily}`,
    color: theme.palette.text.secondary,
  },
}))

/**
 * The selector counts the spans among the direct children, so it meets the index only while the
 * button before it adds exactly one. The least width helps keep the arrows in place between one
 * and two digits.
 */
const Neighbours = styled('div')({
  marginLeft: 'auto',
  display: 'flex',
  alignItems: 'center',
  '& > span:nth-of-type(2)': { minWidth: 28, textAlign: 'center', fontFamily: 'var(--cv-mono)' },
})
