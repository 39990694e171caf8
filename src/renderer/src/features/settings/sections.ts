/*
 * Describes the sections of the settings as plain data; whoever reads the list has to apply the
 * capability, the kind of device and the width. A missing capability or device means no
 * restriction of that sort. The bodies are lazy components, so they must be rendered inside a
 * Suspense boundary, and each imported module needs a default export.
 */
import { type ComponentType, lazy } from 'react'
import type { Capability } from '../../../../shared/permissions/permissions'

interface SectionDef {
  /** Names it in the address. */
  readonly id: string
  /**
   * Free to change, unlike the id: an address that names the section doesn't depend on it.
   */
  readonly label: string
  /** Users without it could do nothing in the section, and don't see it. */
  readonly capability?: Capability
  /** The greatest width of its content, in pixels. */
  readonly width: number
  /** Set-up of the computer is not offered on tablets, and the other way round. */
  readonly only?: 'computer' | 'tablet'
  /** Loaded when it is first opened. */
  readonly body: ComponentType
}

/**
 * Built once at module level, because lazy called during a render would give a new component type
 * each time and lose the state of the open section. The ids “tablets” and “tablet” differ by one
 * letter: the first is for the computer, the second for the tablet itself. “streamdeck” has no
 * capability, so users who may not edit layouts still see it, with its controls disabled.
 */
export const SECTIONS: readonly SectionDef[] = [
  {
    id: 'preferences',
    label: 'Preferences',
    width: 1000,
    body: lazy(() => import('./preferences/PreferencesSection')),
  },
  {
    id: 'themes',
    label: 'Themes',
    capability: 'themes.edit',
    width: 1400,
    body: lazy(() => import('./themes/ThemesSection')),
  },
  {
    id: 'layouts',
    label: 'Layouts',
    capability: 'layouts.use',
    width: 1000,
    body: lazy(() => import('./LayoutsSection')),
  },
  {
    id: 'streamdeck',
    label: 'Stream Deck',
    width: 1200,
    only: 'computer',
    body: lazy(() => import('./streamDeck/StreamDeckSection')),
  },
  {
    id: 'tablets',
    label: 'Tablets',
    width: 1000,
    only: 'computer',
    body: lazy(() => import('./tablets/TabletsSection')),
  },
  {
    id: 'tablet',
    label: 'This tablet',
    width: 1000,
    only: 'tablet',
    body: lazy(() => import('./tablets/ThisTabletSection')),
  },
  {
    id: 'profiles',
    label: 'Profiles',
    capability: 'profiles.manage',
    width: 1000,
    only: 'computer',
    body: lazy(() => import('./profiles/ProfileListSection')),
  },
  {
    id: 'users',
    label: 'Users & permissions',
    capability: 'users.manage',
    width: 1200,
    only: 'computer',
    body: lazy(() => import('./users/UsersSection')),
  },
  {
    id: 'consoles',
    label: 'Saved consoles',
    capability: 'connection.manage',
    width: 1000,
    only: 'computer',
    body: lazy(() => import('./consoles/ConnectionsSection')),
  },
  {
    id: 'ai',
    label: 'AI',
    capability: 'settings.edit',
    width: 1000,
    only: 'computer',
    body: lazy(() => import('./AiSection')),
  },
  {
    id: 'audio',
    label: 'Audio router',
    capability: 'routing.edit',
    width: 1200,
    only: 'computer',
    body: lazy(() => import('./audio/AudioRouterSection')),
  },
  { id: 'help', label: 'Help', width: 1000, body: lazy(() => import('./help/HelpSection')) },
  { id: 'about', label: 'About', width: 1000, body: lazy(() => import('./AboutSection')) },
]
