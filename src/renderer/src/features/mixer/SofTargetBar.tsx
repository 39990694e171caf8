import CallSplitIcon from '@mui/icons-material/CallSplit'
import Button from '@mui/material/Button'
import Chip, { type ChipProps } from '@mui/material/Chip'
import ListSubheader from '@mui/material/ListSubheader'
import Menu from '@mui/material/Menu'
import MenuItem, { type MenuItemProps } from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { SEND_SOURCE_KINDS, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { useTypedChoice } from '../../components/controls/typedChoice'
import { useConsoleStore } from '../../state/consoleStore'
import { useNumberedName } from '../../state/identitySelectors'
import { hallsBehind, mainsInto } from '../../state/playsOnlyIn'
import { useStripIds } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { isTablet } from '../../state/tabletMode'
import { type SofTarget, useUiStore } from '../../state/uiStore'
import { SMALL_WINDOW } from '../../theme/windowSizes'
import { TABLET, UPRIGHT } from './mediaQueries'
import { isKindVisible } from './mixerView'

/** Puts the sends to one mix on the faders, and says so for as long as they are there. */
export function SofTargetBar() {
  const target = useUiStore((ui) => ui.sofTarget)
  const buses = useOffered('bus')
  const matrices = useOffered('mtx')
  const [anchor, setAnchor] = useState<Element>()
  const typing = useTypedChoice()

  const choose = (next: SofTarget | undefined) => {
    useUiStore.getState().setSofTarget(next)
    setAnchor(undefined)
  }
  const item = (kind: SofTarget['kind'], strip: StripId) => (
    <TargetItem key={strip} strip={strip} selected={strip === target?.strip} onClick={() => choose({ kind, strip })} />
  )

  return (
    <>
      <Switch
        size="medium"
        variant={target ? 'contained' : 'outlined'}
        color={target ? 'secondary' : 'inherit'}
        startIcon={<CallSplitIcon />}
        aria-haspopup="menu"
        disabled={buses.length + matrices.length === 0}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      >
        Sends on Fader
      </Switch>
      <Banner aria-live="polite">
        {target && (
          <TargetChip
            strip={target.strip}
            onClick={({ currentTarget }) => setAnchor(currentTarget)}
            onDelete={() => choose(undefined)}
          />
        )}
      </Banner>
      {anchor && (
        <Targets open anchorEl={anchor} onClose={() => setAnchor(undefined)} slotProps={{ list: typing }}>
          {buses.length > 0 && <ListSubheader>Bus (inputs → bus)</ListSubheader>}
          {buses.map((bus) => item('bus', bus))}
          {matrices.length > 0 && <ListSubheader>Matrix (buses → matrix)</ListSubheader>}
          {matrices.map((matrix) => item('mtx', matrix))}
          {target && (
            <MenuItem data-wide onClick={() => choose(undefined)}>
              Exit Sends on Fader
            </MenuItem>
          )}
        </Targets>
      )}
    </>
  )
}

/** The mixes of a kind whose sends the user may change. Who sees no strip that sends there would get no faders. */
function useOffered(kind: SofTarget['kind']): readonly StripId[] {
  const mixes = useStripIds(kind)
  const { sendTargets: scope, visibleKinds } = useSessionStore(({ policy }) => policy.scope)
  if (!SEND_SOURCE_KINDS[kind].some((source) => isKindVisible(source, visibleKinds))) return []
  return scope === 'all' ? mixes : mixes.filter((mix) => scope.includes(mix))
}

function TargetItem({ strip, ...item }: MenuItemProps & { strip: StripId }) {
  return <MenuItem {...item}>{useNumberedName(strip)}</MenuItem>
}

function TargetChip({ strip, ...chip }: ChipProps & { strip: StripId }) {
  const user = useSessionStore((session) => session.user?.name)
  const halls = useConsoleStore(({ values }) => hallsBehind(values, strip).map(stripDefaultLabel).join(', '))
  const mains = useConsoleStore(({ values }) => mainsInto(values, strip).map(stripDefaultLabel).join(', '))
  // Phones are lent, and two musicians' mixes read alike.
  const about = [isTablet() && user, halls && `also in ${halls}`, mains && `also gets ${mains}`].filter(Boolean)
  return (
    <Chip
      {...chip}
      label={
        <>
          {about.length > 0 && <About>{about.join(' · ')} </About>}
          Faders → {useNumberedName(strip)}
        </>
      }
    />
  )
}

const About = styled('small')({ display: 'block', fontSize: 11, lineHeight: '13px' })

const Switch = styled(Button)(({ theme }) => ({
  flexShrink: 0,
  height: 44,
  borderColor: theme.palette.divider,
  // The target says it too, and a press on it opens the same menu.
  [TABLET]: { padding: '0 10px', '& .MuiButton-startIcon, &:has(+ :not(:empty))': { display: 'none' } },
  [UPRIGHT]: { padding: '0 6px' },
  [SMALL_WINDOW]: { '&:has(+ :not(:empty))': { display: 'none' } },
}))

const Banner = styled('div')(({ theme }) => ({
  minWidth: 0,
  // It stays in the page, or its first words would not be announced. Only the gap before it goes.
  '&:empty': { marginLeft: -8 },
  '& .MuiChip-root': {
    height: 44,
    maxWidth: 300,
    borderRadius: theme.shape.borderRadius,
    background: 'var(--cv-sof)',
    color: '#fff',
    fontWeight: 700,
    [TABLET]: { maxWidth: 340 },
    [UPRIGHT]: { maxWidth: '100%', '& .MuiChip-label': { padding: '0 0 0 8px' } },
  },
  // What is left of the line, however long the name is.
  [UPRIGHT]: { flex: '1000 1 0' },
  [SMALL_WINDOW]: { flex: '0 1 auto', '& .MuiChip-root': { maxWidth: 'min(100%, 300px)' } },
  // As large as a finger, in a chip that is no larger for it.
  '&& .MuiChip-deleteIcon': { margin: 0, padding: '10px 12px 10px 4px', boxSizing: 'content-box', color: 'inherit' },
}))

/** In two columns all buses and matrices are in sight at once. */
const Targets = styled(Menu)({
  '& ul': { display: 'grid', gridTemplateColumns: '1fr 1fr' },
  '& li': { minHeight: 44 },
  '& .MuiListSubheader-root, & [data-wide]': { gridColumn: '1 / -1' },
})
