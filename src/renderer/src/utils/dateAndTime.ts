const dateAndTime = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' })

/** `ms` since 1970, as people here write it. */
export const formatDateAndTime = (ms: number): string => dateAndTime.format(ms)
