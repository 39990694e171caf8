import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import { lazy, Suspense, useEffect, useRef, useState } from 'react'
import { Link, useLocation } from 'react-router'
import { ALT_SWITCH } from '../../../shared/domain/altSources'
import { isStripId } from '../../../shared/domain/entities'
import { paramKey, talkPath } from '../../../shared/domain/params'
import { MenuMark } from '../components/frame/MenuMark'
import { useMixSilence } from '../state/groupSelectors'
import { isLeftAnywhere } from '../state/leftDesks'
import { LEFT_TALKS } from '../state/leftTalks'
import { useBool } from '../state/selectors'
import { useSessionStore } from '../state/sessionStore'
import { addressOf, isWithin, SCREENS } from '../utils/screens'
import { NavIcon } from './NavIcon'

const OscillatorMark = lazy(() => import('../features/oscillator/OscillatorMark'))

const ITEMS = SCREENS.flatMap((screen) =>
  screen.nav ? [{ ...screen.nav, address: addressOf(screen), capability: screen.capability }] : [],
).sort((a, b) => a.order - b.order)

export function MainMenu() {
  const { pathname } = useLocation()
  // The rights change with the user.
  const { visibleKinds } = useSessionStore(({ policy }) => policy).scope
  const { can } = useSessionStore.getState()
  const isOffered = ({ capability, icon }: (typeof ITEMS)[number]) =>
    (!capability || can({ capability })) && (icon !== 'dca' || visibleKinds === 'all' || visibleKinds.includes('dca'))
  const items = ITEMS.filter(isOffered)
  // Who has no page for it could at least ask somebody to close it.
  const talkAt = items.some(({ icon }) => icon === 'monitor') ? 'monitor' : 'tune'
  // Its hint would lie over the new page for as long as the pointer rests.
  const [pressed, setPressed] = useState<string>()
  // On a phone the menu is wider than the screen.
  const menu = useRef<HTMLElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is lit
  useEffect(() => {
    menu.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest', inline: 'center' })
  }, [pathname])
  return (
    <Menu aria-label="Screens" ref={menu}>
      {items.map(({ address, label, icon }) => (
        <Tooltip key={address} title={pressed === address ? '' : label} placement="right">
          <Item
            component={Link}
            to={address}
            aria-current={isLit(address, pathname) ? 'page' : undefined}
            onClick={() => setPressed(address)}
            onMouseLeave={() => setPressed(undefined)}
          >
            <NavIcon name={icon} />
            {icon === 'oscillator' && (
              <Suspense>
                <OscillatorMark />
              </Suspense>
            )}
            {icon === 'routing' && <AltMark />}
            {icon === talkAt && <TalkMark tellsLeft={talkAt === 'monitor'} />}
            {icon === 'master' && <MainMark />}
            {label}
          </Item>
        </Tooltip>
      ))}
    </Menu>
  )
}

/** After a virtual soundcheck no microphone is heard before this is off. */
const AltMark = () =>
  useBool(ALT_SWITCH) && (
    <MenuMark role="img" aria-label="all on alt source">
      ALT
    </MenuMark>
  )

/**
 * Whoever takes over a desk would talk into the hall; at one that control has left, into a singer's ears.
 * Who has no page that says at which could never put that mark out.
 */
function TalkMark({ tellsLeft }: { tellsLeft: boolean }) {
  const isOpenA = useBool(paramKey('sys', talkPath('A', 'on')))
  const isOpenB = useBool(paramKey('sys', talkPath('B', 'on')))
  const isLeftOpenA = LEFT_TALKS.A(isLeftAnywhere)
  const isLeftOpenB = LEFT_TALKS.B(isLeftAnywhere)
  if (!isOpenA && !isOpenB && !(tellsLeft && (isLeftOpenA || isLeftOpenB))) return null
  return (
    <MenuMark role="img" aria-label="talkback open">
      TALK
    </MenuMark>
  )
}

/** The inputs look live, and nobody in the hall hears them. */
function MainMark() {
  const main = useSessionStore(({ profile }) => profile?.preferences.mainLrStrip)
  const silence = useMixSilence(main && isStripId(main) ? main : 'main.1')
  if (!silence) return null
  return (
    <MenuMark role="img" aria-label={`main ${silence}`}>
      {silence.toUpperCase()}
    </MenuMark>
  )
}

/** The item's own screen is open, or one that is reached from it. */
const isLit = (item: string, address: string): boolean =>
  isWithin(address, item) || SCREENS.some((screen) => screen.under === item && isWithin(address, addressOf(screen)))

const Menu = styled('nav')(({ theme }) => ({
  flexShrink: 0,
  display: 'flex',
  gap: 2,
  background: theme.palette.background.paper,
  [theme.breakpoints.up('sm')]: {
    width: 76,
    flexDirection: 'column',
    alignItems: 'center',
    padding: theme.spacing(0.75, 0),
    borderRight: `1px solid ${theme.palette.divider}`,
    overflowY: 'auto',
    scrollbarWidth: 'none',
  },
  [theme.breakpoints.down('sm')]: {
    padding: theme.spacing(0.5),
    paddingBottom: 'max(4px, env(safe-area-inset-bottom))',
    borderTop: `1px solid ${theme.palette.divider}`,
    overflowX: 'auto',
    scrollbarWidth: 'none',
  },
}))

const Item = styled(ButtonBase)(({ theme }) => ({
  flexShrink: 0,
  flexDirection: 'column',
  gap: 2,
  width: 64,
  height: 46,
  borderRadius: theme.shape.borderRadius,
  color: theme.palette.text.secondary,
  fontSize: 10.5,
  lineHeight: 1.3,
  '&:hover': { color: theme.palette.text.primary },
  // A phone shows half of the menu, upright or turned: an open talkback, or a muted main, must not stand in the other half.
  '&:has(> [role=img])': {
    position: 'sticky',
    inset: theme.spacing(-0.5),
    zIndex: 1,
    background: theme.palette.background.paper,
  },
  '&[aria-current]': { color: theme.palette.primary.main, background: 'var(--cv-surface-raised)' },
})) as typeof ButtonBase
