/*
 * Turns the icon name of a screen into a Material icon in the small size, so that a screen can be
 * described by a plain string.
 */
import AltRoute from '@mui/icons-material/AltRoute'
import AutoAwesome from '@mui/icons-material/AutoAwesome'
import BlurOn from '@mui/icons-material/BlurOn'
import CollectionsBookmark from '@mui/icons-material/CollectionsBookmark'
import Equalizer from '@mui/icons-material/Equalizer'
import GraphicEq from '@mui/icons-material/GraphicEq'
import GroupWork from '@mui/icons-material/GroupWork'
import HeadsetMic from '@mui/icons-material/HeadsetMic'
import Lan from '@mui/icons-material/Lan'
import ReceiptLong from '@mui/icons-material/ReceiptLong'
import Settings from '@mui/icons-material/Settings'
import Speaker from '@mui/icons-material/Speaker'
import SsidChart from '@mui/icons-material/SsidChart'
import Tune from '@mui/icons-material/Tune'
import Workspaces from '@mui/icons-material/Workspaces'
import type { ScreenIcon } from '../utils/screens'

/**
 * Typed as a Record over ScreenIcon, the table must have an entry for each name of that union, or
 * it does not compile. That is why the lookup below needs no fallback.
 */
const ICONS: Record<ScreenIcon, typeof Lan> = {
  lan: Lan,
  tune: Tune,
  dca: GroupWork,
  groups: Workspaces,
  routing: AltRoute,
  oscillator: GraphicEq,
  rta: SsidChart,
  master: Speaker,
  monitor: HeadsetMic,
  meters: Equalizer,
  fx: BlurOn,
  scenes: CollectionsBookmark,
  settings: Settings,
  logs: ReceiptLong,
  ai: AutoAwesome,
}

export function NavIcon({ name }: { name: ScreenIcon }) {
  // The capital letter matters: JSX takes a lower-case tag for an HTML element.
  const Icon = ICONS[name]
  return <Icon fontSize="small" />
}
