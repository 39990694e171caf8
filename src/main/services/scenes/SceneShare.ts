import { ALL_STRIPS } from '../../../shared/domain/console'
import { type EntityId, isInputStrip, isStripId, parseFxIndex, type StripId } from '../../../shared/domain/entities'
import { isInaudible } from '../../../shared/domain/groupSilence'
import {
  isOn,
  isPatch,
  isPreamp,
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import type { RecallEffects, RecallLeaves, SceneScope } from '../../../shared/domain/scenes'
import { inputOf } from '../../../shared/domain/strips'
import { hostOf, isInsertSlot, namedSlot } from '../../../shared/fx/inserts'
import {
  accessRequestForParam,
  hasCapability,
  type PermissionPolicy,
  writableBy,
} from '../../../shared/permissions/permissions'
import { sameValue } from '../../../shared/utils/sameValue'
import { withoutStrangers } from './idleInputs'
import { leftByMixes } from './leftByMixes'
import { isOwnStrip, ownPart } from './ownPart'
import { REACH, reachWith } from './reach'
import { CLEARLY_LOUDER_DB, groupsOf, nameOn, recallEffects, sentDb } from './recallEffects'
import { inSceneScope } from './sceneScope'
import { withoutDisputed } from './sharedInputs'

interface SceneShareDeps {
  /** Of whoever the current call is for. */
  policy: () => PermissionPolicy
  held: (key: ParamKey) => ParamValue | undefined
}

/** What of a scene whoever asks for it may set, and what stays as it is since he may not. */
export class SceneShare {
  readonly #policy: () => PermissionPolicy
  readonly #held: (key: ParamKey) => ParamValue | undefined

  constructor({ policy, held }: SceneShareDeps) {
    this.#policy = policy
    this.#held = held
  }

  /** One singer's scene would take the cuts against feedback out of the PA's graphic EQ. */
  isOthersEffect(key: ParamKey, { strips }: SceneScope): boolean {
    const slot = parseFxIndex(splitParamKey(key).entity)
    if (!slot || strips === 'all') return false
    const host = hostOf(slot, this.#held)
    return !host || !strips.includes(host.strip)
  }

  /** Since the scene was saved, its effect may have moved to another strip. One that it takes back comes as it was. */
  withoutOthersEffects(changes: readonly ParamChange[], saved: SceneScope, chosen: SceneScope): ParamChange[] {
    const inserts = changes.filter(({ key }) => isInsertSlot(key))
    const taken = new Set(this.permitted(inserts, chosen).map(({ value }) => namedSlot(value)))
    const isTaken = (key: ParamKey) => taken.has(parseFxIndex(splitParamKey(key).entity))
    return changes.filter(({ key }) => !this.isOthersEffect(key, saved) || isTaken(key))
  }

  /** What is to be set of all that a scene holds. */
  due(changes: readonly ParamChange[], permitted: readonly ParamChange[]): ParamChange[] {
    const scene = new Map(changes.map(({ key, value }) => [key, value]))
    return withoutDisputed(permitted, (key) => scene.get(key), this.#held)
  }

  /** A musician changes no more through a scene than by hand. */
  permitted(changes: readonly ParamChange[], scope: SceneScope): ParamChange[] {
    const policy = this.#policy()
    const mayWrite = writableBy(policy)
    const isOwn = ownPart(policy, changes, this.#held)
    const chosen = this.#chosen(changes, scope)
    const refused = new Set(chosen.filter(({ key }) => !mayWrite(key) || !isOwn(key)))
    // Somebody who may not patch would give the scene's gain and 48 V to the microphone that plays here now.
    const atOtherInputs = new Set(
      [...refused]
        .filter((change) => isPatch(change) && !sameValue(this.#held(change.key) ?? change.value, change.value))
        .map(({ key }) => splitParamKey(key).entity),
    )
    const isElsewhere = (change: ParamChange) => isPreamp(change) && atOtherInputs.has(splitParamKey(change.key).entity)
    const permitted = chosen.filter((change) => !refused.has(change) && !isElsewhere(change))
    const sections = scope.sections.filter((each) => each !== 'routing' || hasCapability(policy, 'routing.edit'))
    const own = withoutStrangers(permitted, { ...scope, sections }, this.#held)
    return refused.size > 0 ? this.#withoutOpening(own, chosen) : own
  }

  /**
   * Whom the scene silences by a group that he may not set, with the strip's own mute off, would open by that alone, though
   * somebody has muted him, and the scene means him to be silent.
   */
  #withoutOpening(permitted: readonly ParamChange[], chosen: readonly ParamChange[]): ParamChange[] {
    const scene = new Map(chosen.map(({ key, value }) => [key, value]))
    const now = reachWith(this.#held)
    const after = reachWith(this.#after(permitted))
    const meant = reachWith((key) => scene.get(key) ?? this.#held(key))
    const staysSilent = (strip: StripId) =>
      now.reach(strip) === REACH.nowhere && meant.reach(strip) === REACH.nowhere && after.reach(strip) > REACH.nowhere
    return permitted.filter(({ key }) => {
      const { entity, path } = splitParamKey(key)
      const isClosing = path === P.mute ? isOn(this.#held(key)) : path === P.fader && isInaudible(this.#held(key))
      return !isClosing || !isStripId(entity) || !isInputStrip(entity) || !staysSilent(entity)
    })
  }

  #chosen(changes: readonly ParamChange[], scope: SceneScope): ParamChange[] {
    return withoutStrangers(
      changes.filter(({ key }) => inSceneScope(key, scope)),
      scope,
      this.#held,
    )
  }

  withheld(changes: readonly ParamChange[], permitted: readonly ParamChange[], scope: SceneScope): ParamChange[] {
    const set = new Set(permitted)
    const then = this.#after(permitted)
    return this.#chosen(changes, scope).filter(
      (change) => !set.has(change) && !sameValue(then(change.key) ?? change.value, change.value),
    )
  }

  /** What the console holds once these are made. A strip that gets another input gets that one's gain and 48 V. */
  #after(permitted: readonly ParamChange[]): Held {
    const set = new Map(permitted.map(({ key, value }) => [key, value]))
    const then: Held = (key) => set.get(key) ?? this.#held(key)
    return (key) => {
      const { entity, path } = splitParamKey(key)
      if (set.has(key) || !isStripId(entity) || !isPreampPath(path)) return then(key)
      const input = inputOf(entity, then)
      return input === inputOf(entity, this.#held) ? then(key) : (then(paramKey(input, path)) ?? then(key))
    }
  }

  /** What the withheld changes would do once the others are made. Who has some strips only expects no more than those. */
  leaves(
    changes: readonly ParamChange[],
    permitted: readonly ParamChange[],
    withheld: readonly ParamChange[],
    scope: SceneScope,
  ): RecallLeaves | undefined {
    const policy = this.#policy()
    const hasDesk = runsDesk(policy)
    const isOwn = (entity: EntityId) => (isStripId(entity) ? isOwnStrip(policy, entity) : hasDesk)
    const { sendTargets } = policy.scope
    const ownMixes = sendTargets === 'all' ? [] : sendTargets
    const isOwnMix = (entity: EntityId) => ownMixes.some((mix) => mix === entity)
    // A stream's mix that stays out of the mains plays on at its own output.
    const own = withheld.filter(({ key }) => isOwn(splitParamKey(key).entity) && !/^bus\.\d+\/send\./.test(key))
    const left = new Map(withheld.map(({ key, value }) => [key, value]))
    const { stripAt } = reachWith((key) => left.get(key) ?? this.#held(key))
    // Whoever runs the desk, or patches by hand, would take a headset for switched off. And everybody would take his own main
    // for heard while its loudspeakers play nothing.
    const knowsPatch = hasDesk || hasCapability(policy, 'routing.edit')
    const isTold = (output: EntityId) => {
      const played = stripAt(output) ?? output
      return knowsPatch || isOwn(played) || isOwnMix(played)
    }
    const outputs = [...new Set(withheld.filter(isOutput).map(({ key }) => splitParamKey(key).entity))].filter(isTold)
    // Who may set every mix by hand would take the wedge for his song's, with the rest of the band far too low in it.
    const mayWrite = writableBy(policy)
    const sends = withheld.filter(({ key }) => isSendToMix(key) && mayWrite(key))
    const mixes = [...new Set(sends.flatMap(({ key }) => accessRequestForParam(key).sendTarget ?? []))]
    const then = this.#after(permitted)
    // His microphone may be silent, too low or only on the stream by a DCA, a group of drums or the PA's own fader, which
    // aren't his. Nor is the fader of the stream that he mixes.
    const others = withheld.filter((change) => OF_MIXES.test(change.key) && !own.includes(change))
    const missed = [...own, ...others]
    const missedValues = new Map(missed.map(({ key, value }) => [key, value]))
    const inScene: Held = (key) => missedValues.get(key) ?? then(key)
    const after = reachWith(then)
    const meant = reachWith(inScene)
    const isOfMixes = withheld.some(({ key }) => OF_MIXES.test(key))
    const inputs = isOfMixes ? ALL_STRIPS.filter((strip) => isInputStrip(strip) && isOwn(strip)) : []
    const byMixes = leftByMixes({ inputs, ownMixes, then, after, meant })
    const renamed = this.#keepingNames(changes, then, scope)
    const told = [own, outputs, mixes, renamed, ...Object.values(byMixes)]
    if (told.every((each) => each.length === 0)) return undefined
    // Without the others' a DCA that he has no part in would seem to open what he is about to leave it.
    const effects = ownEffects(recallEffects(missed, then), isOwn)
    const opened = [...new Set([...byMixes.opened, ...effects.opened])]
    const notInMains = opened.filter(
      (each) => isStripId(each) && isInputStrip(each) && after.reach(each) > REACH.nowhere,
    )
    // Going from the scene to what stays: a microphone that it opens may be far too hot by its gain alone.
    const stays = missed.map(({ key, value }) => ({ key, value: then(key) ?? value }))
    const { raised: louder } = ownEffects(recallEffects(stays, inScene), isOwn)
    // Whoever has muted a wedge that whistles, or turned it down, gets it back with what made it whistle.
    const { mixDb } = reachWith(this.#held)
    const comesBack = (mix: StripId) => isOwn(mix) && after.mixDb(mix) > mixDb(mix)
    const sentLouder = own.flatMap(({ key }) => {
      const { entity } = splitParamKey(key)
      const { sendTarget } = isSendToMix(key) ? accessRequestForParam(key) : {}
      if (!sendTarget || !comesBack(sendTarget)) return []
      const louderDb = sentDb(entity, sendTarget, getOf(then)) - sentDb(entity, sendTarget, getOf(inScene))
      return louderDb >= CLEARLY_LOUDER_DB / 2 ? [sendTarget] : []
    })
    // Whoever may not patch would take it for the scene's microphone.
    const patched = effects.patched.filter((each) => isStripId(each) && isOwn(each))
    const ofSameInput = (strips: readonly EntityId[]) => strips.filter((each) => !patched.includes(each))
    return {
      opened: opened.filter((each) => !notInMains.includes(each)),
      silenced: [
        ...new Set([...byMixes.silenced.filter((each) => !effects.offMains.includes(each)), ...effects.silenced]),
      ],
      gains: ofSameInput(effects.gains),
      powered: ofSameInput(effects.powered),
      unpowered: ofSameInput(effects.unpowered),
      renamed: ofSameInput(renamed),
      raised: [...new Set([...byMixes.raised, ...effects.raised])],
      lowered: [...new Set([...byMixes.lowered, ...louder, ...sentLouder])],
      ...{ notInMains, offMains: effects.offMains, patched, outputs, mixes },
    }
  }

  /** Mute groups that stay otherwise than in the scene: a volunteer's are those of his strips, a musician's any that is on. */
  groupsLeft(withheld: readonly ParamChange[]): EntityId[] {
    const policy = this.#policy()
    const strips = ALL_STRIPS.filter((strip) => isOwnStrip(policy, strip))
    const own = new Set(strips.flatMap((strip) => groupsOf(this.#held(paramKey(strip, P.tags)) ?? '')))
    const isLeft = ({ key, value }: ParamChange) =>
      GROUP_MUTE.test(key) &&
      (runsDesk(policy) || own.has(splitParamKey(key).entity) || (strips.length === 0 && !isOn(value)))
    return withheld.filter(isLeft).map(({ key }) => splitParamKey(key).entity)
  }

  /**
   * Strips that go on showing another name than in the scene. One that takes it from its input gets it with the routing only:
   * the next hand would go to the wrong fader.
   */
  #keepingNames(
    changes: readonly ParamChange[],
    then: (key: ParamKey) => ParamValue | undefined,
    { sections, strips }: SceneScope,
  ): StripId[] {
    const policy = this.#policy()
    if (!sections.includes('config')) return []
    const scene = new Map(changes.map(({ key, value }) => [key, value]))
    const inScene = (key: ParamKey) => scene.get(key) ?? then(key)
    return ALL_STRIPS.filter(
      (strip) =>
        (strips === 'all' || strips.includes(strip)) &&
        isOwnStrip(policy, strip) &&
        nameOn(strip, inScene) !== nameOn(strip, then),
    )
  }

  /**
   * Whether others' microphones are as open or silent after it as they are now, and not as in the scene. A volunteer's own DCA
   * or main may open them all.
   */
  leavesOthers(changes: readonly ParamChange[], withheld: readonly ParamChange[]): boolean {
    const policy = this.#policy()
    if (runsDesk(policy) || policy.scope.strips.length === 0) return false
    const others = ALL_STRIPS.filter((strip) => isInputStrip(strip) && !isOwnStrip(policy, strip))
    const heardAfter = (made: readonly ParamChange[]) => {
      const brought = new Map(made.map(({ key, value }) => [key, value]))
      return others.map(reachWith((key) => brought.get(key) ?? this.#held(key)).reach).join()
    }
    const now = heardAfter([])
    return heardAfter(changes) === now && heardAfter([...changes, ...withheld]) !== now
  }
}

const ownEffects = (effects: RecallEffects, isOwn: (entity: EntityId) => boolean): RecallEffects =>
  Object.fromEntries(
    Object.entries(effects).map(([what, items]) => [what, items.filter(isOwn)]),
  ) as unknown as RecallEffects

const getOf = (held: Held) => (entity: EntityId, path: ParamPath) => held(paramKey(entity, path))

type Held = (key: ParamKey) => ParamValue | undefined

const GROUP_MUTE = /^mgrp\.\d+\/mute$/

/** What his microphones pass on their way. */
const OF_MIXES = /^(?:mgrp|dca|bus|main|mtx)\.\d+\/(?:mute$|fader$|tags$|send\.)/

/** Also where some kinds are hidden from him: the next operator reads which song he has put on. */
export const runsDesk = ({ scope }: PermissionPolicy) => scope.strips === 'all'
const isOutput = ({ key }: ParamChange) => key.startsWith('out.')
const isSendToMix = (key: ParamKey) => /^(?:ch|aux)\.\d+\/send\.bus\./.test(key)
