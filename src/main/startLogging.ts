import { ConsoleSink } from './logging/ConsoleSink'
import { Logger, type LogSink } from './logging/Logger'
import { RingBufferSink } from './logging/RingBufferSink'
import { RotatingFileSink } from './logging/RotatingFileSink'
import { limitTabletLines } from './remote/rateLimited'

export type Logging = ReturnType<typeof startLogging>

/** The log, and what nobody handled goes into it: a show goes on without the part that failed. */
export function startLogging(folder: string, { isDevelopment }: { isDevelopment: boolean }) {
  const ring = new RingBufferSink(5000)
  const sinks: LogSink[] = [ring, new RotatingFileSink(folder)]
  if (isDevelopment) sinks.push(new ConsoleSink('info'))
  const logger = new Logger({ sinks, level: isDevelopment ? 'debug' : 'info', accepts: limitTabletLines() })

  const log = logger.child('app')
  process.on('uncaughtException', (err) => log.error('Uncaught exception', { err }))
  process.on('unhandledRejection', (err) => log.error('Unhandled rejection', { err }))
  // A terminal that has been closed must not fail each line that tells of a failure.
  for (const terminal of [process.stdout, process.stderr]) terminal.on('error', () => {})
  return { logger, ring, folder }
}
