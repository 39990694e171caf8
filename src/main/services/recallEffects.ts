import { WING_STRIPS } from '../../shared/domain/console'
import {
  type EntityId,
  isInputStrip,
  isStripId,
  mgrpId,
  type StripId,
  type StripKind,
  stripId,
  stripIds,
  stripKindOf,
} from '../../shared/domain/entities'
import { heardDb, isInaudible } from '../../shared/domain/groupSilence'
import { groupsInTags } from '../../shared/domain/groupTags'
import {
  FADER_MIN_DB,
  isOn,
  isPatchPath,
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  paramKey,
  sendPath,
  splitParamKey,
} from '../../shared/domain/params'
import type { RecallEffects } from '../../shared/domain/scenes'
import { fxModel } from '../../shared/fx/catalog'
import { fxHostStrip } from '../../shared/fx/host'
import { accessRequestForParam } from '../../shared/permissions/permissions'
import { sameValue } from '../../shared/utils/sameValue'

type Held = (key: ParamKey) => ParamValue | undefined
type Get = (entity: EntityId, path: ParamPath) => ParamValue | undefined

/**
 * What these changes do besides the mix of the inputs, to a console that holds its values as `held` gives them. `last` is
 * what the scene before them has set.
 */
export function recallEffects(
  changes: readonly ParamChange[],
  held: Held,
  last: Held = () => undefined,
): RecallEffects {
  const found = {
    patched: new Set<EntityId>(),
    phantom: new Set<EntityId>(),
    gains: new Set<EntityId>(),
    masters: new Set<EntityId>(),
    mixes: new Set<EntityId>(),
    opened: new Set<EntityId>(),
    silenced: new Set<EntityId>(),
    regrouped: new Set<EntityId>(),
    equalized: new Set<EntityId>(),
    renamed: new Set<EntityId>(),
    oscillators: new Set<EntityId>(),
  } satisfies Record<keyof RecallEffects, Set<EntityId>>
  /** By how much the send that rises most does, of each mix. */
  const rises = new Map<EntityId, number>()
  const brought = new Map(changes.map(({ key, value }) => [key, value]))
  const next: Get = (entity, path) => {
    const key = paramKey(entity, path)
    return brought.get(key) ?? held(key)
  }
  const current: Get = (entity, path) => held(paramKey(entity, path))
  const isOnOscillator = (entity: EntityId) =>
    entity.startsWith('out.')
      ? next(entity, P.outputSourceGroup) === 'OSC'
      : isOn(next(entity, P.inputAltSourceOn)) && next(entity, P.inputAltSourceGroup) === 'OSC'
  for (const { key, value } of changes) {
    const now = held(key)
    const { entity, path } = splitParamKey(key)
    // That of an input which no strip plays.
    if (isPreampPath(path) && !isStripId(entity)) continue
    // A strip without an input has none, and gets it together with the input.
    if (path === P.preampPhantom && isOn(value) !== isOn(now)) found.phantom.add(entity)
    if (now === undefined || sameValue(now, value)) continue
    const { sendTarget } = path.startsWith('send.') ? accessRequestForParam(key) : {}
    if (TONE.has(path) && isOnOscillator(entity)) found.oscillators.add(entity)
    // One that was left on in the foyer would go on in the hall.
    else if (sendTarget && path.endsWith('.on') && isOn(value) && isOnOscillator(entity)) {
      found.oscillators.add(sendTarget)
    } else if (isPatchPath(path) || (entity.startsWith('out.') && path.startsWith('source.'))) found.patched.add(entity)
    // All of them may play these, and a scene from before that brings none.
    else if (path === P.inputAltSourceGroup || path === P.inputAltSourceIndex) {
      if (playsAlt(entity, current) || playsAlt(entity, next)) found.patched.add(entity)
    } else if (path === P.inputAltSourceOn) {
      // An oscillator that a recall takes off is no microphone.
      if (![current, next].some((get) => get(entity, P.inputAltSourceGroup) === 'OSC')) found.patched.add(entity)
    } else if (path === P.preampGain) found.gains.add(entity)
    else if (path === P.name) found.renamed.add(entity)
    else if (path === P.mute && !isMix(entity)) found[isOn(now) ? 'opened' : 'silenced'].add(entity)
    else if (path === P.fader && !isMix(entity) && isInaudible(now) !== isInaudible(value)) {
      if (isInaudible(now) && !isOn(next(entity, P.mute))) found.opened.add(entity)
      if (isInaudible(value) && !isOn(held(paramKey(entity, P.mute)))) found.silenced.add(entity)
    } else if (path === P.tags) {
      const [before, after] = [groupsOf(now), groupsOf(value)]
      const left = before.filter((group) => !after.includes(group))
      const joined = after.filter((group) => !before.includes(group))
      for (const group of [...left, ...joined]) found.regrouped.add(group)
      // Of a group that goes on or off itself, its name tells enough.
      const staysSilent = (group: EntityId) =>
        (isOn(current(group, P.mute)) && isOn(next(group, P.mute))) ||
        (isInaudible(current(group, P.fader)) && isInaudible(next(group, P.fader)))
      if (left.some(staysSilent)) found.opened.add(entity)
      if (joined.some(staysSilent)) found.silenced.add(entity)
    } else if (sendTarget) {
      found.mixes.add(sendTarget)
      const rise = sentDb(entity, sendTarget, next) - sentDb(entity, sendTarget, current)
      rises.set(sendTarget, Math.max(rises.get(sendTarget) ?? 0, rise))
      if (!/^send\.main\.\d+\.(on|level)$/.test(path) || isMix(entity)) continue
      // A speaker whom somebody took out of the hall for the stream alone would be back in it.
      const [before, after] = [isInHall(entity, current), isInHall(entity, next)]
      if (after && !before) found.opened.add(entity)
      if (before && !after) found.silenced.add(entity)
    } else {
      const strip = isStripId(entity) ? isHeard(path) && entity : tunedBy(entity, held)
      if (strip && isMaster(strip)) found.masters.add(strip)
      else if (IS_EQ.test(path) && sameValue(last(key), value)) found.equalized.add(entity)
    }
  }
  // What a mute group goes on holding isn't heard, whatever its own key says.
  for (const strip of found.opened) {
    if (!isStripId(strip)) continue
    const isHeld = groupsOf(next(strip, P.tags) ?? '').some((group) => isOn(next(group, P.mute)))
    // Nor what its fader holds back from everybody.
    const isDown = isInputStrip(strip) && isInaudible(next(strip, P.fader)) && !MIXES.some(takesEarly(strip, next))
    if (isHeld || isDown) found.opened.delete(strip)
  }
  // Another input brings its own gain: what the strip has now is another socket's.
  for (const strip of found.patched) found.gains.delete(strip)
  return {
    patched: [...found.patched],
    phantom: [...found.phantom],
    gains: [...found.gains],
    masters: [...found.masters],
    // Somebody has it in her ears.
    mixes: [...found.mixes].sort((a, b) => (rises.get(b) ?? 0) - (rises.get(a) ?? 0)),
    opened: [...found.opened],
    silenced: [...found.silenced],
    regrouped: [...found.regrouped],
    equalized: [...found.equalized],
    renamed: [...found.renamed],
    oscillators: [...found.oscillators],
  }
}

