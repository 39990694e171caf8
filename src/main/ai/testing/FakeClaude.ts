/*
 * Plays a scripted messages service in memory. Answers built with says or calls wait in a queue;
 * each request is recorded, checked as a conversation and then given the next answer. A malformed
 * history is thrown back with status 400, so a caller that builds one fails at that very turn.
 */
import type {
  BetaContentBlockParam,
  BetaMessageParam,
  BetaStopReason,
  MessageCreateParamsNonStreaming,
} from '@anthropic-ai/sdk/resources/beta/messages'

export interface Answer {
  content: BetaContentBlockParam[]
  stop_reason: BetaStopReason
}

export const says = (text: string, stop_reason: BetaStopReason = 'end_turn'): Answer => ({
  content: text ? [{ type: 'text', text }] : [],
  stop_reason,
})

/** Calls tools, each with its input. */
export const calls = (...tools: (readonly [name: string, input: object])[]): Answer => ({
  content: tools.map(([name, input], at) => ({ type: 'tool_use', id: `call-${at}`, name, input })),
  stop_reason: 'tool_use',
})

/** Plays the messages service: it gives its answers in order, and refuses a conversation as the real one does. */
export class FakeClaude {
  /** As they came in. */
  readonly requests: MessageCreateParamsNonStreaming[] = []
  /**
   * Taken from the front; once it is empty, each request gets a plain "Hello.".
   */
  readonly answers: Answer[] = []
  /** In place of the next answer. */
  failure: Error | undefined

  answer(request: MessageCreateParamsNonStreaming) {
    // A copy, because a caller that goes on adding to the same messages array would change the
    // record. It is kept even if the request then fails.
    this.requests.push(structuredClone(request))
    const { failure } = this
    // Cleared before the throw, so one failure hits one request and uses up no answer.
    this.failure = undefined
    if (failure) throw failure
    const problem = problemOf(request.messages)
    if (problem) throw Object.assign(new Error(problem), { status: 400 })
    const { content, stop_reason } = this.answers.shift() ?? says('Hello.')
    return { id: 'msg', type: 'message', role: 'assistant', model: request.model, content, stop_reason }
  }

  /** What the tools have told in answer to the calls before the latest request. */
  get toolResults() {
    const last = this.requests.at(-1)?.messages.at(-1)
    return blocksOf(last).flatMap((block) => (block.type === 'tool_result' ? [block] : []))
  }
}

function problemOf(messages: readonly BetaMessageParam[]): string | undefined {
  if (messages[0]?.role !== 'user') return 'messages: the first one must be the user’s'
  for (const [at, message] of messages.entries()) {
    const blocks = blocksOf(message)
    if (blocks.length === 0) return `messages.${at}: must have non-empty content`
    if (blocks.some((block) => block.type === 'text' && !block.text.trim())) return `messages.${at}: empty text`
    const called = blocks.flatMap((block) => (block.type === 'tool_use' ? [block.id] : []))
    const answered = blocksOf(messages[at + 1]).flatMap((block) =>
      block.type === 'tool_result' ? [block.tool_use_id] : [],
    )
    // Ids must match in order: call-0 and call-1 need their two results in the very next message.
    // A call in the last message fails, and so does a result that the message before it didn't
    // call for.
    if (called.join() !== answered.join()) return `messages.${at}: tool_use without its tool_result`
  }
  return undefined
}

function blocksOf(message: BetaMessageParam | undefined): BetaContentBlockParam[] {
  const content = message?.content ?? []
  return typeof content === 'string' ? [{ type: 'text', text: content }] : (content as BetaContentBlockParam[])
}
