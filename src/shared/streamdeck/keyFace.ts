import { WING_STRIP_PALETTE } from '../defaults/themes'
import type { ConsoleLibraryState } from '../domain/consoleLibrary'
import {
  isMgrpId,
  isStripId,
  mgrpId,
  type StripId,
  stripDefaultLabel,
  stripIndexOf,
  stripKindOf,
} from '../domain/entities'
import { groupSilence, membersSilence, SILENCING_KEYS, type SilencingGroup } from '../domain/groupSilence'
import { groupsInTags, isGroupMember } from '../domain/groupTags'
import { givenMuteGroupName, MEMBERSHIP_KEYS, mutesNobody } from '../domain/muteGroups'
import { openElsewhere } from '../domain/openElsewhere'
import { isMain, outletsOf, stripSilence } from '../domain/outlets'
import {
  FADER_MIN_DB,
  isOn,
  P,
  type ParamKey,
  type ParamValue,
  type ParamValues,
  paramKey,
  splitParamKey,
} from '../domain/params'
import { isSoloedOut, SOLO_IN_PLACE, SOLO_MODE, soloKeysOf, soloText } from '../domain/soloInPlace'
import { shownStripColor, shownStripName } from '../domain/strips'
import { talkDestinations } from '../domain/talkDestinations'
import { fxModelName } from '../fx/catalog'
import { fxModelKey, tapTarget } from '../fx/tapTempo'
import type { StreamDeckAction, StreamDeckKey } from '../schemas/streamDeck'
import { clamp, formatDb } from '../utils/faderLaw'
import { sameValue } from '../utils/sameValue'
import { dim, inkOn, KEY_COLORS } from './keyColors'
import { mutedStrip, watchedKey } from './keyKinds'

/** What a key shows. Two faces with the same fields are the same picture. */
export interface KeyFace {
  readonly top?: string
  readonly label: string
  readonly sub?: string
  /** "#rrggbb", as is the text's colour. */
  readonly background: string
  readonly foreground: string
  /** What the key stands for is on. */
  readonly active: boolean
}

export interface KeyFaceContext {
  readonly values: { get(key: ParamKey): ParamValue | undefined }
  readonly library?: Pick<ConsoleLibraryState, 'scenes' | 'activeIndex'> | undefined
  /** What `openPastMute` has found for this key. */
  readonly openOn?: StripId | undefined
  /** The page shown, from 0. */
  readonly page: number
  readonly pageCount: number
  /** The engineer's word for the console that the keys work on, while another one is linked. */
  readonly desk?: string | undefined
  /** No console takes what keys do. */
  readonly isAway?: boolean
  /** Whether a light that flashes every `periodMs` is lit now. Without it tap keys stay dark. */
  readonly tapLit?: (slot: number, periodMs: number) => boolean
}

export function keyFace(key: StreamDeckKey | undefined, ctx: KeyFaceContext): KeyFace {
  const action = key?.action ?? { kind: 'none' }
  const { top, label, sub, idle, lit } = plainFace(action, ctx)
  if (ctx.isAway && action.kind !== 'none' && action.kind !== 'page') {
    const shown = { label: key?.label ?? label, sub: 'no console' }
    return { ...shown, background: KEY_COLORS.away, foreground: KEY_COLORS.awayInk, active: false }
  }
  // Above a label stands only the desk, where there are two: a GO for the wrong one is heard by everybody, and a muted
  // speaker would look open once somebody has switched to the other.
  const isOfDesk = action.kind !== 'none' && action.kind !== 'page'
  const above = key?.label ? (isOfDesk ? ctx.desk : undefined) : top
  // Undimmed, a red key of a mute group would look muted while everybody in it is open.
  const own = key?.color && watchedKey(action) ? dim(key.color) : key?.color
  const background = lit ?? own ?? idle
  // What a label of the user's own says already.
  const below = key?.label && action.kind === 'set' && sub === settingText(action.key) ? undefined : sub
  return {
    ...(above !== undefined && { top: above }),
    label: key?.label ?? label,
    ...(below !== undefined && { sub: below }),
    background,
    foreground: inkOn(background),
    active: lit !== undefined,
  }
}

