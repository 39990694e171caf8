import { isStripId, mgrpId, type StripId } from '../domain/entities'
import { SILENCING_KEYS } from '../domain/groupSilence'
import { groupOfMute, MEMBERSHIP_KEYS } from '../domain/muteGroups'
import { P, type ParamKey, type ParamValue, paramKey, splitParamKey } from '../domain/params'
import { SOLO_MODE, soloKeysOf } from '../domain/soloInPlace'
import { talkDestinations } from '../domain/talkDestinations'
import { fxModelKey, fxTimeKey } from '../fx/tapTempo'
import type { StreamDeckAction } from '../schemas/streamDeck'

type KeyKind = StreamDeckAction['kind']
export type ActionOf<Kind extends KeyKind> = Extract<StreamDeckAction, { kind: Kind }>

type Done = void | Promise<void>

/** Who carries a key out: the main process for the device's own keys, a window for the mixer's buttons. */
export interface KeyHands {
  toggle(key: ParamKey): Done
  write(key: ParamKey, value: ParamValue): Done
  /** Switches it on until the key is let go. */
  hold(key: ParamKey): Done
  /** Counts the taps on an effect slot, and sets the delay's time from the second one on. */
  tap(slot: number): Done
  changeScene(command: ActionOf<'scene'>['command']): Done
  turnPage(target: ActionOf<'page'>['target']): Done
}

interface KindOf<Action extends StreamDeckAction> {
  press(action: Action, hands: KeyHands): Done
  /** The parameter that a press changes, and that its user needs the right to. */
  changes?(action: Action): ParamKey
  /** It says whether the key is on. */
  watches?(action: Action): ParamKey
  /** Whatever else its face tells. */
  shows?(action: Action): ParamKey[]
}

const STRIP_IDENTITY = [P.name, P.shownName, P.customLink, P.inputSourceGroup, P.color, P.shownColor]
const identityOf = ({ strip }: { strip: StripId }) => STRIP_IDENTITY.map((path) => paramKey(strip, path))

/** A key that is on while its parameter is. */
const switching = <Action>(keyOf: (action: Action) => ParamKey) => ({
  changes: keyOf,
  watches: keyOf,
  press: (action: Action, hands: KeyHands) => hands.toggle(keyOf(action)),
})

const ownKey = ({ key }: { key: ParamKey }) => key
const ownerOf = ({ key }: { key: ParamKey }) => {
  const { entity } = splitParamKey(key)
  const owner = isStripId(entity) ? identityOf({ strip: entity }) : talkDestinations(key)
  return [...owner, ...shownByMute(key)]
}

/** What silences a strip beside this MUTE, or leaves the MUTE of a group without effect; nothing for any other key. */
function shownByMute(mute: ParamKey): readonly ParamKey[] {
  const { entity, path } = splitParamKey(mute)
  if (path !== P.mute) return []
  const members = groupOfMute(mute) ? MEMBERSHIP_KEYS : []
  if (!isStripId(entity)) return members
  return [paramKey(entity, P.tags), ...SILENCING_KEYS, ...soloKeysOf(entity), ...members]
}

const KINDS: { [Kind in KeyKind]: KindOf<ActionOf<Kind>> } = {
  none: { press: () => {} },
  mute: {
    ...switching(({ strip }) => paramKey(strip, P.mute)),
    shows: ({ strip }) => ownerOf({ key: paramKey(strip, P.mute) }),
  },
  solo: { ...switching(({ strip }) => paramKey(strip, P.solo)), shows: (action) => [...identityOf(action), SOLO_MODE] },
  muteGroup: {
    ...switching(({ group }) => paramKey(mgrpId(group), P.mute)),
    shows: ({ group }) => [paramKey(mgrpId(group), P.name), ...MEMBERSHIP_KEYS],
  },
  toggle: { ...switching(ownKey), shows: ownerOf },
  momentary: { changes: ownKey, watches: ownKey, shows: ownerOf, press: ({ key }, hands) => hands.hold(key) },
  set: { changes: ownKey, watches: ownKey, shows: ownerOf, press: ({ key, value }, hands) => hands.write(key, value) },
  tap: {
    changes: ({ slot }) => fxTimeKey(slot),
    shows: ({ slot }) => [fxModelKey(slot), fxTimeKey(slot)],
    press: ({ slot }, hands) => hands.tap(slot),
  },
  scene: { press: ({ command }, hands) => hands.changeScene(command) },
  page: { press: ({ target }, hands) => hands.turnPage(target) },
}

/** The row that belongs to an action's kind takes that action: the compiler can't follow it through the look-up. */
const kindOf = ({ kind }: StreamDeckAction) => KINDS[kind] as KindOf<StreamDeckAction>

export const pressKey = (action: StreamDeckAction, hands: KeyHands): Done => kindOf(action).press(action, hands)

export const changedKey = (action: StreamDeckAction): ParamKey | undefined => kindOf(action).changes?.(action)

export const watchedKey = (action: StreamDeckAction): ParamKey | undefined => kindOf(action).watches?.(action)

/** The strip that a press mutes or opens, whatever kind of key that is. */
export function mutedStrip(action: StreamDeckAction): StripId | undefined {
  const watched = watchedKey(action)
  if (!watched) return undefined
  const { entity, path } = splitParamKey(watched)
  return path === P.mute && isStripId(entity) ? entity : undefined
}

/** Every parameter that can change the face. */
export function keyDependencies(action: StreamDeckAction): ParamKey[] {
  const watched = watchedKey(action)
  return [...(watched ? [watched] : []), ...(kindOf(action).shows?.(action) ?? [])]
}