/** What an oscillator takes the place of, and what it is heard through: its Stop takes back what a scene sets there. */
const TONE = new Set<ParamPath>([P.inputAltSourceOn, P.inputAltSourceGroup, P.outputSourceGroup, P.fader, P.mute])

const MAINS = stripIds('main', WING_STRIPS.main)
const MIXES = [...MAINS, ...stripIds('bus', WING_STRIPS.bus), ...stripIds('mtx', WING_STRIPS.mtx)]

/** Before its fader. */
const takesEarly = (strip: StripId, get: Get) => (mix: StripId) =>
  (get(strip, sendPath(mix, 'mode')) === 'PRE' || isOn(get(strip, sendPath(mix, 'pre')))) &&
  !isInaudible(sentDb(strip, mix, get))

const playsAlt = (strip: EntityId, get: Get): boolean =>
  isOn(get('sys', P.altSwitch)) || isOn(get(strip, P.inputAltSourceOn))

/** By its own controls: whether the PA plays it. */
const isInHall = (strip: EntityId, get: Get): boolean =>
  !isOn(get(strip, P.mute)) &&
  !isInaudible(get(strip, P.fader)) &&
  MAINS.some((main) => isOn(get(strip, sendPath(main, 'on'))) && !isInaudible(get(strip, sendPath(main, 'level'))))

const sentDb = (entity: EntityId, mix: StripId, get: Get): number =>
  heardDb(isOn(get(entity, sendPath(mix, 'on'))) ? (get(entity, sendPath(mix, 'level')) ?? FADER_MIN_DB) : FADER_MIN_DB)

const groupsOf = (tags: ParamValue): EntityId[] => [
  ...groupsInTags(`${tags}`, 'mgrp').map(mgrpId),
  ...groupsInTags(`${tags}`, 'dca').map((dca) => stripId('dca', dca)),
]

/**
 * Most systems and wedges are rung out with a graphic EQ in an insert, not with the strip's own. Rooms, echoes and the
 * like differ with every song: named each time, nobody would read the list any more.
 */
export function tunedBy(entity: EntityId, held: Held): StripId | undefined {
  if (!entity.startsWith('fx.')) return undefined
  const host = held(paramKey(entity, P.fxHostStrip))
  const model = held(paramKey(entity, P.fxModel))
  const isOfSong = fxModel(String(model))?.category === 'premium'
  return typeof host === 'number' && !isOfSong ? fxHostStrip(host) : undefined
}

const MASTERS: readonly StripKind[] = ['bus', 'main', 'mtx', 'dca']
const isMaster = (strip: StripId) => MASTERS.includes(stripKindOf(strip))
const isMix = (entity: EntityId) => /^(bus|main|mtx)\./.test(entity)

/**
 * Towers with another delay smear every word: the day's alignment may be newer than a band's scene. And who hears with
 * one ear loses half of his mix when its bus is no longer mono, or panned to the other.
 */
const HEARD = /^(?:eq|filter|dyn|delay|insert|input)\.|^(?:fader|mute|pan|width|busMono)$/
const IS_EQ = /^(?:eq|filter)\./
const isHeard = (path: string) => HEARD.test(path)
