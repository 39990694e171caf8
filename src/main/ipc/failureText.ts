import { errorText } from '../../shared/utils/errorText'

const NOT_ALLOWED = 'This computer doesn’t let Corvane write there, so nothing was saved.'

const DISK_FAILURES: Readonly<Record<string, string>> = {
  EACCES: NOT_ALLOWED,
  EPERM: NOT_ALLOWED,
  ENOSPC: 'This computer’s disk is full, so nothing was saved. Make some room and try again.',
  EROFS: 'The disk with Corvane’s data can’t be written to, so nothing was saved.',
}

/** What the engineer reads when a request has failed unexpectedly. */
export const failureText = (error: unknown): string =>
  DISK_FAILURES[(error as NodeJS.ErrnoException | undefined)?.code ?? ''] ?? errorText(error)
