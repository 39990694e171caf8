import { expect, test } from 'vitest'
import { must, refusal } from '../services/testing/answers'
import { turnsDuring } from '../services/testing/turnsDuring'
import { assistantAtDesk } from './testing/assistantAtDesk'
import { type Answer, calls, says } from './testing/FakeClaude'

const GAINS = { 'ch.1/name': 'Kick', 'ch.1/preamp.gain': 20, 'ch.2/preamp.gain': 10 } as const

const toMinus = (value: string): Answer =>
  calls([
    'propose_changes',
    { summary: 'Gains down', changes: [1, 2].map((n) => ({ key: `ch.${n}/preamp.gain`, value })) },
  ])

test('a request becomes a card, which changes the console once it is applied, and back when it is undone', async () => {
  const { ai, claude, held } = assistantAtDesk(GAINS)
  claude.answers.push(
    calls(['find_params', { pattern: 'ch.*/preamp.gain' }], ['find_params', { pattern: 'ch.9/nothing' }]),
    toMinus('-2.5'),
    says('Review them.'),
  )
  const { text, proposal } = must(await ai.ask('renderer', 'c', 'gains on 1 and 2 to −2.5'))
  expect(text).toBe('Review them.')
  expect(proposal).toMatchObject({
    summary: 'Gains down',
    rows: [
      { label: 'CH 1 · Kick · preamp.gain', from: '20', to: '-2.5' },
      { label: 'CH 2 · preamp.gain', from: '10', to: '-2.5' },
    ],
    total: 2,
  })
  const [first, second] = claude.requests
  expect(second?.system).toEqual(first?.system)
  expect(second?.messages.at(-1)).toEqual({
    role: 'user',
    content: [
      { type: 'tool_result', tool_use_id: 'call-0', content: 'ch.1/preamp.gain = 20\nch.2/preamp.gain = 10' },
      { type: 'tool_result', tool_use_id: 'call-1', content: expect.stringMatching(/^No param/), is_error: true },
    ],
  })

  const gains = () => [held.get('ch.1/preamp.gain'), held.get('ch.2/preamp.gain')]
  expect(gains()).toEqual([20, 10])
  held.set('ch.2/preamp.gain', 12) // somebody turns it meanwhile
  const id = proposal?.id ?? ''
  expect(must(await ai.apply('renderer', id))).toEqual({ applied: 2 })
  expect(gains()).toEqual([-2.5, -2.5])
  expect(refusal(await ai.apply('renderer', id))).toBe('CONFLICT Already applied')
  expect(must(await ai.undo('renderer', id))).toEqual({ applied: 2 })
  expect(gains()).toEqual([20, 12])
  expect(refusal(await ai.undo('renderer', id))).toBe('NOT_FOUND Nothing to undo')
})

const halfACall = calls(['find_params', {}]).content

test.each<[string, Answer | { status?: number; apiMessage?: string }, string]>([
  ['a refusal', says('', 'refusal'), 'Claude declined that request.'],
  ['a refusal within a call', { content: halfACall, stop_reason: 'refusal' }, 'Claude declined that request.'],
  ['an empty answer', says(''), 'Done.'],
  ['a long answer', says('It is', 'max_tokens'), 'It is'],
  [
    'nothing but a cut-off call',
    { content: halfACall, stop_reason: 'max_tokens' },
    'INTERNAL Claude’s answer was cut off: try a smaller request',
  ],
  [
    'a broken call',
    { content: halfACall, stop_reason: 'schema_enforcement_failed' },
    'INTERNAL Claude’s answer was cut off: try a smaller request',
  ],
  ['a withdrawn key', { status: 401 }, 'PERMISSION_DENIED The Claude API key was refused: check it in Settings → AI'],
  ['too many requests', { status: 429 }, 'TIMEOUT Claude is busy (rate limit): try again in a moment'],
  ['a full service', { status: 529, apiMessage: 'Overloaded' }, 'INTERNAL Couldn’t reach Claude: Overloaded'],
])('%s ends in a sentence, and the next question works', async (_, ending, sentence) => {
  const { ai, claude } = assistantAtDesk(GAINS)
  const ask = async () => {
    const reply = await ai.ask('renderer', 'c', 'gains down')
    return reply.ok ? reply.value.text : refusal(reply)
  }
  claude.answers.push(says('Which ones?'))
  await ask()
  if ('content' in ending) claude.answers.push(ending)
  else claude.failure = Object.assign(new Error('429 {"type":"error"}'), ending)
  expect(await ask()).toBe(sentence)
  claude.answers.push(says('Here you are.'))
  expect(await ask()).toBe('Here you are.')
})

