import type { LogData } from '../../shared/domain/logs'
import type { CategoryLogger } from './Logger'

/** With two consoles in one evening, "link lost" and "scene recalled" leave open which of them is meant. */
export function namingConsole(log: CategoryLogger, name: () => string | undefined): CategoryLogger {
  const named = (data?: LogData): LogData | undefined => {
    const console = name()
    return console ? { ...data, console } : data
  }
  return {
    debug: (message, data) => log.debug(message, named(data)),
    info: (message, data) => log.info(message, named(data)),
    warn: (message, data) => log.warn(message, named(data)),
    error: (message, data) => log.error(message, named(data)),
    isDebugEnabled: () => log.isDebugEnabled(),
  }
}
