/*
 * Draws the top bar of a panel, with its title, channel picker, lock button and full screen
 * button. It keeps neither the channel nor the lock itself: both come in as props, and a choice or
 * a click goes out through `onChoose` and `onToggleLock`. What the bar shows therefore changes
 * only once the parent passes new props.
 */
import Lock from '@mui/icons-material/Lock'
import LockOpen from '@mui/icons-material/LockOpen'
import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { isStripId, type StripId } from '../../../../shared/domain/entities'
import type { PanelKind } from '../../../../shared/ipc/records'
import { namedSelect } from '../../components/controls/ChoiceField'
import { IconAction } from '../../components/controls/IconAction'
import { useTypedChoice } from '../../components/controls/typedChoice'
import { DeskLabel } from '../../components/frame/DeskLabel'
import { FullScreenButton } from '../../components/frame/FullScreenButton'
import { NumberedName } from '../../components/strip/NumberedName'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { useDeskLabel } from '../../state/linkedStore'
import { useStripSequence } from '../../state/useStripSequence'
import { ink } from '../../theme/ink'
import { PANEL_TITLES } from './panelTitles'

interface PanelHeaderProps {
  kind: PanelKind
  strip: StripId
  /**
   * Picks the icon, texts, colour and pressed state of the lock button. It doesn't disable the
   * picker: another channel can be chosen while it is true.
   */
  locked: boolean
  onToggleLock: () => void
  onChoose: (strip: StripId) => void
}

/** What the panel shows, and whether it follows the selection. */
export function PanelHeader({ kind, strip, locked, onToggleLock, onChoose }: PanelHeaderProps) {
  const accent = useStripAccent(strip)
  // The menu's entries, in this order. If the shown strip isn't among them, the select gets an
  // empty value, since MUI warns about one that matches no option. The field is then blank, though
  // `strip` is unchanged.
  const strips = useStripSequence()
  const desk = useDeskLabel()
  const typing = useTypedChoice()
  return (
    <Bar style={{ borderTopColor: accent }}>
      <b>{PANEL_TITLES[kind]}</b>
      {desk && <DeskLabel>{desk}</DeskLabel>}
      <TextField
        select
        value={strips.includes(strip) ? strip : ''}
        onChange={({ target }) => {
          // The select hands back a plain string, so the check narrows it to a `StripId`; what
          // fails it is dropped without a call.
          if (isStripId(target.value)) onChoose(target.value)
        }}
        slotProps={{ select: { ...namedSelect('Channel'), MenuProps: { slotProps: { list: typing } } } }}
        sx={{ minWidth: 200 }}
      >
        {strips.map((each) => (
          <MenuItem key={each} value={each} sx={{ minHeight: 44 }}>
            <NumberedName strip={each} />
          </MenuItem>
        ))}
      </TextField>
      <IconAction
        label={locked ? 'Unlock channel' : 'Lock channel'}
        hint={
          locked
            ? 'Locked to this channel: click to follow the selection again'
            : 'Following the selected channel: click to lock to this one'
        }
        icon={locked ? <Lock /> : <LockOpen />}
        aria-pressed={locked}
        onClick={onToggleLock}
        sx={{ width: 40, height: 40, color: locked ? ink('warning.main') : 'text.secondary' }}
      />
      <Typography variant="body2" color="textSecondary" sx={{ display: { xs: 'none', sm: 'block' } }}>
        {locked ? 'Locked' : 'Follows selection'}
      </Typography>
      <span style={{ marginLeft: 'auto' }}>
        <FullScreenButton />
      </span>
    </Bar>
  )
}

/**
 * The top border names no colour here: the inline `borderTopColor` sets it, so a change of strip
 * needs no new style class. `flexShrink: 0` keeps the bar at its height when a flex column around
 * it runs out of room.
 */
const Bar = styled('header')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  padding: theme.spacing(0.75, 1.5),
  borderTop: '4px solid',
  borderBottom: `1px solid ${theme.palette.divider}`,
  background: theme.palette.background.paper,
}))
