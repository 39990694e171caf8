/*
 * Runs both ways of announcing the computer for real. The Mac tests start the shell script from
 * macAnnouncer, but point it at a small fake program that leaves files in a temporary folder, so a
 * test learns what happened by waiting for those files. The last test sends one crowded packet to
 * a Bonjour responder over the loopback address and counts what goes out.
 */
import { spawn } from 'node:child_process'
import { createSocket, Socket } from 'node:dgram'
import { once } from 'node:events'
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Bonjour } from 'bonjour-service'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { heedFewQuestions, macAnnouncer } from './announcement'

/** A PC has no shell that could run the Mac's program. */
const macTest = test.skipIf(process.platform === 'win32')

let folder: string
let announcer: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'announcement-'))
  announcer = join(folder, 'dns-sd')
  // In place of the Mac's own: notes how it was called, and its end.
  writeFileSync(
    announcer,
    `#!/bin/sh
trap 'echo gone > "${folder}/gone"; exit' TERM
printf '%s\\n' "$@" > "${folder}/calling"
mv "${folder}/calling" "${folder}/called"
while :; do sleep 0.05; done`,
  )
  chmodSync(announcer, 0o755)
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * The fake announcer writes its arguments under another name and renames the file, so once
 * "called" exists it is complete.
 */
const isThere = (file: string) => vi.waitFor(() => expect(existsSync(join(folder, file))).toBe(true), 5000)

function announce(parentPid?: number) {
  // In the script's own text, the quotes and $(Mac) would be interpreted by the shell; they must
  // arrive unchanged. Without a parentPid, macAnnouncer watches this test process.
  const options = { name: 'Tom’s "FOH" $(Mac)', port: 8223, version: '1.2.0', ...(parentPid && { parentPid }) }
  const args = macAnnouncer(options).map((text) => text.replaceAll('/usr/bin/dns-sd', announcer))
  return spawn('/bin/sh', args, { stdio: 'ignore' })
}

macTest('a Mac is announced under its name until that is stopped', async () => {
  const shell = announce()
  await isThere('called')
  // One argument to a line; the empty entry comes from the last line break.
  const called = ['-R', 'Tom’s "FOH" $(Mac)', '_corvane._tcp', 'local', '8223', 'version=1.2.0', 'path=/', '']
  expect(readFileSync(join(folder, 'called'), 'utf8').split('\n')).toEqual(called)
  shell.kill('SIGTERM')
  // Code 0 and no signal: the shell's trap handled SIGTERM and exited by itself.
  expect(await once(shell, 'exit')).toEqual([0, null])
  await isThere('gone')
})

macTest('an application that has crashed is no longer announced', async () => {
  const application = spawn('sleep', ['60'])
  const shell = announce(application.pid)
  await isThere('called')
  // SIGKILL leaves the application no chance to clean up. The shell notices by itself, since it
  // checks the process about every two seconds.
  application.kill('SIGKILL')
  await once(shell, 'exit')
  await isThere('gone')
})

test('a stranger who asks thousands of things in one packet gets few answers', async () => {
  const stranger = createSocket('udp4').bind(0, '127.0.0.1')
  await once(stranger, 'listening')
  const port = stranger.address().port + 1
  const bonjour = new Bonjour({ port }, () => {})
  heedFewQuestions(bonjour)
  const service = bonjour.publish({ name: 'FOH', type: 'corvane', port: 8223, probe: false })
  await once(service, 'up')

  // Counts every datagram socket in this process, the stranger's too, so the first call is the
  // question itself and a second one shows an answer.
  const sent = vi.spyOn(Socket.prototype, 'send')
  const count = 1000
  // The question count takes two bytes, high one first: 1000 becomes 3 and 232, as 3 × 256 + 232 =
  // 1000.
  const header = Buffer.from([0, 0, 0, 0, count >> 8, count & 255, 0, 0, 0, 0, 0, 0])
  // Each part of the name follows its length, and a zero ends it; then come type 12 (PTR) and
  // class 1 (IN).
  const question = Buffer.from('\x08_corvane\x04_tcp\x05local\0\0\x0c\0\x01')
  stranger.send(Buffer.concat([header, ...Array.from({ length: count }, () => question)]), port, '127.0.0.1')
  await vi.waitFor(() => expect(sent.mock.calls.length).toBeGreaterThan(1))
  // 100 questions are kept, which leaves room for the stranger's own packet and a few
  // announcements, yet is far below 1000.
  expect(sent.mock.calls.length).toBeLessThan(200)
  sent.mockRestore()
  stranger.close()
  bonjour.destroy()
})
