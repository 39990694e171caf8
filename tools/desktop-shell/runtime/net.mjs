// @ts-check
import { offered } from './offered.mjs'

/** Node.js's own HTTP client: it knows nothing of the system's proxy and certificates. */
class Net extends offered('net') {
  fetch = fetch
}

export const net = new Net()
