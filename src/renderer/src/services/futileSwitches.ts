import { deskReading } from '../../../shared/domain/connection'
import { groupOfMute, hasMembers } from '../../../shared/domain/muteGroups'
import { isOn, type ParamChange, type ParamKey, type ParamValues } from '../../../shared/domain/params'
import { talkDestinations } from '../../../shared/domain/talkDestinations'
import { useConnectionStore } from '../state/connectionStore'
import { useConsoleStore } from '../state/consoleStore'
import { notify } from './notices'

/** Their keys light up, and nobody looks whether anything has come of it. */
export function warnOfFutile(changes: readonly ParamChange[]): void {
  // Who belongs to a group isn't known yet.
  if (deskReading(useConnectionStore.getState().connection) !== 'complete') return
  const { values } = useConsoleStore.getState()
  for (const { key, value } of changes) {
    const reason = isOn(value) && futility(values, key)
    if (reason) notify('warning', reason)
  }
}

function futility(values: Readonly<ParamValues>, key: ParamKey): string | undefined {
  const group = groupOfMute(key)
  // An older scene may have emptied it.
  if (group && !hasMembers(values, group.kind, group.index))
    return `${group.kind === 'dca' ? 'DCA' : 'Mute group'} ${group.index} has no members, so it mutes nothing.`
  const [, talk] = /^sys\/talk\.(\w)\.on$/.exec(key) ?? []
  if (talk && !talkDestinations(key).some((target) => isOn(values[target])))
    return `Talkback ${talk} has no destination, so nobody hears it.`
  return undefined
}
