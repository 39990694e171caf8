import { mgrpId } from '../../../../shared/domain/entities'
import { linkedTarget } from '../../../../shared/domain/linkedDesk'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import type { SceneSection, SceneSummary } from '../../../../shared/domain/scenes'
import type { Capability } from '../../../../shared/permissions/permissions'
import { OWN_MIX, recallReach } from '../../services/recallReach'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { useLinkedStore } from '../../state/linkedStore'
import { useSessionStore } from '../../state/sessionStore'

/** What nobody thinks of who asks for the next song's mix, and the right that it needs. */
const BEYOND_THE_MIX: readonly [SceneSection, Capability, string][] = [
  ['routing', 'routing.edit', 'patches inputs and outputs'],
  ['preamp', 'preamp.edit', 'sets gains and 48V'],
  ['sends', 'sends.edit', 'sets the musicians’ sends'],
]

const list = new Intl.ListFormat('en')

/** Goes on after the question before a scene of this computer is recalled. */
export function recallNotes(scene: SceneSummary, sections = scene.scope.sections): string {
  const { can } = useSessionStore.getState()
  const brought = BEYOND_THE_MIX.filter(([section, capability]) => sections.includes(section) && can({ capability }))
  const also = brought.length > 0 ? ` It also ${list.format(brought.map(([, , deed]) => deed))}.` : ''
  const reach = recallReach()
  const own = reach ? ` It acts ${reach}; all else stays as it is.` : ''
  // Nothing else is his.
  if (reach === OWN_MIX) return own
  return (
    savedElsewhere(scene) +
    own +
    also +
    (sections.includes('mix') && can({ capability: 'mix.mute' }) ? openedGroups() : '')
  )
}

/** Both desks' scenes stand in one list: neither may take the other's place unnoticed. */
export function savedElsewhere({ consoleSerial: serial }: SceneSummary): string {
  const { settings, connection } = useLinkedStore.getState().state
  const isOfLinked = serial !== undefined && linkedTarget(settings) && connection.identity?.serial === serial
  return isOfLinked ? ` It was saved at ${settings.label}, the other desk.` : ''
}

function openedGroups(): string {
  const count = useConsoleStore.getState().topology?.muteGroups ?? 0
  const on = Array.from({ length: count }, (_, at) => at + 1).filter((n) => isOn(getParam(paramKey(mgrpId(n), P.mute))))
  if (on.length === 0) return ''
  const which = on.length === 1 ? `group ${on[0]} is` : `groups ${list.format(on.map(String))} are`
  return ` Mute ${which} on: this scene can switch ${on.length === 1 ? 'it' : 'them'} off.`
}