test('an assistant that never stops looking is stopped', async () => {
  const { ai, claude } = assistantAtDesk(GAINS)
  claude.answers.push(...Array.from({ length: 9 }, () => calls(['find_params', { pattern: '/fader' }])))
  const { text } = must(await ai.ask('renderer', 'c', 'gains down'))
  expect(text).toBe('That needed too many steps: try asking for less at once.')
  expect(claude.requests).toHaveLength(8)
})

test('between the things that the assistant looks up at once, faders have their turn', async () => {
  const { ai, claude } = assistantAtDesk(GAINS)
  claude.answers.push(calls(...Array.from({ length: 50 }, () => ['find_params', { pattern: '*/*' }] as const)))
  expect(await turnsDuring(ai.ask('renderer', 'c', 'gains down'))).toBeGreaterThanOrEqual(50)
})

test('callers and conversations are kept apart, and a long one starts afresh', async () => {
  const { ai, claude } = assistantAtDesk(GAINS)
  const heard = () => claude.requests.at(-1)?.messages.length
  await ai.ask('tablet A|b', 'c', 'one')
  await ai.ask('tablet A', 'b|c', 'two')
  expect(heard()).toBe(1)
  const [first, again] = await Promise.all([ai.ask('tablet A', 'b|c', 'three'), ai.ask('tablet A', 'b|c', 'four')])
  expect([refusal(first), refusal(again)]).toEqual([
    undefined,
    'CONFLICT Claude is still answering the last request in this conversation',
  ])
  for (let asked = 2; asked < 41; asked++) await ai.ask('tablet A', 'b|c', 'more')
  expect(heard()).toBe(81)
  await ai.ask('tablet A', 'b|c', 'more')
  expect(heard()).toBe(1)
  ai.reset('tablet A', 'b|c')
  await ai.ask('tablet A', 'b|c', 'more')
  expect(heard()).toBe(1)
})

test.each([
  ['no key', { key: undefined }, 'hello', 'VALIDATION Add a Claude API key in Settings → AI on the Mac first'],
  ['no console', {}, 'hello', 'NOT_CONNECTED Connect to a console first: the AI works with what the console has'],
])('%s: the engineer is told what to do', async (_, state, text, told) => {
  const desk = Object.assign(assistantAtDesk({}), state)
  expect(refusal(await desk.ai.ask('renderer', 'c', text))).toBe(told)
})

test('only a key that the service accepts takes the place of the old one', async () => {
  const desk = assistantAtDesk(GAINS)
  const key = `sk-ant-${'x'.repeat(20)}`
  expect(refusal(await desk.ai.setKey('password'))).toMatch(/^VALIDATION That doesn’t look like a Claude API key/)
  desk.keyStatus = 403
  expect(refusal(await desk.ai.setKey(key))).toBe('PERMISSION_DENIED Anthropic refused that key')
  desk.keyStatus = 500
  expect(refusal(await desk.ai.setKey(key))).toBe('INTERNAL Couldn’t check the key: No')
  expect(desk.key).toBe('old')
  desk.keyStatus = 200
  expect(must(await desk.ai.setKey(` ${key}\n`))).toMatchObject({ configured: true })
  expect(desk.key).toBe(key)
  expect(await desk.ai.clearKey()).toMatchObject({ configured: false })
})
