import EditIcon from '@mui/icons-material/Edit'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { useMemo } from 'react'
import type { StreamDeckKey } from '../../../../shared/schemas/streamDeck'
import { IconAction } from '../../components/controls/IconAction'
import { useLatePresses } from '../../components/gestures/useLatePresses'
import { useCan } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { isTablet } from '../../state/tabletMode'
import { MixerButton } from './MixerButton'

const NONE: readonly StreamDeckKey[] = []

interface MixerButtonsProps {
  onEdit: (buttons: readonly StreamDeckKey[]) => void
  isEdited: boolean
}

/** The user's own buttons. They are set up on the computer and used on every screen. */
export function MixerButtons({ onEdit, isEdited }: MixerButtonsProps) {
  const buttons = useSessionStore(({ profile }) => profile?.mixerButtons ?? NONE)
  const canEdit = useCan({ capability: 'settings.edit' }) && !isTablet()
  const tasks = useMemo(
    () => new Map(buttons.map(({ action }, place) => [`${place}`, JSON.stringify(action)])),
    [buttons],
  )
  const hands = useLatePresses(tasks, { isByOwnHand: isEdited })
  if (buttons.length === 0 && !canEdit) return null

  const edit = () => onEdit(buttons)
  return (
    <Bar role="group" aria-label="Mixer buttons" {...hands}>
      {/* One that got another task is a new one: a finger that was down meanwhile would latch a talkback that it only held. */}
      {buttons.map((button, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a button is its place; two may do the same
        <MixerButton key={`${place} ${JSON.stringify(button.action)}`} place={place} button={button} />
      ))}
      {canEdit && buttons.length === 0 && (
        <Button size="medium" color="inherit" onClick={edit} sx={{ minHeight: 44, color: 'text.secondary' }}>
          Add buttons
        </Button>
      )}
      {canEdit && buttons.length > 0 && (
        <IconAction label="Edit mixer buttons" icon={<EditIcon fontSize="small" />} onClick={edit} />
      )}
    </Bar>
  )
}

const Bar = styled('div')({ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 6 })
