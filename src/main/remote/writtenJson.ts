import type { ServerMessage } from '../../shared/ipc/tabletProtocol'
import type { Pieces } from './TabletSocket'

/** Keeps the JSON of the latest value: twenty tablets ask for the same one in the same moment. */
export function writeOnce<T>(write: (value: T) => string): (value: T) => Buffer {
  let latest: { value: T; json: Buffer } | undefined
  return (value) => {
    if (!latest || !isSame(value, latest.value)) latest = { value, json: Buffer.from(write(value)) }
    return latest.json
  }
}

/** A list may come as a new copy each time. */
function isSame(value: unknown, latest: unknown): boolean {
  if (!Array.isArray(value) || !Array.isArray(latest)) return value === latest
  return value.length === latest.length && value.every((item, at) => item === latest[at])
}

/** The pieces of a message around a value that has been written already, itself perhaps in pieces. */
export function messageAround(message: (value: unknown) => ServerMessage, ...value: Pieces): Pieces {
  const [before = '', after = ''] = JSON.stringify(message(GAP)).split(JSON.stringify(GAP))
  return [Buffer.from(before), ...value, Buffer.from(after)]
}

const GAP = '<value>'
