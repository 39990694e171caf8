import { METER_RTA_TYPE, METER_TOKEN, METER_TYPE } from '../../src/main/protocol/wing/native/meterPlan'
import type { MeteredStrip } from './meterWords'

interface MeterRequests {
  onPort(udpPort: number): void
  /** Keeps a report alive, also one that had lapsed. */
  onRenewal(reportId: number): void
  onCollection(reportId: number, strips: MeteredStrip[], rta: boolean): void
}

/** Reads what a client asks of the meters. The bytes can be cut anywhere. */
export function readMeterRequests(requests: MeterRequests): (bytes: Uint8Array) => void {
  const reader = readBytes(requests)
  reader.next()
  return (bytes) => {
    for (const byte of bytes) reader.next(byte)
  }
}

const KIND_OF_TYPE = new Map(Object.entries(METER_TYPE).map(([kind, type]) => [type, kind]))

/** Takes one byte at each `yield`. */
function* readBytes({ onPort, onRenewal, onCollection }: MeterRequests): Generator<undefined, never, number> {
  let reportId = 0
  let kind = '' // lasts until the next type byte, also into later collections
  for (;;) {
    const token = yield
    if (token === METER_TOKEN.clientPort) {
      onPort(yield* readNumber(2))
    } else if (token === METER_TOKEN.reportId) {
      reportId = yield* readNumber(4)
      onRenewal(reportId)
    } else if (token === METER_TOKEN.collectionStart) {
      const strips: MeteredStrip[] = []
      let rta = false
      for (let byte = yield; byte !== METER_TOKEN.collectionEnd; byte = yield) {
        if (byte === METER_RTA_TYPE) rta = true
        else if (byte < 0x80) strips.push({ root: `/${kind}/${byte + 1}`, index: byte + 1 })
        else kind = KIND_OF_TYPE.get(byte) ?? kind
      }
      onCollection(reportId, strips, rta)
    }
  }
}

function* readNumber(bytes: number): Generator<undefined, number, number> {
  let number = 0
  for (let i = 0; i < bytes; i++) number = number * 256 + (yield)
  return number
}
