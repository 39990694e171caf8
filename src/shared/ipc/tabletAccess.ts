import { allOperations, type PlacedOperation } from './operations'

const channelsForTablets = (kind: PlacedOperation['kind']): ReadonlySet<string> =>
  new Set(
    allOperations
      .filter((each) => each.kind === kind && each.reach !== 'this computer only')
      .map((each) => each.channel),
  )

/** The channels on which a tablet may ask, tell and listen. Everything else is this computer's alone. */
export const REMOTE_ALLOWED_INVOKE = channelsForTablets('request')
export const REMOTE_ALLOWED_SEND = channelsForTablets('send')
export const REMOTE_FORWARDED_EVENTS = channelsForTablets('event')

/** What is refused when it comes late. */
export const REMOTE_IN_TIME: ReadonlySet<string> = new Set(
  allOperations.filter((each) => each.reach === 'tablets in time').map((each) => each.channel),
)
