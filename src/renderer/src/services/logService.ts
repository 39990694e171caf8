import { type LogCategory, type LogData, type LogLevel, PAGE_MESSAGE_MAX } from '../../../shared/domain/logs'
import { api } from './api'

export const logService = {
  log(level: LogLevel, category: LogCategory, message: string, data?: LogData): void {
    try {
      // Some errors quote all that they could not read, and the whole entry would be refused.
      api().logs.write({ level, category, message: message.slice(0, PAGE_MESSAGE_MAX), ...(data && { data }) })
    } catch {
      // Without the computer's log the page's own console is all there is.
      const print = level === 'debug' ? 'log' : level
      // biome-ignore lint/suspicious/noConsole: see above
      console[print](`[${category}] ${message}`, data ?? '')
    }
  },

  userAction: (message: string, data?: LogData): void => logService.log('info', 'user', message, data),
}
