// A client in a process of its own: keeps `open` reads on the way and says every second how many were answered.
const { createSocket } = require('node:dgram')

process.once('message', ({ port, requests, open }) => {
  const socket = createSocket({ type: 'udp4', recvBufferSize: 1 << 20 })
  let sent = 0
  let answered = 0

  const ask = () => socket.send(requests[sent++ % requests.length])
  socket.on('message', () => {
    answered++
    ask()
  })
  socket.connect(port, '127.0.0.1', () => {
    for (let i = 0; i < open; i++) ask()
    setInterval(() => {
      process.send(answered)
      answered = 0
    }, 1000)
  })
})
