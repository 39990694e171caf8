// A client in a thread of its own: keeps `open` reads on the way and counts what is answered.
const { createSocket } = require('node:dgram')
const { parentPort, workerData } = require('node:worker_threads')

const { port, requests, open, seconds } = workerData
const socket = createSocket({ type: 'udp4', recvBufferSize: 1 << 20 })
let sent = 0
let answered = 0

const ask = () => socket.send(requests[sent++ % requests.length])
socket.on('message', () => {
  answered++
  ask()
})
socket.connect(port, '127.0.0.1', () => {
  const started = performance.now()
  for (let i = 0; i < open; i++) ask()
  setTimeout(() => {
    parentPort.postMessage((answered / (performance.now() - started)) * 1000)
    socket.close()
  }, seconds * 1000)
})
