/*
 * Puts the scene panels behind tabs and keeps the open tab in the address, so that a reload comes
 * back to it. The choice of sections to recall is held here and not in the local panel, because a
 * panel is unmounted when its tab is left.
 */
import Box from '@mui/material/Box'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'
import { mayLoadConsoleScenes } from '../../../../shared/permissions/permissions'
import { useSessionStore } from '../../state/sessionStore'
import { ConsoleLibraryPanel } from './ConsoleLibraryPanel'
import { LocalScenesPanel } from './LocalScenesPanel'
import { PatchListsPanel } from './PatchListsPanel'

/**
 * The literal types feed the tab type below. The local scenes must stay first, as the first entry
 * is the fallback.
 */
const TABS = [
  { tab: 'local', label: 'Local scenes' },
  { tab: 'console', label: 'Console library' },
  { tab: 'patch', label: 'Patch lists' },
] as const

type SceneTab = (typeof TABS)[number]['tab']

export function ScenesPage() {
  const [query, setQuery] = useSearchParams()
  // It outlasts a look at the next band's list: otherwise the recall after that would take the changed patch along.
  const [sections, setSections] = useState<readonly SceneSection[]>(SCENE_SECTIONS)
  const mayLoad = useSessionStore(({ policy }) => mayLoadConsoleScenes(policy))
  const tabs = TABS.filter(({ tab }) => tab !== 'console' || mayLoad)
  // An unknown tab in the address, or the console library without permission to load from it, ends
  // up at the local scenes.
  const shown = tabs.find(({ tab }) => tab === query.get('tab')) ?? TABS[0]
  // Changing tabs replaces the history entry, so the back button leaves the page at once. The
  // local tab clears the query instead of naming itself.
  return (
    <Box sx={{ maxWidth: 1100, mx: 'auto', p: 2 }}>
      <Tabs
        value={shown.tab}
        onChange={(_, tab: SceneTab) => setQuery(tab === 'local' ? {} : { tab }, { replace: true })}
        aria-label="Scene source"
        sx={{ mb: 2, borderBottom: 1, borderColor: 'divider' }}
      >
        {tabs.map(({ tab, label }) => (
          <Tab key={tab} value={tab} label={label} />
        ))}
      </Tabs>
      {shown.tab === 'local' && <LocalScenesPanel sections={sections} onSections={setSections} />}
      {shown.tab === 'console' && <ConsoleLibraryPanel />}
      {shown.tab === 'patch' && <PatchListsPanel />}
    </Box>
  )
}

export default ScenesPage
