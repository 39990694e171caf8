import { altInputOf, playsAlt } from '../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../shared/domain/console'
import {
  type EntityId,
  fxId,
  isInputStrip,
  isStripId,
  mgrpId,
  parseFxIndex,
  type StripId,
  type StripKind,
  stripId,
  stripKindOf,
} from '../../../shared/domain/entities'
import { heardDb, INAUDIBLE_DB, isInaudible } from '../../../shared/domain/groupSilence'
import { groupsInTags } from '../../../shared/domain/groupTags'
import { HALL, sendsOf } from '../../../shared/domain/outlets'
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
} from '../../../shared/domain/params'
import type { RecallEffects } from '../../../shared/domain/scenes'
import { isInternalGroup, mayHavePreamp } from '../../../shared/domain/sourceGroups'
import { inputOf } from '../../../shared/domain/strips'
import { fxFamily } from '../../../shared/fx/catalog'
import { hostOf, isLeftBehind, namedSlot } from '../../../shared/fx/inserts'
import type { FxFamily } from '../../../shared/fx/records'
import { accessRequestForParam } from '../../../shared/permissions/permissions'
import { sameValue } from '../../../shared/utils/sameValue'
import { REACH, reachWith } from './reach'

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
    powered: new Set<EntityId>(),
    unpowered: new Set<EntityId>(),
    leftPowered: new Set<EntityId>(),
    gains: new Set<EntityId>(),
    masters: new Set<EntityId>(),
    mixes: new Set<EntityId>(),
    opened: new Set<EntityId>(),
    silenced: new Set<EntityId>(),
    emptied: new Set<EntityId>(),
    toMains: new Set<EntityId>(),
    offMains: new Set<EntityId>(),
    raised: new Set<EntityId>(),
    raisedUnheard: new Set<EntityId>(),
    lowered: new Set<EntityId>(),
    straight: new Set<EntityId>(),
    panned: new Set<EntityId>(),
    regrouped: new Set<EntityId>(),
    equalized: new Set<EntityId>(),
    dynamics: new Set<EntityId>(),
    inserts: new Set<EntityId>(),
    renamed: new Set<EntityId>(),
    oscillators: new Set<EntityId>(),
  } satisfies Record<keyof RecallEffects, Set<EntityId>>
  /** By how much the send that rises most does, of each mix. */
  const rises = new Map<EntityId, number>()
  const raises = new Map<EntityId, number>()
  const raise = (strip: StripId, db: number) => {
    found.raised.add(strip)
    raises.set(strip, Math.max(raises.get(strip) ?? 0, db))
  }
  const brought = new Map(changes.map(({ key, value }) => [key, value]))
  const then: Held = (key) => brought.get(key) ?? held(key)
  const next: Get = (entity, path) => then(paramKey(entity, path))
  const current: Get = (entity, path) => held(paramKey(entity, path))
  const isOnOscillator = (entity: EntityId) =>
    entity.startsWith('out.')
      ? next(entity, P.outputSourceGroup) === 'OSC'
      : next(entity, P.inputAltSourceGroup) === 'OSC' && playsAlt(entity as StripId, then)
  const inputThen = (entity: EntityId) => (isStripId(entity) ? inputOf(entity, then) : entity)
  /** Who plays, before the recall, what this one plays after it: the microphone may move here from another strip. */
  const playerNow = (entity: EntityId) => {
    const input = inputThen(entity)
    return [...(isStripId(entity) ? [entity] : []), ...INPUTS].find((each) => inputOf(each, held) === input)
  }
  /** At the input that the scene patches, which may be dead now, or hold somebody's ribbon microphone. */
  const phantomNow = (entity: EntityId) => held(paramKey(playerNow(entity) ?? inputThen(entity), P.preampPhantom))
  const played = new Set(INPUTS.map((strip) => inputOf(strip, then)))
  const alts = new Set(INPUTS.map((strip) => altInputOf(strip, then)))
  // Of what a group or the PA itself lets through, its name tells enough.
  const before = reachWith((key) => (BY_NAME.test(key) || OF_MIX.test(key) ? then(key) : held(key)))
  const now = reachWith(held)
  const after = reachWith(then)
  /** The PA may be in a group that was made today, for the break. */
  const regroup = (mix: StripId) => {
    const [nowDb, thenDb] = [now.mixDb(mix), after.mixDb(mix)]
    if (nowDb === thenDb) return
    if (isInaudible(nowDb)) found.opened.add(mix)
    else if (isInaudible(thenDb)) found.silenced.add(mix)
    else if (thenDb - nowDb >= CLEARLY_LOUDER_DB) raise(mix, thenDb - nowDb)
  }
  const turn = (master: EntityId) => Math.abs(masterDb(master, next) - masterDb(master, current))
  const filled = new Set(ALL_STRIPS.flatMap((strip) => groupsOf(next(strip, P.tags) ?? '')))
  /** An insert may still name an effect that works on another strip by now. */
  const inserted: Held = (key) => (isLeftBehind(key, held) ? 'NONE' : held(key))
  const insertedThen: Held = (key) => brought.get(key) ?? inserted(key)
  for (const { key, value } of changes) {
    const { entity, path } = splitParamKey(key)
    const now = path === P.preampGain ? held(paramKey(playerNow(entity) ?? entity, path)) : inserted(key)
    // The strips that play an input tell of it. Of one that none plays only 48 V matters, for whatever is plugged in there.
    const isUnplayed = !played.has(entity) && !alts.has(entity) && path !== P.preampPhantom
    if (isPreampPath(path) && !isStripId(entity) && (played.has(entity) || isUnplayed)) continue
    // A strip without an input has none, and gets it together with the input.
    if (path === P.preampPhantom && isOn(value) !== isOn(phantomNow(entity))) {
      found[isOn(value) ? 'powered' : 'unpowered'].add(entity)
    }
    if (now === undefined || sameValue(now, value)) continue
    if (OF_STAGE.test(key) && playsInput(entity, next) && !playsInput(entity, current)) found.straight.add(entity)
    // Switched without an effect, it changes nothing.
    if (IS_INSERT.test(path) && ![inserted, insertedThen].some((get) => effectIn(key, get))) continue
    // A group without members silences nobody, and a dozen of them would hide the microphones behind them.
    if (OF_GROUP.test(key) && !filled.has(entity)) continue
    const { sendTarget } = path.startsWith('send.') ? accessRequestForParam(key) : {}
    if (TONE.has(path) && isOnOscillator(entity)) found.oscillators.add(entity)
    // One that was left on in the foyer would go on in the hall.
    else if (sendTarget && path.endsWith('.on') && isOn(value) && isOnOscillator(entity)) {
      found.oscillators.add(sendTarget)
    } else if (isPatchPath(path) || (entity.startsWith('out.') && path.startsWith('source.'))) found.patched.add(entity)
    // Joined with its neighbour, a muted microphone plays on the other's strip.
    else if (path === P.ioMode) {
      for (const strip of INPUTS) if (inputOf(strip, then) === entity) found.patched.add(strip)
    }
    // All of them may play these, and a scene from before that brings none.
    else if (path === P.inputAltSourceGroup || path === P.inputAltSourceIndex) {
      if (playsAlt(entity as StripId, held) || playsAlt(entity as StripId, then)) found.patched.add(entity)
    } else if (path === P.inputAltSourceOn) {
      // An oscillator that a recall takes off is no microphone.
      if (![current, next].some((get) => get(entity, P.inputAltSourceGroup) === 'OSC')) found.patched.add(entity)
    } else if (path === P.preampGain) found.gains.add(entity)
    else if (path === P.name && !isStripId(entity)) found.renamed.add(entity)
    // Its members' own follow below.
    else if ((BY_NAME.test(key) || OF_BUS.test(key)) && closureOf(entity, current) !== closureOf(entity, next)) {
      found[closureOf(entity, current) > closureOf(entity, next) ? 'opened' : 'silenced'].add(entity)
    } else if (path === P.tags) {
      const [before, after] = [groupsOf(now), groupsOf(value)]
      for (const group of before) if (!after.includes(group)) found.regrouped.add(group)
      for (const group of after) if (!before.includes(group)) found.regrouped.add(group)
      if (OF_MIX.test(key) && isStripId(entity)) regroup(entity)
    } else if (sendTarget) {
      found.mixes.add(sendTarget)
      const rise = sentDb(entity, sendTarget, next) - sentDb(entity, sendTarget, current)
      rises.set(sendTarget, Math.max(rises.get(sendTarget) ?? 0, rise))
      if (isStripId(entity) && stripKindOf(entity) === 'bus') {
        const further = after.reach(entity) - before.reach(entity)
        // A wedge's mix, which the hall would hear beside its own.
        if (further > 0 && after.reach(entity) >= REACH.mains) found.toMains.add(entity)
        const louderDb = after.hallDb(entity) - before.hallDb(entity)
        // All drums at once.
        if (further === 0 && louderDb >= CLEARLY_LOUDER_DB) raise(entity, louderDb)
      }
    } else {
      const strip = isStripId(entity) ? isHeard(path) && entity : tunedBy(entity, held, then)
      const isEq = IS_EQ.test(path)
      if (strip && isMaster(strip)) {
        // Somebody has pulled the whole PA down, perhaps because it whistled.
        const louderDb = isLevel(path) ? masterDb(strip, next) - masterDb(strip, current) : 0
        if (louderDb >= CLEARLY_LOUDER_DB) raise(strip, louderDb)
        else if (louderDb <= -GONE_DB) found.lowered.add(strip)
        else if (isEq || strip !== entity || tunesInsert(key, inserted, insertedThen)) found.equalized.add(strip)
        else found[IS_DYNAMICS.test(path) ? 'dynamics' : IS_INSERT.test(path) ? 'inserts' : 'masters'].add(strip)
      }
      // Each song has its own: somebody has changed this one since.
      else if (sameValue(last(key), value)) {
        if (isEq) found.equalized.add(entity)
        else if (IS_DYNAMICS.test(path)) found.dynamics.add(entity)
      }
    }
  }
  /** Of a microphone that comes from another strip, too, unless that has it louder; an idle input's gain tells nothing. */
  const gainedDb = (strip: StripId) => {
    const input = playsAlt(strip, then) ? (altInputOf(strip, then) ?? strip) : strip
    const from = found.patched.has(strip) ? playerNow(input) : input
    if (!from || !found.gains.has(input)) return 0
    const faderDb = (each: EntityId) => heardDb(current(each, P.fader) ?? 0)
    const gainDb = Number(next(input, P.preampGain)) - Number(current(from, P.preampGain))
    return gainDb + Math.min(0, faderDb(input) - faderDb(from))
  }
  /** A higher gain that only the fader makes up for stays in the wedges that take him before it. */
  const wedgesDb = (strip: StripId) =>
    sendsOf(strip)
      .filter(({ mix, mode }) => then(mode) === 'PRE' && sentDb(strip, mix, next) > INAUDIBLE_DB)
      .map(({ mix }) => Math.min(0, sentDb(strip, mix, next) - sentDb(strip, mix, current)))
  /** Of one that is heard now, it needs no earlier scene to tell that the level is a hand's. */
  const isMovedSince = (strip: StripId) => {
    const before = last(paramKey(strip, P.fader))
    return before === undefined ? now.reach(strip) > REACH.nowhere : sameValue(before, next(strip, P.fader) ?? before)
  }
  /** Who has turned a voice down, and then the PA, gets both back at once. The PA may be muted for the break. */
  const hallDb = toldApart(heardDb(next(HALL, P.fader) ?? 0) - heardDb(current(HALL, P.fader) ?? 0))
  /** The microphone that somebody has muted plays here then. */
  const isMutedElsewhere = (strip: StripId) => {
    const player = playerNow(strip)
    return player !== undefined && player !== strip && isOn(current(player, P.mute))
  }
  const fed = new Set(INPUTS.flatMap(after.mixesOf))
  for (const strip of INPUTS) {
    // Where all who played there fall silent, their own names tell enough.
    if (after.reach(strip) === REACH.nowhere) continue
    for (const mix of before.mixesOf(strip)) {
      if (!fed.has(mix) && found.mixes.delete(mix)) found.emptied.add(mix)
    }
  }
  for (const strip of INPUTS) {
    if (isOnOscillator(strip)) continue
    const [panNow, panThen] = [current, next].map((get) => Number(get(strip, P.pan) ?? 0)) as [number, number]
    if (after.reach(strip) > REACH.nowhere && Math.abs(panThen - panNow) >= HALF_A_SIDE) found.panned.add(strip)
    // A group that it leaves says nothing of it.
    const start = current(strip, P.tags) === next(strip, P.tags) ? before : now
    const rise = after.reach(strip) - start.reach(strip)
    const [nowDb, thenDb] = [held, then].map((get) => heardDb(get(paramKey(strip, P.fader)) ?? 0)) as [number, number]
    const louderDb = after.hallDb(strip) - start.hallDb(strip)
    const isUndone = thenDb - nowDb >= CLEARLY_LOUDER_DB && isMovedSince(strip)
    if (after.reach(strip) === REACH.nowhere && isUndone) found.raisedUnheard.add(strip)
    if (rise > 0 || (found.patched.has(strip) && after.reach(strip) > REACH.nowhere && isMutedElsewhere(strip))) {
      found.opened.add(strip)
    }
    // The foyer may go on hearing him. But who was only on the stream is silent, whatever he has in his ears.
    else if (rise < 0) {
      const isSilenced = after.reach(strip) === REACH.nowhere || start.reach(strip) < REACH.mains
      found[isSilenced ? 'silenced' : 'offMains'].add(strip)
    }
    // Once his group is released he stays silent.
    else if (isOn(next(strip, P.mute)) && !isOn(current(strip, P.mute)) && now.reach(strip) > 0)
      found.silenced.add(strip)
    else if (louderDb <= -GONE_DB) {
      // A mix that takes it before the fader may have it in the hall as loud as ever.
      found[after.reach(strip) >= REACH.mains ? 'lowered' : 'silenced'].add(strip)
    } else if (after.reach(strip) > REACH.nowhere) {
      const ownDb =
        Math.max(louderDb, thenDb - nowDb, ...wedgesDb(strip)) +
        insideDb(strip, next) -
        insideDb(strip, current) +
        gainedDb(strip)
      const byOthersDb =
        after.reach(strip) < REACH.mains ? 0 : toldApart(start.hallDb(strip) - now.hallDb(strip)) + hallDb
      if (ownDb >= CLEARLY_LOUDER_DB || (ownDb >= A_BIT_DB && ownDb + byOthersDb >= CLEARLY_LOUDER_DB)) {
        raise(strip, ownDb)
      }
    }
  }
  for (const strip of ALL_STRIPS) {
    if (current(strip, P.name) === undefined || nameOn(strip, held) === nameOn(strip, then)) continue
    // The strips that show an input's name tell of it.
    found.renamed.delete(inputOf(strip, then))
    found.renamed.add(strip)
  }
  for (const strip of INPUTS) {
    const input = inputOf(strip, held)
    const hasPreamp = mayHavePreamp(`${current(strip, P.inputSourceGroup)}`)
    const isLeft = hasPreamp && isOn(current(strip, P.preampPhantom)) && !played.has(input)
    if (isLeft && isOn(brought.get(paramKey(input, P.preampPhantom)) ?? true)) found.leftPowered.add(input)
  }
  // An input that nobody plays yet brings its own gain: that it is another one tells nothing, unless it is much higher.
  for (const strip of found.patched) {
    if (playerNow(strip)) continue
    const gainDb = (get: Get) => Number(get(strip, P.preampGain))
    if (gainDb(next) - gainDb(current) < CLEARLY_LOUDER_DB) found.gains.delete(strip)
  }
  /** The band is muted after every song: of many, the one that somebody has muted since comes first. */
  const handsFirst = (strips: ReadonlySet<EntityId>) => {
    const isByHand = (strip: EntityId) =>
      [P.mute, P.fader].some((path) => {
        const key = paramKey(strip, path)
        const [before, now] = [last(key), held(key)]
        return before !== undefined && now !== undefined && !sameValue(before, now)
      })
    const byHand = [...strips].filter(isByHand)
    return [...new Set([...byHand, ...strips])]
  }
  return {
    patched: [...found.patched],
    powered: [...found.powered],
    unpowered: [...found.unpowered],
    leftPowered: [...found.leftPowered],
    gains: [...found.gains],
    // Of many the question names the first: the wedge that was muted, not one that is panned otherwise.
    masters: [...found.masters].sort((a, b) => turn(b) - turn(a)),
    // Somebody has it in her ears.
    mixes: [...found.mixes].sort((a, b) => (rises.get(b) ?? 0) - (rises.get(a) ?? 0)),
    opened: handsFirst(found.opened),
    silenced: handsFirst(found.silenced),
    emptied: [...found.emptied],
    toMains: [...found.toMains],
    offMains: [...found.offMains],
    // The one that whistled comes before those that get only a bit louder.
    raised: [...found.raised].sort((a, b) => (raises.get(b) ?? 0) - (raises.get(a) ?? 0)),
    raisedUnheard: [...found.raisedUnheard],
    lowered: [...found.lowered],
    straight: [...found.straight],
    panned: [...found.panned],
    regrouped: [...found.regrouped],
    equalized: [...found.equalized],
    dynamics: [...found.dynamics],
    inserts: [...found.inserts],
    renamed: [...found.renamed],
    oscillators: [...found.oscillators],
  }
}

