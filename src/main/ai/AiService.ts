import { setImmediate as letFadersThrough } from 'node:timers/promises'
import type {
  BetaContentBlock,
  BetaMessage,
  BetaMessageParam,
  BetaToolResultBlockParam,
} from '@anthropic-ai/sdk/resources/beta/messages'
import type { AiApplyResult, AiProposal, AiReply, AiStatus } from '../../shared/ipc/records'
import { fail, type IpcFailure, type IpcResult, ok } from '../../shared/ipc/results'
import type { HostKind } from '../../shared/ipc/tabletProtocol'
import type { AiKeyStore } from './AiKeyStore'
import { buildCatalog, visible } from './catalog'
import { AI_MODEL, type AiClient, reasonOf, statusOf } from './claudeClient'
import { type Asking, Proposals, type ProposalsDeps } from './Proposals'
import { SYSTEM_RULES } from './systemRules'
import { ACTION_TOOLS, TOOLS } from './toolDefinitions'
import { createTools, type ToolDeps } from './tools'

const KEY_PREFIX = 'sk-ant-'
const KEY_FORM = new RegExp(`^${KEY_PREFIX}[A-Za-z0-9_-]{20,}$`)
const PROMPT_MAX = 4000
const MAX_TOOL_ROUNDS = 8
/** The whole conversation goes out with every question, and costs each time. */
const MAX_MESSAGES = 80
/** A page that was left never says so. */
const KEPT_PER_CALLER = 10

export interface AiServiceDeps extends ProposalsDeps, ToolDeps {
  keys: Pick<AiKeyStore, 'get' | 'set' | 'clear'>
  makeClient(key: string): AiClient
  /** Fails with the service's status when it doesn't accept the key. */
  verifyKey(key: string): Promise<void>
  hostKind: HostKind
}

interface Conversation {
  /** As the service wants them back: its own answers exactly as they came. */
  messages: BetaMessageParam[]
  isBusy: boolean
}

/** Plain English becomes a proposal, and only the engineer's yes a change. */
export class AiService {
  readonly #deps: AiServiceDeps
  readonly #proposals: Proposals
  readonly #runTool: ReturnType<typeof createTools>
  /** By caller, then by the name that the page gave: one caller's names say nothing about another's. */
  readonly #conversations = new Map<string, Map<string, Conversation>>()
  #client: { key: string; chat: AiClient } | undefined

  constructor(deps: AiServiceDeps) {
    this.#deps = deps
    this.#proposals = new Proposals(deps)
    this.#runTool = createTools(deps, this.#proposals)
  }

