import { contextBridge, type IpcRendererEvent, ipcRenderer } from 'electron'
import { buildApi } from '../shared/ipc/api'
import { IPC_CHANNELS } from '../shared/ipc/operations'
import { meterPorts } from './meterPorts'

// Runs in every window before its page, in a sandbox of its own. It decides nothing: the main process checks.

const meters = meterPorts(() => ipcRenderer.send(IPC_CHANNELS.requestMeterPort))
ipcRenderer.on(IPC_CHANNELS.meterPort, ({ ports: [port] }) => {
  if (port) meters.arrive(port)
})

const api = buildApi({
  invoke: (channel, args) => ipcRenderer.invoke(channel, ...args),
  send: (channel, args) => ipcRenderer.send(channel, ...args),
  on: (channel, listener) => {
    // Never the event itself: it would hand the page the whole message channel.
    const receive = (_event: IpcRendererEvent, payload: unknown) => listener(payload)
    ipcRenderer.on(channel, receive)
    return () => {
      ipcRenderer.off(channel, receive)
    }
  },
  connectMeters: meters.connect,
  watchMeters: meters.watch,
})

contextBridge.exposeInMainWorld('corvane', api)
