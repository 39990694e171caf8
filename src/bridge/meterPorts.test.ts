import { expect, test, vi } from 'vitest'
import { meterPorts } from './meterPorts'

const frame = (seq: number) => ({ type: 'frame', layoutVersion: 1, seq, values: new Float32Array(1) }) as const
const closed = (port: MessagePort) => new Promise((resolve) => port.addEventListener('close', resolve))

test('each page connection gets the port that it asked for, and those given up are closed', async () => {
  const ports = meterPorts(() => {})
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()]
  const stopFirst = ports.connect(first)
  ports.connect(second)
  const stopThird = ports.connect(third)
  stopFirst()

  const channels = [new MessageChannel(), new MessageChannel(), new MessageChannel()] as const
  const firstClosed = closed(channels[0].port1)
  for (const { port2 } of channels) ports.arrive(port2)
  await firstClosed

  channels[1].port1.postMessage(frame(1))
  channels[2].port1.postMessage(frame(2))
  await vi.waitFor(() => expect(third).toHaveBeenCalled())
  expect(second).toHaveBeenCalledExactlyOnceWith(frame(1))
  expect(third).toHaveBeenCalledExactlyOnceWith(frame(2))
  expect(first).not.toHaveBeenCalled()

  const thirdClosed = closed(channels[2].port1)
  stopThird()
  await thirdClosed
  channels[1].port1.close()
})
