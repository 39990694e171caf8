import type { MeterListener } from '../shared/ipc/api'
import type { Unsubscribe } from '../shared/ipc/results'

interface PortRequest {
  onMessage: MeterListener
  port?: MessagePort
  isOver: boolean
}

/**
 * Ports arrive in the order in which they were asked for. Each goes to the oldest request, also when that one has
 * been given up: its port must be closed, or the main process would feed it for ever.
 */
export function meterPorts(askForPort: () => void) {
  const waiting: PortRequest[] = []
  const open = new Set<MessagePort>()
  let isInSight = true

  return {
    connect(onMessage: MeterListener): Unsubscribe {
      const request: PortRequest = { onMessage, isOver: false }
      waiting.push(request)
      askForPort()
      return () => {
        request.isOver = true
        if (!request.port) return
        open.delete(request.port)
        request.port.close()
      }
    },

    watch(isShown: boolean): void {
      isInSight = isShown
      for (const port of open) port.postMessage(isInSight)
    },

    arrive(port: MessagePort): void {
      const request = waiting.shift()
      if (!request || request.isOver) {
        port.close()
        return
      }
      request.port = port
      open.add(port)
      if (!isInSight) port.postMessage(false)
      port.onmessage = ({ data }) => {
        if (!request.isOver) request.onMessage(data)
      }
    },
  }
}
