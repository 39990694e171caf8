/** What the emulator's process tells the application, once. */
export type EmulatorReport =
  | { type: 'ready' }
  /** `code` is the system's, such as "EADDRINUSE". */
  | { type: 'failed'; code?: string; message: string }

/** What the application asks of the emulator's process. */
export interface EmulatorCommand {
  type: 'stop'
}
