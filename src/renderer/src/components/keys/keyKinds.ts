/*
 * Lists the kinds of action a key can have and builds a complete action when one of them is
 * chosen. `defaultAction` carries over what it can from the action before, using `stripOf` to find
 * its strip. For a tap key it looks in the console's current state for a slot that can be tapped.
 */
import { isStripId, type StripId } from '../../../../shared/domain/entities'
import { splitParamKey } from '../../../../shared/domain/params'
import { tapTarget } from '../../../../shared/fx/tapTempo'
import type { StreamDeckAction } from '../../../../shared/schemas/streamDeck'
import { getParam, useConsoleStore } from '../../state/consoleStore'

export type KeyKind = StreamDeckAction['kind']

/** In the order in which they are offered. */
export const ACTIONS: Readonly<Record<KeyKind, { label: string; hint: string }>> = {
  none: { label: 'Nothing', hint: 'Blank key' },
  mute: { label: 'Mute', hint: 'Toggles a strip mute; shows its name and colour, red while muted' },
  solo: { label: 'Solo', hint: 'Toggles a strip solo' },
  muteGroup: { label: 'Mute group', hint: 'Toggles a mute group; shows its name, red while muted' },
  toggle: { label: 'Toggle', hint: 'Latching on/off of any switch parameter' },
  momentary: { label: 'Momentary', hint: 'On while the key is held (e.g. talkback)' },
  set: { label: 'Set value', hint: 'Sets a parameter to a value (e.g. a fader to 0 dB)' },
  tap: {
    label: 'Tap tempo',
    hint: 'Tap in time to set a delay’s time (Stereo Delay, Delay/Reverb, UltraTap, Tape Delay)',
  },
  scene: {
    label: 'Console scene',
    hint: "The desk's show control: GO reloads the current scene, NEXT / PREV load the next or previous",
  },
  page: { label: 'Page', hint: 'Switches the Stream Deck page' },
}

/**
 * What a key does right after its kind was chosen. It stays with its strip: the label stays too, and would be on another
 * microphone's key.
 */
export function defaultAction(kind: KeyKind, before?: StreamDeckAction): StreamDeckAction {
  // With no action before, or one that concerns no strip, the first channel is taken.
  const strip = (before && stripOf(before)) ?? 'ch.1'
  switch (kind) {
    case 'mute':
    case 'solo':
      return { kind, strip }
    case 'muteGroup':
      return { kind, group: 1 }
    case 'toggle':
    case 'momentary':
      // Between `toggle` and `momentary` the whole key is kept, even one that belongs to no strip.
      // From a solo of ch.5 it becomes `ch.5/mute`.
      return { kind, key: before?.kind === 'toggle' || before?.kind === 'momentary' ? before.key : `${strip}/mute` }
    case 'set':
      return { kind, key: `${strip}/fader`, value: 0 }
    case 'tap':
      return { kind, slot: firstDelay() ?? 1 }
    case 'scene':
      return { kind, command: 'next' }
    case 'page':
      return { kind, target: 'next' }
    case 'none':
      return { kind }
  }
}

/**
 * Finds the strip in `strip` itself, or in the entity part of a parameter key: `ch.5/fader` gives
 * `ch.5`. Kinds with neither, and keys of other entities, give undefined.
 */
export function stripOf(action: StreamDeckAction): StripId | undefined {
  if ('strip' in action) return action.strip
  const { entity } = 'key' in action ? splitParamKey(action.key) : {}
  return entity && isStripId(entity) ? entity : undefined
}

/** The first effect slot whose time can be tapped. */
function firstDelay(): number | undefined {
  // Read once, outside of React's rendering, so later changes of the console don't alter the key.
  // Without a topology no slot is searched and the caller falls back to slot 1.
  const count = useConsoleStore.getState().topology?.fxSlots ?? 0
  return Array.from({ length: count }, (_, at) => at + 1).find((slot) => tapTarget({ get: getParam }, slot))
}
