import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { z } from 'zod'
import { type RouterBuffer, type RouterRoute, SILENT_DBFS } from '../../shared/domain/audioRouter'
import { errorText } from '../../shared/utils/errorText'
import type { CategoryLogger } from '../logging/Logger'

type HelperCommand =
  | { cmd: 'devices' | 'stop' }
  | { cmd: 'start'; interface: string; madi: string; buffer: RouterBuffer; routes: readonly RouterRoute[] }
  | { cmd: 'routes'; routes: readonly RouterRoute[] }

const helperEventSchema = z.discriminatedUnion('event', [
  z.object({
    event: z.literal('devices'),
    devices: z.array(
      z.object({ uid: z.string(), name: z.string(), inputs: z.number(), outputs: z.number(), rate: z.number() }),
    ),
  }),
  z.object({
    event: z.literal('running'),
    rate: z.number(),
    buffer: z.number(),
    latencyMs: z.number(),
    /** Positions of the routes that the interfaces can't carry. */
    dropped: z.array(z.number()).default([]),
  }),
  z.object({
    event: z.literal('levels'),
    /** JSON has no minus infinity. */
    peaks: z.array(z.number().catch(SILENT_DBFS)),
  }),
  z.object({ event: z.literal('stopped') }),
  z.object({ event: z.literal('error'), message: z.string() }),
])

export type HelperEvent = z.infer<typeof helperEventSchema>

interface RouterHelperDeps {
  spawn(): ChildProcessWithoutNullStreams
  /** It stays as long as this holds. */
  isNeeded(): boolean
  onEvent(event: HelperEvent): void
  onExit(code: number | null): void
  /** It can't be run. */
  onFailure(message: string): void
  log: CategoryLogger
}

const IDLE_QUIT_MS = 60_000
const LOGGED_TEXT_MAX = 500

/** The program that moves the audio: it runs from the first command until it has had nothing to do for a while. */
export class RouterHelper {
  readonly #deps: RouterHelperDeps
  #child: ChildProcessWithoutNullStreams | undefined
  #idleTimer: NodeJS.Timeout | undefined

  constructor(deps: RouterHelperDeps) {
    this.#deps = deps
  }

  get isRunning(): boolean {
    return this.#child !== undefined
  }

  send(command: HelperCommand): void {
    this.#child ??= this.#launch()
    if (!this.#child) return
    this.#child.stdin.write(`${JSON.stringify(command)}\n`)
    clearTimeout(this.#idleTimer)
    this.#idleTimer = setTimeout(() => this.#deps.isNeeded() || this.quit(), IDLE_QUIT_MS).unref()
  }

  quit(): void {
    clearTimeout(this.#idleTimer)
    this.#child?.stdin.end('{"cmd":"quit"}\n')
    this.#child = undefined
  }

  #launch(): ChildProcessWithoutNullStreams | undefined {
    const { onExit, onFailure, log } = this.#deps
    const child = this.#spawn()
    if (!child) return undefined
    /** Whatever a helper that was let go still says or does no longer matters. */
    const whileHeld =
      <Args extends unknown[]>(listener: (...args: Args) => void) =>
      (...args: Args) => {
        if (child === this.#child) listener(...args)
      }
    const letGo = () => {
      this.#child = undefined
    }
    let text = ''
    child.stdout.setEncoding('utf8') // a letter may be cut between two chunks
    child.stdout.on(
      'data',
      whileHeld((chunk: string) => {
        const lines = (text + chunk).split('\n')
        text = lines.pop() ?? ''
        for (const line of lines) this.#read(line)
      }),
    )
    child.stderr.setEncoding('utf8')
    child.stderr.on('data', (chunk: string) =>
      log.debug('Audio router helper', { stderr: chunk.slice(0, LOGGED_TEXT_MAX) }),
    )
    child.stdin.on('error', () => {}) // it has ended, which it tells itself
    child.on(
      'exit',
      whileHeld((code: number | null) => {
        letGo()
        onExit(code)
      }),
    )
    child.on(
      'error',
      whileHeld((error: unknown) => {
        letGo()
        onFailure(errorText(error))
      }),
    )
    return child
  }

  /** Most of what keeps a program from running is told by its process, but one made for another processor throws. */
  #spawn(): ChildProcessWithoutNullStreams | undefined {
    try {
      return this.#deps.spawn()
    } catch (error) {
      this.#deps.onFailure(errorText(error))
      return undefined
    }
  }

  #read(line: string): void {
    const event = helperEventSchema.safeParse(parsed(line))
    if (event.success) this.#deps.onEvent(event.data)
  }
}

function parsed(line: string): unknown {
  try {
    return JSON.parse(line)
  } catch {
    return undefined // not for us
  }
}
