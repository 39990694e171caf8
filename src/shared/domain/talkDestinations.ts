import { ALL_STRIPS } from './console'
import { stripKindOf } from './entities'
import { type ParamKey, paramKey, TALK_CHANNELS, talkPath } from './params'

/** The switches of where the talkback that this key opens is heard; none for any other key. */
export function talkDestinations(key: ParamKey): ParamKey[] {
  const talk = TALK_CHANNELS.find((each) => key === paramKey('sys', talkPath(each, 'on')))
  return talk ? DESTINATIONS.map((target) => paramKey('sys', talkPath(talk, target))) : []
}

const DESTINATIONS = ALL_STRIPS.filter((strip): strip is `${'bus' | 'mtx' | 'main'}.${number}` =>
  ['bus', 'mtx', 'main'].includes(stripKindOf(strip)),
)
