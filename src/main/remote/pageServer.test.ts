/*
 * Starts one page server on a free loopback port, over a temporary folder with a page, an icon and
 * a script, and asks it for things as browsers and less polite clients would. All tests share that
 * server and folder and only read from them, so their order doesn't matter. Most go through a
 * helper that sends path and Host header exactly as given; those about caching and compression use
 * fetch, and the last one writes to a bare socket.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createServer, type IncomingHttpHeaders, request, type Server } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { nullLogger } from '../logging/Logger'
import { isOwnHost } from './isOwnHost'
import { createPageServer } from './pageServer'

/**
 * The quotes around one 'none' are escaped as HTML entities, so the policy has to be understood in
 * that form as well.
 */
const PAGE = `<html><head>
<meta http-equiv="Content-Security-Policy" content="default-src 'self'; connect-src &#39;none&#39;; object-src 'none'" />
</head><body>Corvane</body></html>`

let folder: string
let server: Server

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'pages-'))
  const rendererDir = join(folder, 'pages')
  await mkdir(join(rendererDir, 'assets'), { recursive: true })
  await writeFile(join(rendererDir, 'index.html'), PAGE)
  await writeFile(join(rendererDir, 'icon.png'), 'an icon')
  await writeFile(join(rendererDir, 'assets/main.JS'), 'a script')
  // Outside the served folder: no answer may ever contain this text.
  await writeFile(join(folder, 'secret.json'), 'a secret')
  // Beside the folder, under a name that begins like its own.
  await mkdir(join(folder, 'pages-old'))
  // "pages-old" begins with "pages", so comparing only the beginnings of paths would take this
  // file for one inside the folder.
  await writeFile(join(folder, 'pages-old/secret.json'), 'a secret')
  const names = ['stage-mac.local']
  const serve = createPageServer({
    rendererDir,
    hostKind: 'PC',
    // The real host check, with one name of its own besides localhost and the numeric addresses.
    isOwnHost: (host) => isOwnHost(host, names),
    parcelFor: () => undefined,
    log: nullLogger,
  })
  server = createServer(serve).listen(0, '127.0.0.1')
  await new Promise((resolve) => server.once('listening', resolve))
})
afterAll(async () => {
  server.close()
  await rm(folder, { recursive: true })
})

interface Ask {
  method?: string
  host?: string
}

/** Sends the path as it stands, which a browser would tidy up first. */
function ask(path: string, { method = 'GET', host = '10.0.0.5:8223' }: Ask = {}) {
  const { port } = server.address() as AddressInfo
  return new Promise<{ status?: number | undefined; headers: IncomingHttpHeaders; body: string }>((resolve, reject) => {
    // Without an agent each request has a connection of its own, and none is kept open for reuse.
    // The Host header is set by hand, because the connection goes to the loopback address whatever
    // name is being tested.
    const asked = request({ host: '127.0.0.1', port, path, method, headers: { host }, agent: false }, (response) => {
      text(response).then((body) => resolve({ status: response.statusCode, headers: response.headers, body }), reject)
    })
    asked.on('error', reject).end()
  })
}

test('the page is made fit for a tablet', async () => {
  const { status, headers, body } = await ask('/')
  expect(status).toBe(200)
  expect(headers).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'content-length': String(Buffer.byteLength(body)),
    'cache-control': 'no-cache',
    'x-frame-options': 'DENY',
    'x-content-type-options': 'nosniff',
    'referrer-policy': 'no-referrer',
  })
  // The page's own connect-src is replaced rather than joined by a second one: browsers heed only
  // the first of two equal directives, and 'none' would forbid the WebSocket.
  expect(body).toContain(`content="default-src 'self'; object-src 'none'; connect-src 'self' ws: wss:"`)
  expect(body).toMatch(/<meta name="corvane-host" content="PC" \/>\n[\s\S]*\n<\/head><body>Corvane/)
  // HEAD must announce the same length as GET while sending no body.
  const head = await ask('/', { method: 'HEAD' })
  expect([head.headers['content-length'], head.body]).toEqual([headers['content-length'], ''])
})

