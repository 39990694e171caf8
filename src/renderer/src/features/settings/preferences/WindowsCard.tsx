/*
 * Shows and stores whether windows open where they last were. The setting is read from the
 * computer once, and the switch then follows the computer’s answers, not the press itself.
 */
import { useEffect, useState } from 'react'
import type { WindowPrefs } from '../../../../../shared/ipc/records'
import { Panel } from '../../../components/controls/Panel'
import { api } from '../../../services/api'
import { hostNoun } from '../../../state/tabletMode'
import { PreferenceRow, PreferenceSwitch } from './PreferenceRow'

/** Belongs to the computer, not to the profile. */
export function WindowsCard() {
  const [prefs, setPrefs] = useState<WindowPrefs>()
  useEffect(() => {
    // Turned off on unmount, so that an answer that comes late is dropped.
    let shown = true
    void api()
      .window.getPrefs()
      .then((answer) => shown && answer.ok && setPrefs(answer.value))
    return () => {
      shown = false
    }
  }, [])
  // Nothing is shown until the answer is there, nor if it fails.
  if (!prefs) return null

  // If the answer isn’t ok, the switch stays as it was.
  async function change(remember: boolean) {
    const answer = await api().window.setPrefs({ remember })
    if (answer.ok) setPrefs(answer.value)
  }
  return (
    <Panel title="Windows">
      <PreferenceRow
        label="Remember window position and size"
        help={`The main window and pop-out panels open where they were, at the size they were, and full screen if they were. This setting belongs to this ${hostNoun()}.`}
      >
        <PreferenceSwitch
          label="Remember window position and size"
          checked={prefs.remember}
          onChange={(on) => void change(on)}
        />
      </PreferenceRow>
    </Panel>
  )
}
