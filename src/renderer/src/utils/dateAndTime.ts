import { memoize } from '../../../shared/utils/memoize'

/** The medium one has seconds. */
export type TimeStyle = 'short' | 'medium'

/** Making it takes longer than a frame: a page that shows no date opens without. */
const dateAndTime = memoize(
  (timeStyle: TimeStyle) => new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle }),
)

/** `ms` since 1970, as people here write it. */
export const formatDateAndTime = (ms: number, time: TimeStyle = 'short'): string => dateAndTime(time).format(ms)