/** What an oscillator takes the place of, and what it is heard through: its Stop takes back what a scene sets there. */
const TONE = new Set<ParamPath>([P.inputAltSourceOn, P.inputAltSourceGroup, P.outputSourceGroup, P.fader, P.mute])

const INPUTS = ALL_STRIPS.filter(isInputStrip)

/** What a strip adds by itself before its fader. */
const insideDb = (strip: EntityId, get: Get): number =>
  Number(get(strip, P.inputTrim) ?? 0) + (isOn(get(strip, P.dynOn)) ? Number(get(strip, P.dynMakeup) ?? 0) : 0)

/** A recorder's get their inputs straight every day. */
const OF_STAGE = /^out\.(?:LCL|AUX|A|B|C)\.\d+\/source\./
const playsInput = (output: EntityId, get: Get): boolean => {
  const group = `${get(output, P.outputSourceGroup) ?? 'OFF'}`
  return group !== 'OFF' && !isInternalGroup(group)
}

/** What silences many at once: groups, and what the hall, the foyer and the stream hear. */
export const BY_NAME = /^(?:mgrp|dca|main|mtx)\.\d+\/(?:mute|fader)$/
/** What a mix is a member of: with the PA, a group silences them all. */
const OF_MIX = /^(?:bus|main|mtx)\.\d+\/tags$/
const OF_GROUP = /^(?:mgrp|dca)\.\d+\/(?:mute|fader)$/
/** A wedge that comes up from nothing gets more than a bit louder. */
const OF_BUS = /^bus\.\d+\/(?:mute|fader)$/
/** Past a DCA that is only down, wedges still take its members; a wedge that is down itself is as silent as a muted one. */
const closureOf = (entity: EntityId, get: Get) => {
  if (isOn(get(entity, P.mute))) return 2
  if (!isInaudible(get(entity, P.fader))) return 0
  return /^(?:bus|mtx)\./.test(entity) ? 2 : 1
}

