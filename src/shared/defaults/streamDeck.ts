import { stripId } from '../domain/entities'
import type { StreamDeckAction, StreamDeckConfig, StreamDeckKey, StreamDeckPage } from '../schemas/streamDeck'

/** What a device with this many keys does until the user saves a configuration of their own. */
export function defaultStreamDeckConfig(keyCount = 15): StreamDeckConfig {
  const page = (name: string, keys: StreamDeckKey[]) => deckPage(name, keyCount, keys)
  return {
    enabled: true,
    brightness: 70,
    pages: [
      page(
        'Channel mutes',
        keysFor(40, (index) => ({ kind: 'mute', strip: stripId('ch', index) })),
      ),
      page(
        'DCA mutes',
        keysFor(16, (index) => ({ kind: 'mute', strip: stripId('dca', index) })),
      ),
      page(
        'Mute groups',
        keysFor(8, (group) => ({ kind: 'muteGroup', group })),
      ),
      page('Scenes', [
        { label: 'PREV', action: { kind: 'scene', command: 'prev' } },
        { label: 'GO', color: '#1e8e3e', action: { kind: 'scene', command: 'go' } },
        { label: 'NEXT', action: { kind: 'scene', command: 'next' } },
      ]),
    ],
  }
}

/** Its last key leads on: nobody who plays the show could leave a page without one. */
export function deckPage(name: string, keyCount: number, keys: readonly StreamDeckKey[] = []): StreamDeckPage {
  const last = Math.max(1, keyCount - 1)
  return {
    name,
    keys: {
      ...Object.fromEntries(keys.slice(0, last).entries()),
      [last]: { label: 'NEXT PAGE', action: { kind: 'page', target: 'next' } },
    },
  }
}

function keysFor(count: number, action: (index: number) => StreamDeckAction): StreamDeckKey[] {
  return Array.from({ length: count }, (_, position) => ({ action: action(position + 1) }))
}