/** The strip on which a microphone is still heard that a mute key would show as closed, or the main that has it all the same. */
export function openPastMute({ action }: StreamDeckKey, values: Readonly<ParamValues>): StripId | undefined {
  const strip = mutedStrip(action)
  if (!strip) return undefined
  const silence = stripSilence(values, strip)
  if (silence === 'muted') return openElsewhere(values, strip)
  return silence === 'down' ? outletsOf(values, strip).find(isMain) : undefined
}

/** A face before the user's own label and colour. */
interface PlainFace {
  top?: string | undefined
  label: string
  sub?: string | undefined
  idle: string
  /** The colour of a key that is on. */
  lit?: string | undefined
}

function plainFace(action: StreamDeckAction, ctx: KeyFaceContext): PlainFace {
  const get = (key: ParamKey) => ctx.values.get(key)
  const watched = watchedKey(action)
  const on = watched !== undefined && isOn(get(watched))
  const state = (lit: string, dark: string) => (watched && besideMute(watched, on, ctx)) ?? (on ? lit : dark)
  switch (action.kind) {
    case 'none':
      return { label: '', idle: KEY_COLORS.blank }
    case 'mute':
      return {
        ...stripFace(action.strip, ctx),
        sub: state('MUTED', 'mute'),
        lit: on ? KEY_COLORS.mute : undefined,
      }
    case 'solo': {
      const text = soloText(action.strip, get(SOLO_MODE))
      const sub = on || text === SOLO_IN_PLACE ? text : 'solo'
      return { ...stripFace(action.strip, ctx), sub, lit: on ? KEY_COLORS.solo : undefined }
    }
    case 'muteGroup':
      return {
        top: atDesk(ctx.desk ? `MG ${action.group}` : `MUTE GRP ${action.group}`, ctx),
        label: givenMuteGroupName(get(paramKey(mgrpId(action.group), P.name))) ?? `MG ${action.group}`,
        sub: state('MUTED', 'mute'),
        idle: KEY_COLORS.muteGroupIdle,
        lit: on ? KEY_COLORS.mute : undefined,
      }
    case 'toggle':
    case 'momentary':
      return {
        top: atDesk(ownerText(action.key, ctx), ctx),
        label: settingText(action.key),
        sub: isUnheardTalk(action.key, ctx) ? 'to nobody' : state('ON', 'OFF'),
        idle: KEY_COLORS.idle,
        lit: on ? KEY_COLORS.on : undefined,
      }
    case 'set':
      return {
        top: atDesk(ownerText(action.key, ctx), ctx),
        // On a line of its own: cut short, −10 and −60 would look alike.
        label: action.value === FADER_MIN_DB ? formatDb(action.value) : `${action.value}`,
        sub: (watched && besideMute(watched, on, ctx)) ?? settingText(action.key),
        idle: KEY_COLORS.idle,
        lit: sameValue(get(action.key), action.value) ? KEY_COLORS.on : undefined,
      }
    case 'tap':
      return tapFace(action.slot, ctx)
    case 'scene':
      return action.command === 'go'
        ? { top: ctx.desk, label: 'GO', sub: activeScene(ctx), idle: KEY_COLORS.go }
        : { top: ctx.desk, label: action.command.toUpperCase(), idle: KEY_COLORS.idle }
    case 'page':
      return {
        label: typeof action.target === 'number' ? `PAGE ${action.target + 1}` : `${action.target.toUpperCase()} PAGE`,
        sub: `${ctx.page + 1} / ${ctx.pageCount}`,
        idle: KEY_COLORS.page,
      }
  }
}

/** Cut short on a narrow button, each still begins with what silences the strip. */
const SILENCED_BY: Readonly<Record<SilencingGroup | 'solo', string>> = {
  mgrp: 'MG MUTE',
  dca: 'DCA MUTE',
  dcaDown: 'DCA DOWN',
  solo: 'SIP MUTE',
}

/** What a MUTE can't tell by being on or off; nothing for any other switch. */
function besideMute(key: ParamKey, on: boolean, ctx: KeyFaceContext): string | undefined {
  if (ctx.openOn) return `${isMain(ctx.openOn) ? 'IN' : 'ON'} ${stripDefaultLabel(ctx.openOn)}`
  const { entity, path } = splitParamKey(key)
  if (path !== P.mute) return undefined
  if (mutesNobody(key, (each) => ctx.values.get(each))) return 'empty'
  return !on && isStripId(entity) ? silencedBy(entity, ctx) : undefined
}

