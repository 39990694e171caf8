import { once } from 'node:events'
import { createServer, type IncomingMessage, type RequestListener } from 'node:http'
import { WebSocketServer } from 'ws'
import { REMOTE_WS_PATH } from '../../shared/ipc/tabletProtocol'
import type { CategoryLogger } from '../logging/Logger'
import { TabletSocket } from './TabletSocket'
import { UnpairedConnections } from './UnpairedConnections'

const MAX_MESSAGE = 4 * 1024 * 1024
/** Many more than tablets need. Without a limit, anybody on the network could use up the files that the computer may open. */
const MAX_CONNECTIONS = 500
/** Who asks for a page and doesn't read it. */
const MAX_SILENCE_MS = 30_000
/** Who connects and doesn't finish asking for anything. */
const MAX_ASKING_MS = 10_000
/** A tablet that is switched off doesn't say so. */
const CHECK_AFTER_MS = 300_000

interface TabletListenerDeps {
  port: number
  bindHost: string
  servePage: RequestListener
  isOwnHost(host: string | undefined): boolean
  onTablet(socket: TabletSocket): void
  warnOfStranger: CategoryLogger['warn']
  log: CategoryLogger
}

/** Listens for browsers. Yields what ends that, which is done when the last of them has gone. */
export async function listenForTablets(deps: TabletListenerDeps): Promise<() => Promise<void>> {
  const { port, bindHost, servePage, isOwnHost, onTablet, warnOfStranger, log } = deps
  const strangers = new UnpairedConnections()
  const limits = { headersTimeout: MAX_ASKING_MS, requestTimeout: MAX_ASKING_MS, connectionsCheckingInterval: 1000 }
  const http = createServer({ keepAlive: true, keepAliveInitialDelay: CHECK_AFTER_MS, ...limits }, servePage)
  http.on('connection', (connection) => strangers.admit(connection))
  http.maxConnections = MAX_CONNECTIONS
  http.timeout = MAX_SILENCE_MS
  const sockets = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: MAX_MESSAGE,
    // iPads hang up at compressed messages. What is large enough to need it goes another way.
    perMessageDeflate: false,
    // One message a turn: a tablet that talks without end would have everybody's faders wait until it has been heard.
    allowSynchronousEvents: false,
  })

  http.on('upgrade', (request, connection, head) => {
    const reason = refusalOf(request, isOwnHost)
    if (reason) {
      const { origin, host } = request.headers
      warnOfStranger('Tablet connection refused', { reason, origin, host })
      connection.on('error', () => {})
      connection.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n', () => connection.destroy())
      return
    }
    const { socket } = request
    sockets.handleUpgrade(request, connection, head, (ws) =>
      onTablet(new TabletSocket(ws, socket, { log, letIn: (known) => strangers.letIn(known) })),
    )
  })

  http.listen(port, bindHost)
  await once(http, 'listening')
  http.on('error', (err) => log.warn('Tablet remote server error', { err }))

  return () => {
    sockets.close()
    const closed = new Promise<void>((resolve) => http.close(() => resolve()))
    http.closeAllConnections()
    return closed
  }
}

/** Any page in a browser on this network can try to open a socket here: only our own may. */
function refusalOf(
  { url = '', headers: { host, origin } }: IncomingMessage,
  isOwnHost: TabletListenerDeps['isOwnHost'],
): 'path' | 'host' | 'origin' | undefined {
  if (url.split('?')[0] !== REMOTE_WS_PATH) return 'path'
  if (!isOwnHost(host)) return 'host'
  if (origin !== `http://${host}` && origin !== `https://${host}`) return 'origin'
  return undefined
}
