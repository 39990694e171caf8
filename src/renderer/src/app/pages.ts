import { type ComponentType, lazy } from 'react'
import type { ScreenPath } from '../utils/screens'

/** The page of each screen, loaded when it is first opened. */
export const PAGES: Readonly<Record<ScreenPath, ComponentType>> = {
  '/connect': lazy(() => import('../features/connection/ConnectionPage')),
  '/mixer': lazy(() => import('../features/mixer/MixerPage')),
  '/channel/:stripId': lazy(() => import('../features/channel/ChannelDetailPage')),
  '/dca': lazy(() => import('../features/dca/DcaPage')),
  '/groups': lazy(() => import('../features/groups/GroupsPage')),
  '/routing': lazy(() => import('../features/routing/RoutingPage')),
  '/oscillator': lazy(() => import('../features/oscillator/OscillatorPage')),
  '/master': lazy(() => import('../features/master/MasterPage')),
  '/monitor': lazy(() => import('../features/monitor/MonitorPage')),
  '/meters': lazy(() => import('../features/metering/MeteringPage')),
  '/rta': lazy(() => import('../features/rta/RtaPage')),
  '/streamdeck': lazy(() => import('../features/streamdeck/StreamDeckPage')),
  '/fx': lazy(() => import('../features/fx/FxPage')),
  '/scenes': lazy(() => import('../features/scenes/ScenesPage')),
  '/layouts/:layoutId?/:pageId?': lazy(() => import('../features/layouts/LayoutRunnerPage')),
  '/designer/:layoutId?': lazy(() => import('../features/designer/LayoutDesignerPage')),
  '/profiles': lazy(() => import('../features/profiles/ProfilesPage')),
  '/ai': lazy(() => import('../features/ai/AiPage')),
  '/settings': lazy(() => import('../features/settings/SettingsPage')),
  '/logs': lazy(() => import('../features/logs/LogsPage')),
}
