import type { LogData, LogEntry, LogQuery } from '../../shared/domain/logs'
import { fail, ok } from '../../shared/ipc/results'
import type { Logger } from '../logging/Logger'
import type { HandlersOf } from './handlers'

const MAX_DATA_CHARACTERS = 4096

export interface LogsDeps {
  logger: Logger
  ring: { query(query: LogQuery): LogEntry[] }
  logDir: string
  /** Shows a folder in the system's file manager; yields why it could not, or an empty text. */
  openPath(path: string): Promise<string>
  /** Who is calling: "renderer", or "tablet <name>". */
  caller(): string
}

/** The live feed is not among them: who may see it is decided where it starts. */
export const logsHandlers = (deps: LogsDeps): Omit<HandlersOf<'logs'>, 'onEntry'> => ({
  query: (query) => ok(deps.ring.query(query)),
  write: ({ level, category, message, data }) => {
    // Entries on permissions are the main process's own word.
    const safeCategory = category === 'permission' ? 'renderer' : category
    deps.logger.log(level, safeCategory, message, { ...(data && limited(data)), from: deps.caller() })
  },
  openFolder: async () => {
    const problem = await deps.openPath(deps.logDir)
    return problem ? fail('INTERNAL', problem) : ok()
  },
})

const limited = (data: LogData): LogData =>
  JSON.stringify(data).length > MAX_DATA_CHARACTERS ? { truncated: true } : data
