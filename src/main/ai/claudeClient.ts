import type { BetaMessage, MessageCreateParamsNonStreaming } from '@anthropic-ai/sdk/resources/beta/messages'
import { errorText } from '../../shared/utils/errorText'

export const AI_MODEL = 'claude-opus-5-5'

/** What is used of the service: one question, one answer. */
export interface AiClient {
  create(request: MessageCreateParamsNonStreaming): Promise<BetaMessage>
}

export function createClaudeClient(key: string): AiClient {
  const connected = connect(key, { timeout: 90_000, maxRetries: 2 })
  return { create: async (request) => (await connected()).beta.messages.create(request) }
}

/** Fails with the service's status when it doesn't accept the key. */
export async function verifyClaudeKey(key: string): Promise<void> {
  const client = await connect(key, { timeout: 20_000, maxRetries: 1 })()
  await client.models.retrieve(AI_MODEL)
}

/** What the service has answered with, as far as it has answered. */
export const statusOf = (error: unknown): unknown => (error as { status?: unknown } | undefined)?.status

/** The service's own sentence, or why there is none: the client's errors are written for programmers. */
export function reasonOf(error: unknown): string {
  const { name, apiMessage } = error as { name?: string; apiMessage?: string | null }
  if (name === 'APIConnectionTimeoutError') return 'it didn’t answer in time'
  if (name === 'APIConnectionError') return 'is this computer connected to the internet?'
  return apiMessage || errorText(error)
}

/** The library is loaded when it is first needed: few engineers use the assistant, and everybody waits for the start. */
function connect(apiKey: string, limits: { timeout: number; maxRetries: number }) {
  const load = async () => {
    const { Anthropic } = await import('@anthropic-ai/sdk')
    // Its own log would tell the terminal what is asked.
    return new Anthropic({ apiKey, ...limits, logLevel: 'off' })
  }
  let client: ReturnType<typeof load> | undefined
  return () => {
    client ??= load()
    return client
  }
}