/** A strip whose own MUTE is off may be silent all the same. */
function silencedBy(strip: StripId, { values }: KeyFaceContext): string | undefined {
  const tags = String(values.get(paramKey(strip, P.tags)) ?? '')
  const groups = { dca: groupsInTags(tags, 'dca'), mgrp: groupsInTags(tags, 'mgrp') }
  const known = Object.fromEntries([...SILENCING_KEYS, ...soloKeysOf(strip)].map((key) => [key, values.get(key) ?? '']))
  const silence =
    groupSilence(known, groups) ??
    membersSilence(known, stripIndexOf(strip), membersOf(strip, values)) ??
    (isSoloedOut(known, strip) ? 'solo' : undefined)
  return silence && SILENCED_BY[silence]
}

/** The tags of each strip in a DCA; none for any other strip. */
function membersOf(dca: StripId, values: KeyFaceContext['values']): string[] {
  if (stripKindOf(dca) !== 'dca') return []
  const tags = MEMBERSHIP_KEYS.map((key) => `${values.get(key) ?? ''}`)
  return tags.filter((each) => isGroupMember(each, 'dca', stripIndexOf(dca)))
}

/** Whoever talks looks at the stage, and the key is lit. */
function isUnheardTalk(key: ParamKey, { values }: KeyFaceContext): boolean {
  const destinations = talkDestinations(key).map((target) => values.get(target))
  return destinations.length > 0 && destinations.every((heard) => heard !== undefined && !isOn(heard))
}

/** A send, or a place where a talkback is heard. */
const TO_MIX = /^(?:send|talk\.(.))\.([a-z]+\.\d+)(?:\.(.+))?$/

/** Whose setting it is: "mute" alone could be anybody's. The number comes first, since many names begin alike. */
export function ownerText(key: ParamKey, { values }: Pick<KeyFaceContext, 'values'>): string | undefined {
  const { entity, path } = splitParamKey(key)
  if (isStripId(entity)) {
    return `${stripDefaultLabel(entity)} ${shownStripName(entity, (each) => values.get(each))}`.trimEnd()
  }
  if (isMgrpId(entity)) {
    const name = givenMuteGroupName(values.get(paramKey(entity, P.name))) ?? ''
    return `${entity.replace('mgrp.', 'MG')} ${name}`.trimEnd()
  }
  if (entity !== 'sys') return entity.toUpperCase().replaceAll('.', ' ')
  const [, talk] = TO_MIX.exec(path) ?? []
  return talk && `Talk ${talk}`
}

/** Cut short, the paths of two sends would look alike. */
function settingText(key: ParamKey): string {
  const { path } = splitParamKey(key)
  const [, , mix = '', field = 'on'] = TO_MIX.exec(path) ?? []
  if (!isStripId(mix)) return path
  return `→ ${stripDefaultLabel(mix)}${field === 'on' || field === 'level' ? '' : ` ${field}`}`
}

/** Where there are two, talkback or a mute at the wrong one is heard by everybody. */
const atDesk = (text: string | undefined, { desk }: KeyFaceContext): string | undefined =>
  desk && text ? `${desk} ${text}` : (desk ?? text)

function stripFace(strip: StripId, ctx: KeyFaceContext): PlainFace {
  const get = (key: ParamKey) => ctx.values.get(key)
  const short = stripDefaultLabel(strip)
  return {
    top: atDesk(short, ctx),
    label: shownStripName(strip, get) || short,
    idle: dim(WING_STRIP_PALETTE[clamp(shownStripColor(strip, get), 1, 12) - 1] ?? KEY_COLORS.idle),
  }
}

function tapFace(slot: number, { values, tapLit }: KeyFaceContext): PlainFace {
  const target = tapTarget(values, slot)
  const time = target && values.get(target.key)
  const face = { top: `FX ${slot}`, label: 'TAP', idle: KEY_COLORS.tapIdle }
  if (!target) return { ...face, sub: 'no delay' }
  if (typeof time !== 'number') return { ...face, sub: fxModelName(String(values.get(fxModelKey(slot)))) }
  return { ...face, sub: `${Math.round(time)} ms`, lit: tapLit?.(slot, time) ? KEY_COLORS.tap : undefined }
}

const activeScene = ({ library }: KeyFaceContext) =>
  library?.scenes.find(({ index }) => index === library.activeIndex)?.name
