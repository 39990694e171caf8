import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto'
import { DEVICE_NAME_MAX, type HostKind, type RemoteWelcome } from '../../shared/ipc/tabletProtocol'
import type { RemoteDevice } from '../../shared/schemas/remote'
import type { CategoryLogger } from '../logging/Logger'
import { type RemoteSettings, withoutDevice } from './RemoteSettings'
import type { TabletSocket } from './TabletSocket'

const PAIRING_TIMEOUT_MS = 120_000
const PAIR_ATTEMPTS_PER_10_MIN = 5
const PAIR_WINDOW_MS = 600_000
/** For all addresses together, which a stranger can change as he likes. */
const QUESTIONS_IN_VAIN_PER_10_MIN = 10
/** So long nobody else is asked about after a question that led to nothing. */
const PAUSE_MS = 10_000

/** A tablet that wants to connect for the first time. */
export interface PairingRequest {
  deviceName: string
  /** Four digits, which the tablet shows. */
  code: string
  address: string
}

export interface PairingDeskDeps {
  log: CategoryLogger
  /** Asks at the computer; the signal ends the question. */
  approve(request: PairingRequest, signal: AbortSignal): Promise<boolean>
  hostKind: HostKind
  settings: RemoteSettings
  welcome(device: RemoteDevice): RemoteWelcome
  /** The wall clock. */
  now(): number
}

/** Lets new tablets in: one at a time, each with the consent of whoever sits at the computer. */
export class PairingDesk {
  readonly #deps: PairingDeskDeps
  /** When each network address has asked. */
  readonly #attempts = new Map<string, number[]>()
  /** The questions of late that led to nothing, refused or left without an answer. */
  #inVain: { address: string; at: number }[] = []
  #isBusy = false

  constructor(deps: PairingDeskDeps) {
    this.#deps = deps
  }

  /** Yields the paired tablet; any other has been told why not, unless it has left. */
  async pair(socket: TabletSocket, deviceName: string): Promise<RemoteDevice | undefined> {
    const refusal = this.#refusalOf(socket.address) ?? (await this.#ask(socket, deviceName))
    if (refusal === undefined) return this.#admit(socket, deviceName)
    socket.deny(refusal)
    return undefined
  }

  #refusalOf(address: string): string | undefined {
    const now = performance.now()
    for (const [each, times] of this.#attempts) {
      const recent = times.filter((time) => now - time < PAIR_WINDOW_MS)
      if (recent.length > 0) this.#attempts.set(each, recent)
      else this.#attempts.delete(each)
    }
    const attempts = this.#attempts.get(address) ?? []
    if (attempts.length >= PAIR_ATTEMPTS_PER_10_MIN) {
      return 'Too many pairing attempts from this tablet. Wait a few minutes and try again.'
    }
    this.#attempts.set(address, [...attempts, now])

    this.#inVain = this.#inVain.filter(({ at }) => now - at < PAIR_WINDOW_MS)
    const last = this.#inVain.at(-1)
    if (this.#isBusy || (last && last.address !== address && now - last.at < PAUSE_MS)) {
      return `Another tablet is pairing with the ${this.#deps.hostKind}. Try again in a moment.`
    }
    return this.#inVain.length >= QUESTIONS_IN_VAIN_PER_10_MIN
      ? 'Too many pairing attempts. Wait a few minutes and try again.'
      : undefined
  }

  /** Yields why the tablet may not connect. */
  async #ask(socket: TabletSocket, deviceName: string): Promise<string | undefined> {
    const { approve, hostKind, log } = this.#deps
    const { address } = socket
    const code = String(randomInt(10_000)).padStart(4, '0')
    const ending = new AbortController()
    const { signal } = ending
    // Not every system can close the question: the answer to an old one must not hold up the next tablet.
    const ended = new Promise<false>((resolve) => signal.addEventListener('abort', () => resolve(false)))
    const timeout = setTimeout(() => ending.abort(), PAIRING_TIMEOUT_MS)
    socket.onEnd(() => ending.abort())

    this.#isBusy = true
    socket.send({ t: 'pairing', code })
    log.info('Tablet asking to pair', { device: deviceName, address })
    let isAllowed = false
    try {
      isAllowed = await Promise.race([approve({ deviceName, code, address }, signal), ended])
    } catch (err) {
      log.warn('Pairing approval failed', { err })
    }
    clearTimeout(timeout)
    this.#isBusy = false

    if (isAllowed && !signal.aborted) return undefined
    this.#inVain.push({ address, at: performance.now() })
    log.info('Tablet pairing refused', { device: deviceName })
    return signal.aborted
      ? `Nobody approved the pairing on the ${hostKind} in time.`
      : `The ${hostKind} refused the pairing.`
  }

  async #admit(socket: TabletSocket, deviceName: string): Promise<RemoteDevice | undefined> {
    const { hostKind, log, now, settings, welcome } = this.#deps
    const token = randomBytes(32).toString('base64url')
    const paired = { id: randomUUID(), tokenHash: hashToken(token), pairedAt: now() }
    try {
      await settings.change((config) => {
        const name = uniqueDeviceName(deviceName, config.devices)
        return { ...config, devices: [...config.devices, { ...paired, name }] }
      })
    } catch (err) {
      log.error('Could not save the paired tablet', { err })
      socket.deny(`The ${hostKind} could not save the pairing. Try again.`)
      return undefined
    }

    const device = settings.device(paired.id)
    if (!device || !socket.isOpen) {
      log.info('Tablet left before pairing finished', { device: deviceName })
      settings.note(withoutDevice(paired.id))
      return undefined
    }
    log.info('Tablet paired', { device: device.name, address: socket.address })
    socket.send({ t: 'paired', token, ...welcome(device) })
    return device
  }
}

/** All that is kept of a token. */
export const hashToken = (token: string): string => createHash('sha256').update(token).digest('hex')

/** Browsers suggest "iPad" to every iPad; the log, the settings and the assistant tell tablets apart by their names. */
export function uniqueDeviceName(name: string, others: readonly RemoteDevice[]): string {
  const taken = new Set(others.map((device) => device.name))
  let unique = name
  for (let count = 2; taken.has(unique); count++) {
    const suffix = ` ${count}`
    unique = name.slice(0, DEVICE_NAME_MAX - suffix.length).trimEnd() + suffix
  }
  return unique
}
