import { IPC_CHANNELS } from '../../shared/ipc/operations'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { MeterPortLike } from '../services/MeterService'
import type { PageMessage, PageMessages } from './shell'

export interface MeterDeps {
  connection: { onSession(listener: (driver: ConsoleDriver | undefined) => void): void }
  meters: {
    attachDriver(driver: ConsoleDriver | undefined): void
    addPort(port: MeterPortLike): void
    setRate(fps: number): void
  }
  messages: PageMessages
  isTrustedSender(message: PageMessage): boolean
  /** Two connected ports: one for the meter service, one for a page. */
  createMessageChannel(): { port1: MeterPortLike; port2: unknown }
}

/** Gives each window that asks a port of its own, so that controls never queue behind meter frames. */
export function serveMeterPorts(deps: MeterDeps): void {
  const { connection, meters, messages, isTrustedSender, createMessageChannel } = deps
  connection.onSession((driver) => meters.attachDriver(driver))
  messages.on(IPC_CHANNELS.requestMeterPort, (message) => {
    if (!isTrustedSender(message)) return
    const { port1, port2 } = createMessageChannel()
    meters.addPort(port1)
    message.sender.postMessage(IPC_CHANNELS.meterPort, null, [port2])
  })
}
