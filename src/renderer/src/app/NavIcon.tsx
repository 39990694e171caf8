import AltRoute from '@mui/icons-material/AltRoute'
import Apps from '@mui/icons-material/Apps'
import AutoAwesome from '@mui/icons-material/AutoAwesome'
import BlurOn from '@mui/icons-material/BlurOn'
import CollectionsBookmark from '@mui/icons-material/CollectionsBookmark'
import Dashboard from '@mui/icons-material/Dashboard'
import DesignServices from '@mui/icons-material/DesignServices'
import Equalizer from '@mui/icons-material/Equalizer'
import GraphicEq from '@mui/icons-material/GraphicEq'
import GroupWork from '@mui/icons-material/GroupWork'
import HeadsetMic from '@mui/icons-material/HeadsetMic'
import Lan from '@mui/icons-material/Lan'
import People from '@mui/icons-material/People'
import ReceiptLong from '@mui/icons-material/ReceiptLong'
import Settings from '@mui/icons-material/Settings'
import Speaker from '@mui/icons-material/Speaker'
import SsidChart from '@mui/icons-material/SsidChart'
import Tune from '@mui/icons-material/Tune'
import Workspaces from '@mui/icons-material/Workspaces'

const ICONS = {
  lan: Lan,
  tune: Tune,
  dca: GroupWork,
  groups: Workspaces,
  routing: AltRoute,
  oscillator: GraphicEq,
  rta: SsidChart,
  streamdeck: Apps,
  master: Speaker,
  monitor: HeadsetMic,
  meters: Equalizer,
  fx: BlurOn,
  scenes: CollectionsBookmark,
  layouts: Dashboard,
  designer: DesignServices,
  profiles: People,
  settings: Settings,
  logs: ReceiptLong,
  ai: AutoAwesome,
}

export type NavIconName = keyof typeof ICONS

export function NavIcon({ name }: { name: NavIconName }) {
  const Icon = ICONS[name]
  return <Icon fontSize="small" />
}