// Paths without a file extension get the page, even where a folder has that name, while a missing
// file is a 404. Malformed paths give 400. The rest try to leave the folder by plain or encoded
// dots, slashes and backslashes, a zero byte or a whole URL as the path. An encoded slash is
// refused even when it would lead to an existing file.
test.each([
  ['/mixer', 200, 'text/html; charset=utf-8'],
  ['/assets', 200, 'text/html; charset=utf-8'],
  ['/index.html?from=home', 200, 'text/html; charset=utf-8'],
  ['/assets/main.JS', 200, 'text/javascript; charset=utf-8'],
  ['/icon.png', 200, 'image/png'],
  ['/apple-touch-icon.png', 200, 'image/png'],
  ['/manifest.webmanifest', 200, 'application/manifest+json'],
  ['/missing.png', 404, undefined],
  ['/%E0%A4%A', 400, undefined],
  ['//', 400, undefined],
  ['/../secret.json', 404, undefined],
  ['/%2e%2e/secret.json', 404, undefined],
  ['/..%2fsecret.json', 404, undefined],
  ['/..%2fpages-old%2fsecret.json', 404, undefined],
  ['/..%5csecret.json', 404, undefined],
  ['/assets%2fmain.JS', 404, undefined],
  ['/icon.png%00.png', 404, undefined],
  ['http://evil.example/../secret.json', 404, undefined],
])('%s gives %i', async (path, status, type) => {
  const answer = await ask(path)
  expect([answer.status, answer.headers['content-type']]).toEqual([status, type])
  // Checked besides the status, so that an error answer can't carry the file's contents either.
  expect(answer.body).not.toContain('secret')
})

// Scripts under assets may be kept for a year without asking; the icon keeps its name when it
// changes, so browsers have to ask each time.
test('only what changes its name with its contents is kept by browsers', async () => {
  const { headers } = await ask('/assets/main.JS')
  expect(headers['cache-control']).toBe('public, max-age=31536000, immutable')
  expect((await ask('/icon.png')).headers['cache-control']).toBe('no-cache')
})

test('what a browser may keep only after asking is sent again only when it has changed', async () => {
  const { port } = server.address() as AddressInfo
  const get = (etag: string) => fetch(`http://127.0.0.1:${port}/icon.png`, { headers: { 'If-None-Match': etag } })
  const first = await get('"other"')
  // Sends back the tag from the first answer, which now matches, so 304 comes without the
  // contents.
  const second = await get(`${first.headers.get('etag')}`)
  expect([await first.text(), second.status]).toEqual(['an icon', 304])
})

test('scripts go out compressed to browsers that can read it', async () => {
  const { port } = server.address() as AddressInfo
  const answer = await fetch(`http://127.0.0.1:${port}/assets/main.JS`)
  // fetch asks for compression by itself and unpacks the body, but leaves the header in place, so
  // both can be seen here.
  expect([answer.headers.get('content-encoding'), await answer.text()]).toEqual(['gzip', 'a script'])
})

// Upper case, a port and an IPv6 zone are accepted. An own name or address that is merely the
// beginning of a longer domain is not, nor is a port without a name.
test.each([
  ['192.168.1.20:8223', true],
  ['LocalHost', true],
  ['Stage-Mac.local:8223', true],
  ['[::1]:8223', true],
  ['[fe80::1%en0]', true],
  ['[::1].evil.example', false],
  ['evil.example:8223', false],
  ['10.0.0.5.evil.example', false],
  ['stage-mac.local.evil.example', false],
  [':8223', false],
])('a request for %s is ours: %s', async (host, isOurs) => {
  const { status, body } = await ask('/', { host })
  // 421 means that the request reached a server which doesn't answer for that host.
  expect(status).toBe(isOurs ? 200 : 421)
  if (!isOurs) expect(body).toBe('Open Corvane at an address shown in Settings → Tablets on the PC.\n')
})

test('nothing can be sent here, whoever asks', async () => {
  // The host is foreign too, yet the answer is 405 and not 421: the method is what decides.
  const { status, headers, body } = await ask('/', { method: 'POST', host: 'evil.example' })
  expect([status, headers.allow, body]).toEqual([405, 'GET, HEAD', ''])
})

test('who asks many times without waiting for answers has no files opened for it', async () => {
  const { port } = server.address() as AddressInfo
  const greedy = connect(port, '127.0.0.1').on('error', () => {})
  let answers = ''
  greedy.setEncoding('utf8').on('data', (piece) => {
    answers += piece
  })
  // Fifty requests in one write, none waiting for the answer before it.
  greedy.write('GET /icon.png HTTP/1.1\r\nHost: 10.0.0.5\r\n\r\n'.repeat(50))
  // The client never hangs up, so this ends only when the server closes the connection.
  await new Promise((resolve) => greedy.on('close', resolve))
  // There may be no answer at all, for which match gives null.
  expect(answers.match(/200 OK/g) ?? []).not.toHaveLength(50)
})
