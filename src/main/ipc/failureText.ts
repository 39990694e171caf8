import { errorText } from '../../shared/utils/errorText'

const NOT_ALLOWED = 'This computer doesn’t let Corvane write there, so nothing was saved.'

const NO_FOLDER = 'The folder for it isn’t there and can’t be made, so nothing was saved.'

const DISK_FAILURES: Readonly<Record<string, string>> = {
  EACCES: NOT_ALLOWED,
  EEXIST: NO_FOLDER,
  ENOENT: NO_FOLDER,
  ENOSPC: 'The disk is full, so nothing was saved. Make some room and try again.',
  ENOTDIR: NO_FOLDER,
  EPERM: NOT_ALLOWED,
  EROFS: 'The disk can’t be written to, so nothing was saved.',
}

/** What the engineer reads when a request has failed unexpectedly. */
export const failureText = (error: unknown): string =>
  DISK_FAILURES[(error as NodeJS.ErrnoException | undefined)?.code ?? ''] ?? errorText(error)
