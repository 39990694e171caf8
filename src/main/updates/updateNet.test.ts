/*
 * Runs the JSON fetch and the file download, mostly against a real HTTP server on this machine,
 * started afresh for each test together with an empty temporary folder. `answer` has to be set
 * before a request arrives, since the server looks it up only then. Failures are told apart by
 * their message, and for downloads also by what is left in the folder.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Fetch, netDownload, netFetchJson } from './updateNet'

let site: Server
let answer: RequestListener
let folder: string
let file: string

beforeEach(async () => {
  site = createServer((request, response) => answer(request, response))
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve))
  folder = await mkdtemp(join(tmpdir(), 'corvane-download-'))
  file = join(folder, 'Corvane.dmg')
})
afterEach(async () => {
  // Some tests leave a response unfinished, and `close` alone would wait for those connections.
  site.closeAllConnections()
  site.close()
  await rm(folder, { recursive: true })
})

const address = () => `http://127.0.0.1:${(site.address() as AddressInfo).port}/`

test('a feed is read as text, however its bytes arrive', async () => {
  const [start, end] = [Buffer.from('{"name":"é'), Buffer.from('é"}')]
  answer = (_request, response) => {
    // "é" takes two bytes and this write ends after the first, so the decoder has to keep it until
    // the rest comes 20 ms later.
    response.write(Buffer.concat([start, end.subarray(0, 1)]))
    setTimeout(() => response.end(end.subarray(1)), 20)
  }
  expect(await netFetchJson(fetch, address(), 5000)).toEqual({ name: 'éé' })
})

// The one that never ends sends a quotation mark and 65,536 letters: 65,537 characters, one over
// the limit, which counts characters and not bytes.
test.each<[string, RequestListener, string | RegExp, limitMs?: number]>([
  ['is missing', (_, response) => response.writeHead(404).end('{}'), 'HTTP 404'],
  ['is not JSON', (_, response) => response.end('<html>'), 'this network may want you to sign in first'],
  ['never ends', (_, response) => response.write(`"${'é'.repeat(65_536)}`), 'response too large'],
  ['stops halfway', (_, response) => response.write('{'), 'timeout after 200 ms', 200],
  ['does not answer', () => {}, 'timeout after 200 ms', 200],
])('a feed that %s fails', async (_, listener, reason, limitMs = 5000) => {
  answer = listener
  await expect(netFetchJson(fetch, address(), limitMs)).rejects.toThrow(reason)
})

test('a download tells how far it is, and replaces an earlier one when it is complete', async () => {
  await writeFile(file, 'old')
  let sendRest = () => {}
  answer = (_request, response) => {
    response.writeHead(200, { 'content-length': 4 }).write('ne')
    sendRest = () => response.end('w!')
  }
  const shares: number[] = []
  await netDownload(fetch, address(), file, (share) => {
    shares.push(share)
    // The second half leaves only after the first was reported, so the two can't arrive as one
    // part: 2 of 4 bytes give 0.5, then 4 of 4 give 1.
    if (share < 1) sendRest()
  })
  expect(shares).toEqual([0.5, 1])
  expect(await readFile(file, 'utf8')).toBe('new!')
  expect(await readdir(folder)).toEqual(['Corvane.dmg'])
})

const served =
  (listener: RequestListener): Fetch =>
  (url, options) => {
    answer = listener
    return fetch(url, options)
  }

// The last row makes its own response, as fetch itself would fail on a connection that ends before
// its announced length.
test.each<[string, Fetch, string, stallMs?: number]>([
  ['is refused', served((_, response) => response.writeHead(500).end('sorry')), 'HTTP 500'],
  ['stalls', served((_, response) => response.write('ne')), 'no data for 0 s', 200],
  ['is too large', served((_, response) => response.end('x'.repeat(101))), 'download too large'],
  [
    'ends too early',
    async () => new Response('ne', { headers: { 'content-length': '4' } }),
    'download incomplete (2 of 4 bytes)',
  ],
])('a download that %s leaves the files of the folder as they were', async (_, fetch, reason, stallMs = 5000) => {
  await writeFile(file, 'mine')
  // A body of 101 bytes is just over this limit, and a stall of 200 ms is rounded to "0 s" in the
  // message.
  const download = netDownload(fetch, address(), file, () => {}, { stallMs, maxBytes: 100 })
  await expect(download).rejects.toThrow(reason)
  expect(await readdir(folder)).toEqual(['Corvane.dmg'])
  expect(await readFile(file, 'utf8')).toBe('mine')
})
