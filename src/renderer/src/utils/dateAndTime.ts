import { memoize } from '../../../shared/utils/memoize'

/** Making it takes longer than a frame: a page that shows no date opens without. */
const dateAndTime = memoize(() => new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' }))

/** `ms` since 1970, as people here write it. */
export const formatDateAndTime = (ms: number): string => dateAndTime().format(ms)
