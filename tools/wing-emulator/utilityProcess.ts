import type { ParentPort } from 'electron'
import { EMULATOR_TARGET } from '../../src/shared/domain/console'
import type { EmulatorReport } from '../../src/shared/domain/emulatorMessages'
import { WingEmulator } from './WingEmulator'

// Absent when somebody runs this file by hand.
const application = process.parentPort as ParentPort | undefined
const report = (message: EmulatorReport) => application?.postMessage(message)
const emulator = new WingEmulator(EMULATOR_TARGET)

application?.on('message', async ({ data }) => {
  if (data?.type !== 'stop') return
  try {
    await emulator.stop()
  } finally {
    process.exit(0)
  }
})

emulator.start().then(
  () => report({ type: 'ready' }),
  ({ code, message }: NodeJS.ErrnoException) => {
    // The application ends this process: an exit of our own could overtake the message.
    report({ type: 'failed', ...(code && { code }), message })
  },
)
