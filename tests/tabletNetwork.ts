import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'

/** More than an iPad takes in one message. */
const MESSAGE_MAX = 200_000

/**
 * The network between tablets and a computer. It hangs up, as every browser on an iPad does, at a socket's message that
 * is compressed, comes in several frames, or is too long; `hungUp` tells why. And it can go away without a word.
 */
export async function startTabletNetwork(port: number) {
  const hungUp: string[] = []
  const links: [Socket, Socket][] = []
  const server = createServer((tablet) => {
    const computer = connect(port, '127.0.0.1')
    tablet.pipe(computer).pipe(tablet)
    links.push([tablet, computer])
    for (const end of [tablet, computer]) end.on('error', () => end.destroy())
    watchFrames(computer, (fault) => {
      hungUp.push(fault)
      tablet.destroy()
      computer.destroy()
    })
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    port: (server.address() as AddressInfo).port,
    hungUp,
    goAway() {
      for (const end of links.flat()) end.unpipe().pause()
    },
    /** What was said meanwhile arrives. Links that were opened meanwhile work already, and would say everything twice. */
    comeBack() {
      for (const [tablet, computer] of links) tablet.unpipe().pipe(computer).unpipe().pipe(tablet)
    },
    end() {
      for (const end of links.flat()) end.destroy()
      server.close()
    },
  }
}

function watchFrames(computer: Socket, onFault: (fault: string) => void): void {
  let unread = Buffer.alloc(0)
  let isSocket: boolean | undefined
  computer.on('data', (bytes: Buffer) => {
    if (isSocket !== false) unread = Buffer.concat([unread, bytes])
    if (isSocket === undefined) {
      const end = unread.indexOf('\r\n\r\n')
      if (end < 0) return
      isSocket = unread.subarray(0, end).includes('101 Switching Protocols')
      unread = unread.subarray(end + 4)
    }
    if (!isSocket) return // pages, and what else goes by HTTP
    for (let end = endOfFrame(unread); end <= unread.length; end = endOfFrame(unread)) {
      const [first = 0] = unread
      const isWhole = (first & 0x80) !== 0 && (first & 0x0f) !== 0
      if ((first & 0x40) !== 0) return onFault('compressed')
      if (!isWhole) return onFault('in several frames')
      if (end > MESSAGE_MAX) return onFault(`${end} bytes long`)
      unread = unread.subarray(end)
    }
  })
}

/** Where the first frame ends; beyond everything while its head has yet to come. */
function endOfFrame(bytes: Buffer): number {
  const length = (bytes[1] ?? 0) & 0x7f
  const head = { 126: 4, 127: 10 }[length] ?? 2
  if (bytes.length < head) return Number.POSITIVE_INFINITY
  return head + (head === 2 ? length : bytes.readUIntBE(head === 4 ? 2 : 4, head === 4 ? 2 : 6))
}