/** Songs differ by less: somebody has pulled it down, perhaps because it whistled. */
export const CLEARLY_LOUDER_DB = 10
/** Less of it nobody has set on purpose. */
const A_BIT_DB = 3
/** A PA or a group that comes up by more is named itself: it would hide the voice among all others. */
const toldApart = (db: number): number => (db >= CLEARLY_LOUDER_DB ? 0 : db)
/** Songs differ by less, of a pan that goes to 100. */
const HALF_A_SIDE = 50
/** So much quieter it is lost among the others. */
const GONE_DB = 20

const masterDb = (strip: EntityId, get: Get): number =>
  heardDb(isOn(get(strip, P.mute)) ? FADER_MIN_DB : (get(strip, P.fader) ?? 0))

export const sentDb = (entity: EntityId, mix: StripId, get: Get): number =>
  heardDb(isOn(get(entity, sendPath(mix, 'on'))) ? (get(entity, sendPath(mix, 'level')) ?? FADER_MIN_DB) : FADER_MIN_DB)

/** Linked to its source, a strip shows that one's name. */
export function nameOn(strip: StripId, get: Held): ParamValue {
  const group = get(paramKey(strip, P.inputSourceGroup)) ?? ''
  const isLinked = isOn(get(paramKey(strip, P.customLink))) && group !== '' && group !== 'OFF'
  return get(paramKey(isLinked ? inputOf(strip, get) : strip, P.name)) ?? ''
}

