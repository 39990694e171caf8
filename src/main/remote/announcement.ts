import { spawn } from 'node:child_process'
import type { EventEmitter } from 'node:events'
import { REMOTE_BONJOUR_TYPE } from '../../shared/ipc/tabletProtocol'
import { hostOnlyNames } from './macNames'

interface Announcement {
  /** What tablets show: the computer's name. */
  name: string
  port: number
  /** The application's. */
  version: string
  /** The process whose end ends the announcement. */
  parentPid?: number
}

/** Tells tablets on the network where this computer is. Yields what stops it. */
export function advertiseTablets(announcement: Announcement): () => void {
  return process.platform === 'darwin' ? announceOnMac(announcement) : announceHere(announcement)
}

// The system's own announcer outlives an application that has crashed, so this looks after both.
// The trap comes first: who stops it at once must not leave the announcer behind.
const WATCH = `
trap 'kill \${announcer:-$!} 2>/dev/null; exit 0' TERM INT HUP
/usr/bin/dns-sd -R "$1" "$2" local "$3" "version=$4" path=/ >/dev/null 2>&1 &
announcer=$!
while kill -0 "$5" 2>/dev/null && kill -0 $announcer 2>/dev/null; do
  sleep 2 &
  wait $!
done
kill $announcer 2>/dev/null`

/** The arguments of the shell that announces on a Mac. The name is anybody's text and stays out of the script. */
export const macAnnouncer = ({ name, port, version, parentPid = process.pid }: Announcement): string[] => [
  ...['-c', WATCH, 'sh'],
  ...[name, REMOTE_BONJOUR_TYPE, String(port), version, String(parentPid)],
]

function announceOnMac(announcement: Announcement): () => void {
  const shell = spawn('/bin/sh', macAnnouncer(announcement), { stdio: 'ignore' })
  shell.on('error', () => {})
  return once(() => shell.kill('SIGTERM'))
}

function announceHere({ name, port, version }: Announcement): () => void {
  const [type = '', protocol] = REMOTE_BONJOUR_TYPE.replace('_', '').split('._')
  const responder = import('bonjour-service').then(({ Bonjour }) => {
    const bonjour = new Bonjour({}, () => {})
    heedFewQuestions(bonjour)
    const service = bonjour.publish({
      name,
      type,
      protocol: protocol === 'udp' ? 'udp' : 'tcp',
      port,
      // Android asks the network for the address only of a name that ends like this.
      host: `${hostOnlyNames().display}.local`,
      txt: { version, path: '/' },
    })
    service.on('error', () => {})
    return bonjour
  })
  return once(async () => {
    const bonjour = await responder
    bonjour.unpublishAll(() => bonjour.destroy())
  })
}

/** As many as a packet holds that a network takes whole. */
const QUESTIONS_MAX = 100

/** Each is answered on its own: a single packet from a stranger can hold 10,000, and the faders would wait for them all. */
export function heedFewQuestions(bonjour: object): void {
  const { server } = bonjour as { server: { mdns: EventEmitter } }
  server.mdns.on('packet', ({ questions }: { questions: unknown[] }) => questions.splice(QUESTIONS_MAX))
}

function once(run: () => void): () => void {
  let isDone = false
  return () => {
    if (!isDone) run()
    isDone = true
  }
}
