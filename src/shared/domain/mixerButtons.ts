import type { StreamDeckAction } from '../schemas/streamDeck'

export const MIXER_BUTTON_MAX = 8

type KeyKind = StreamDeckAction['kind']

/** What a button on the mixer's bank bar may do: it is never blank, and has no pages to turn. */
const IS_FOR_MIXER: Readonly<Record<KeyKind, boolean>> = {
  none: false,
  mute: true,
  solo: true,
  muteGroup: true,
  toggle: true,
  momentary: true,
  set: true,
  tap: true,
  scene: true,
  page: false,
}

export const MIXER_BUTTON_KINDS = (Object.keys(IS_FOR_MIXER) as KeyKind[]).filter((kind) => IS_FOR_MIXER[kind])
