import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import type { MessageCreateParamsNonStreaming } from '@anthropic-ai/sdk/resources/beta/messages'
import { FakeClaude } from '../src/main/ai/testing/FakeClaude'

/** The only key that it accepts. */
export const GOOD_KEY = 'sk-ant-the-good-key-of-these-tests'

/** The assistant's messages service on this computer, for the real client: `ANTHROPIC_BASE_URL` leads it there. */
export async function startMessagesService() {
  const claude = new FakeClaude()
  const state = { isSilent: false, failure: undefined as number | undefined }
  const server = createServer(async (request, response) => {
    const answer = (status: number, body: object) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
    const refuse = (status: number, message: string) =>
      answer(status, { type: 'error', error: { type: 'error', message } })
    if (state.isSilent) return undefined
    if (state.failure) return refuse(state.failure, 'This is what a test asked for')
    if (request.headers.authorization !== `Bearer ${GOOD_KEY}`) return refuse(401, 'invalid key')
    if (request.url?.startsWith('/v1/models/')) return answer(200, { type: 'model', id: request.url.slice(11) })
    try {
      return answer(200, claude.answer((await json(request)) as MessageCreateParamsNonStreaming))
    } catch (error) {
      const { status = 500, message } = error as Error & { status?: number }
      return refuse(status, message)
    }
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return Object.assign(state, {
    claude,
    address: `http://127.0.0.1:${port}`,
    stop() {
      server.closeAllConnections()
      server.close()
    },
  })
}
