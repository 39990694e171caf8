/*
 * Stores records as JSON through `sureStorage` and reads them back from `windowStorage`.
 */
import { sureStorage } from './sureStorage'
import { windowStorage } from './textStorage'

/** Records that outlast a crash. One that can't be read counts as absent. */
export const keptRecords = {
  write: (key: string, record: object | undefined): Promise<void> =>
    sureStorage.write(key, record && JSON.stringify(record)),

  read<T>(key: string, isSound: (record: Record<string, unknown>) => boolean): T | undefined {
    try {
      const value: unknown = JSON.parse(windowStorage.read(key) ?? 'null')
      // The cast to `T` rests on `isSound` alone; should that throw, the record counts as absent
      // too. A missing key arrives as null and fails `isRecord`.
      return isRecord(value) && isSound(value) ? (value as T) : undefined
    } catch {
      return undefined
    }
  },
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
