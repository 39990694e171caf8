import type { StreamDeckAction } from '../schemas/streamDeck'

export const MIXER_BUTTON_MAX = 8

/** What a button on the mixer's bank bar may do: everything that a Stream Deck key can but being blank or turning its own pages. */
export const MIXER_BUTTON_KINDS = [
  'mute',
  'solo',
  'muteGroup',
  'toggle',
  'momentary',
  'set',
  'tap',
  'scene',
] as const satisfies readonly StreamDeckAction['kind'][]
