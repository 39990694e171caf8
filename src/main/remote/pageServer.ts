import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'
import { extname, join, sep } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { createGzip, gzip } from 'node:zlib'
import type { HostKind } from '../../shared/ipc/tabletProtocol'
import type { CategoryLogger } from '../logging/Logger'
import type { TabletSocket } from './TabletSocket'
import { MANIFEST, tabletIndexHtml } from './tabletPage'

interface PageServerDeps {
  /** The built pages. */
  rendererDir: string
  hostKind: HostKind
  isOwnHost(host: string | undefined): boolean
  /** The message that a tablet has been told to fetch from that path, over this connection. */
  parcelFor(path: string, connection: Socket): ReturnType<TabletSocket['parcelFor']>
  log: CategoryLogger
}

/** Serves the application's own pages to tablets, and what is too large for their sockets; nothing else of this computer. */
export function createPageServer(deps: PageServerDeps): RequestListener {
  const { rendererDir, hostKind, isOwnHost, parcelFor, log } = deps
  let page: Promise<Buffer> | undefined

  /** Kept once it has been read. */
  const tabletPage = () => {
    page ??= readFile(join(rendererDir, 'index.html'), 'utf8')
      .then((html) => Buffer.from(tabletIndexHtml(html, hostKind)))
      .catch((error) => {
        page = undefined
        throw error
      })
    return page
  }

  /** Once for all tablets. A release never changes what lies under a name there. */
  const compressed = new Map<string, Promise<Buffer>>()
  const compressedAsset = (file: string) => {
    const known = compressed.get(file)
    if (known) return known
    const body = readFile(file).then((code) => promisify(gzip)(code))
    compressed.set(file, body)
    body.catch(() => compressed.delete(file))
    return body
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    // Browsers wait for an answer before they ask again. Whoever doesn't could have thousands of files opened at once.
    if (!response.socket) return request.socket.destroy()
    for (const [name, value] of Object.entries(EVERY_RESPONSE)) response.setHeader(name, value)
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      return response.writeHead(405, { Allow: 'GET, HEAD' }).end()
    }
    if (!isOwnHost(request.headers.host)) {
      const hint = `Open Corvane at an address shown in Settings → Tablets on the ${hostKind}.\n`
      return response.writeHead(421, { 'Content-Type': 'text/plain; charset=utf-8' }).end(hint)
    }
    const steps = pathSteps(request.url)
    if (!steps) return response.writeHead(400).end()
    const path = steps.join('/')
    if (path === 'manifest.webmanifest') {
      return response.writeHead(200, headersFor(path)).end(JSON.stringify(MANIFEST))
    }

    const parcel = request.method === 'GET' && parcelFor(`/${path}`, request.socket)
    if (parcel) {
      response.writeHead(200, PARCEL_HEADERS)
      return pipeline(Readable.from(parcel.pieces), createGzip(LARGE_PIECES), response).then(parcel.onFetched, () => {})
    }

    const isPage = path === '' || path === 'index.html'
    const file = isPage
      ? undefined
      : await findFile(rendererDir, path === 'apple-touch-icon.png' ? ['icon.png'] : steps)
    if (file && SHRINKING_ASSET.test(path) && /\bgzip\b/.test(`${request.headers['accept-encoding']}`)) {
      const body = await compressedAsset(file.path)
      const headers = { 'Content-Encoding': 'gzip', 'Content-Length': body.length, Vary: 'Accept-Encoding' }
      return response.writeHead(200, { ...headersFor(path), ...headers }).end(body)
    }
    if (file) {
      const headers = { ...headersFor(path), ETag: file.version }
      // Browsers ask for the icon several times a visit.
      if (request.headers['if-none-match'] === file.version) return response.writeHead(304, headers).end()
      response.writeHead(200, headers)
      return request.method === 'HEAD' ? response.end() : send(file.path, response)
    }
    // What has no extension is a place in the application, asked for again by a reload.
    if (!isPage && extname(path)) return response.writeHead(404).end()
    const body = await tabletPage()
    return response.writeHead(200, { ...headersFor('index.html'), 'Content-Length': body.length }).end(body)
  }

  return (request, response) => {
    answer(request, response).catch((err) => {
      log.warn('Tablet remote: request failed', { path: request.url, err })
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  }
}

const EVERY_RESPONSE = {
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'X-Frame-Options': 'DENY',
}

const PARCEL_HEADERS = {
  'Content-Type': 'application/json',
  'Content-Encoding': 'gzip',
  'Cache-Control': 'no-store',
}
/** Large pieces: each costs the main process a turn, while the compressing itself costs it nothing. */
const LARGE_PIECES = { chunkSize: 256 * 1024 }

const MIME: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.webmanifest': 'application/manifest+json',
}

const SHRINKING_ASSET = /^assets\/.*\.(js|mjs|css|json|svg)$/i

/** The names of files under "assets" change with their contents. */
const headersFor = (path: string) => ({
  'Content-Type': MIME[extname(path).toLowerCase()] ?? 'application/octet-stream',
  'Cache-Control': path.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
})

/** The decoded names on the way to what is asked for; none for a path that can't be decoded. */
function pathSteps(target = '/'): string[] | undefined {
  try {
    return new URL(target, 'http://localhost').pathname.slice(1).split('/').map(decodeURIComponent)
  } catch {
    return undefined
  }
}

async function findFile(folder: string, steps: readonly string[]) {
  // A separator that was hidden in a name would lead out of the folder.
  if (steps.some((step) => /[/\\\0]/.test(step))) return undefined
  const path = join(folder, ...steps)
  if (!path.startsWith(join(folder, sep))) return undefined
  const found = await stat(path).catch(() => undefined)
  return found?.isFile() ? { path, version: `"${found.size}-${found.mtimeMs}"` } : undefined
}

/** A tablet that leaves meanwhile is no failure, and a file that can't be read on has already begun to go out. */
const send = (file: string, response: ServerResponse) => pipeline(createReadStream(file), response).catch(() => {})