export const groupsOf = (tags: ParamValue): EntityId[] => [
  ...groupsInTags(`${tags}`, 'mgrp').map(mgrpId),
  ...groupsInTags(`${tags}`, 'dca').map((dca) => stripId('dca', dca)),
]

/**
 * Most systems and wedges are rung out with a graphic EQ in an insert, not with the strip's own: one that the scene
 * changes, brings or takes away. Rooms, echoes and the like differ with every song: named each time, nobody would read the
 * list any more.
 */
function tunedBy(entity: EntityId, held: Held, then: Held): StripId | undefined {
  const slot = parseFxIndex(entity)
  return slot && [held, then].some((get) => isTuning(slot, get)) ? hostOf(slot, held)?.strip : undefined
}

/** Whether this key of an insert switches such an effect, brings it or takes it away. */
const tunesInsert = (key: ParamKey, held: Held, then: Held): boolean =>
  [held, then].some((get) => isTuning(effectIn(key, get), get))

/** The slot of the effect that this key of an insert belongs to. */
const effectIn = (key: ParamKey, get: Held): number | undefined =>
  namedSlot(get(key.replace(/\.on$/, '.slot') as ParamKey))

const isTuning = (slot: number | undefined, get: Held): boolean =>
  slot !== undefined && TUNING.has(fxFamily(String(get(paramKey(fxId(slot), P.fxModel)))))

const TUNING = new Set<FxFamily>(['EQ & dynamics', 'Channel strip'])

const MASTERS: readonly StripKind[] = ['bus', 'main', 'mtx', 'dca']
const isMaster = (strip: StripId) => MASTERS.includes(stripKindOf(strip))

/**
 * Towers with another delay smear every word: the day's alignment may be newer than a band's scene. And who hears with
 * one ear loses half of his mix when its bus is no longer mono, or panned to the other.
 */
const HEARD = /^(?:eq|filter|dyn|delay|insert|input)\.|^(?:fader|mute|pan|width|busMono)$/
const IS_EQ = /^(?:eq|filter)\./
const IS_DYNAMICS = /^(?:dyn|gate)\./
const IS_INSERT = /^insert\./
const isHeard = (path: string) => HEARD.test(path)
const isLevel = (path: string) => path === P.fader || path === P.mute
