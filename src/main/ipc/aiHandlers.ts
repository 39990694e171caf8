import type { AiApplyResult, AiReply, AiStatus } from '../../shared/ipc/records'
import { ok } from '../../shared/ipc/results'
import type { Answer, HandlersOf } from './handlers'

/** Conversations and proposals belong to the caller that began them. */
export interface Assistant {
  status(): Promise<AiStatus>
  setKey(key: string): Answer<AiStatus>
  clearKey(): Promise<AiStatus>
  ask(caller: string, conversation: string, text: string): Answer<AiReply>
  apply(caller: string, proposalId: string): Answer<AiApplyResult>
  undo(caller: string, proposalId: string): Answer<AiApplyResult>
  reset(caller: string, conversation: string): void
}

export const aiHandlers = (ai: Assistant, caller: () => string): HandlersOf<'ai'> => ({
  status: async () => ok(await ai.status()),
  setKey: (key) => ai.setKey(key),
  clearKey: async () => ok(await ai.clearKey()),
  ask: (conversation, text) => ai.ask(caller(), conversation, text),
  apply: (proposalId) => ai.apply(caller(), proposalId),
  undo: (proposalId) => ai.undo(caller(), proposalId),
  reset: (conversation) => ok(ai.reset(caller(), conversation)),
})
