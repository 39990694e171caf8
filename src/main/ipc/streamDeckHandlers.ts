/*
 * Passes the pages' calls on to the `streamDeck` service, and wraps in ok() what that gives as
 * plain values.
 */
import { ok } from '../../shared/ipc/results'
import type { StreamDeckConfig, StreamDeckStatus } from '../../shared/schemas/streamDeck'
import type { HandlersOf } from './handlers'

export interface StreamDeckDeps {
  streamDeck: Pick<HandlersOf<'streamDeck'>, 'setConfig' | 'press' | 'onStatus' | 'onRefused'> & {
    getStatus(): StreamDeckStatus
    getConfig(): StreamDeckConfig
    showPage(page: number): Promise<void>
  }
}

export const streamDeckHandlers = ({ streamDeck }: StreamDeckDeps): HandlersOf<'streamDeck'> => ({
  // Status and configuration go out in one answer, so a page needs no second request.
  get: () => ok({ status: streamDeck.getStatus(), config: streamDeck.getConfig() }),
  setConfig: (config) => streamDeck.setConfig(config),
  press: (index) => streamDeck.press(index),
  // If `showPage` rejects, so does this, and registerIpc answers with a failure.
  showPage: async (page) => ok(await streamDeck.showPage(page)),
  onStatus: (emit) => streamDeck.onStatus(emit),
  onRefused: (emit) => streamDeck.onRefused(emit),
})