  async status(): Promise<AiStatus> {
    return { configured: (await this.#deps.keys.get()) !== undefined, model: AI_MODEL }
  }

  /** Only a key that the service accepts takes the place of the old one. */
  async setKey(given: string): Promise<IpcResult<AiStatus>> {
    const { keys, verifyKey, log } = this.#deps
    const key = given.trim()
    if (!KEY_FORM.test(key))
      return fail('VALIDATION', `That doesn’t look like a Claude API key (they start with ${KEY_PREFIX})`)
    try {
      await verifyKey(key)
    } catch (err) {
      const status = statusOf(err)
      if (status === 401 || status === 403) return fail('PERMISSION_DENIED', 'Anthropic refused that key')
      return fail('INTERNAL', `Couldn’t check the key: ${reasonOf(err)}`)
    }
    await keys.set(key)
    log.info('Claude API key saved')
    return ok(await this.status())
  }

  async clearKey(): Promise<AiStatus> {
    await this.#deps.keys.clear()
    this.#client = undefined
    this.#conversations.clear()
    this.#deps.log.info('Claude API key removed')
    return this.status()
  }

  async ask(caller: string, conversationId: string, text: string): Promise<IpcResult<AiReply>> {
    const { descriptors, hostKind, scenesLoaded } = this.#deps
    // The desk and its scene of this moment.
    const serial = this.#deps.serial()
    const asking: Asking = { caller, descriptors: descriptors(), serial, scenesLoaded: scenesLoaded(serial) }
    const client = await this.#chat()
    if (!client) return fail('VALIDATION', `Add a Claude API key in Settings → AI on the ${hostKind} first`)
    if (asking.descriptors.length === 0)
      return fail('NOT_CONNECTED', 'Connect to a console first: the AI works with what the console has')
    const prompt = text.trim().slice(0, PROMPT_MAX)
    if (!prompt) return fail('VALIDATION', 'Type what you want to change')
    const conversation = this.#conversation(caller, conversationId)
    if (conversation.isBusy) return fail('CONFLICT', 'Claude is still answering the last request in this conversation')

    conversation.isBusy = true
    if (conversation.messages.length > MAX_MESSAGES) conversation.messages = []
    conversation.messages.push({ role: 'user', content: prompt })
    try {
      const reply = await this.#converse(client, conversation.messages, asking)
      if (!reply.ok || !canGoOn(conversation.messages)) conversation.messages = []
      return reply
    } catch (err) {
      conversation.messages = []
      this.#deps.log.warn('AI request failed', { err })
      return requestFailure(err)
    } finally {
      conversation.isBusy = false
    }
  }

  apply(caller: string, proposalId: string): Promise<IpcResult<AiApplyResult>> {
    return this.#proposals.apply(caller, proposalId)
  }

  undo(caller: string, proposalId: string): Promise<IpcResult<AiApplyResult>> {
    return this.#proposals.undo(caller, proposalId)
  }

  reset(caller: string, conversationId: string): void {
    this.#conversations.get(caller)?.delete(conversationId)
  }

  async #chat(): Promise<AiClient | undefined> {
    const { keys, makeClient } = this.#deps
    const key = await keys.get()
    if (key === undefined) return undefined
    if (this.#client?.key !== key) this.#client = { key, chat: makeClient(key) }
    return this.#client.chat
  }

  #conversation(caller: string, id: string): Conversation {
    const own = this.#conversations.get(caller) ?? new Map<string, Conversation>()
    this.#conversations.set(caller, own)
    const conversation = own.get(id) ?? { messages: [], isBusy: false }
    own.delete(id) // what is still talked in becomes the newest
    own.set(id, conversation)
    for (const old of [...own.keys()].slice(0, -KEPT_PER_CALLER)) own.delete(old)
    return conversation
  }

  /** Answers the assistant's look-ups until it has nothing more to ask. */
  async #converse(client: AiClient, messages: BetaMessageParam[], asking: Asking): Promise<IpcResult<AiReply>> {
    let proposal: AiProposal | undefined
    const reply = (text: string) =>
      ok({ text, ...(proposal && { proposal }), kept: this.#proposals.kept(asking.caller) })
    for (let round = 0; round < MAX_TOOL_ROUNDS; round++) {
      const answer = await client.create(this.#request(messages, asking))
      messages.push({ role: 'assistant', content: answer.content })
      if (answer.stop_reason === 'refusal') return reply('Claude declined that request.')
      if (answer.stop_reason !== 'tool_use') {
        const text = textIn(answer.content)
        if (!text && isCutOff(answer)) return fail('INTERNAL', 'Claude’s answer was cut off: try a smaller request')
        return reply(text || (proposal ? 'Review the changes below.' : 'Done.'))
      }
      const results: BetaToolResultBlockParam[] = []
      for (const block of answer.content) {
        if (block.type !== 'tool_use') continue
        await letFadersThrough() // each may go through everything that the console has
        const result = await this.#runTool(block.name, block.input, asking)
        proposal = result.proposal ?? proposal
        results.push({
          type: 'tool_result',
          tool_use_id: block.id,
          content: result.text,
          ...(result.isError && { is_error: true }),
        })
      }
      messages.push({ role: 'user', content: results })
    }
    return reply('That needed too many steps: try asking for less at once.')
  }

  /** The rights are those of the moment: they may have changed since the last round. */
  #request(messages: BetaMessageParam[], { descriptors }: Asking) {
    const catalog = buildCatalog(visible(descriptors, this.#deps.policy()))
    return {
      model: AI_MODEL,
      max_tokens: 16_000,
      output_config: { effort: 'low' as const },
      betas: ['server-side-fallback-2026-07-01'],
      fallbacks: 'default' as const,
      system: [{ type: 'text' as const, text: SYSTEM_RULES + catalog, cache_control: { type: 'ephemeral' as const } }],
      tools: [...TOOLS, ...ACTION_TOOLS],
      messages,
    }
  }
}

const textIn = (content: readonly BetaContentBlock[]): string =>
  content
    .flatMap((block) => (block.type === 'text' ? [block.text] : []))
    .join('\n')
    .trim()

const isCutOff = ({ stop_reason }: BetaMessage) => stop_reason !== 'end_turn' && stop_reason !== 'stop_sequence'

/** The service refuses every further question after an empty answer, or after a call of a tool that has no result. */
function canGoOn(messages: readonly BetaMessageParam[]): boolean {
  const last = messages.at(-1)
  if (last?.role !== 'assistant' || typeof last.content === 'string') return true
  const isEmpty = (text: string) => text.trim() === ''
  return (
    last.content.some((block) => block.type === 'text') &&
    !last.content.some((block) => block.type === 'tool_use' || (block.type === 'text' && isEmpty(block.text)))
  )
}

function requestFailure(error: unknown): IpcFailure {
  switch (statusOf(error)) {
    case 401:
      return fail('PERMISSION_DENIED', 'The Claude API key was refused: check it in Settings → AI')
    case 429:
      return fail('TIMEOUT', 'Claude is busy (rate limit): try again in a moment')
    default:
      return fail('INTERNAL', `Couldn’t reach Claude: ${reasonOf(error)}`)
  }
}
