const NAMED = 3

/** "CH 1, CH 2, CH 3 and 5 more": a line has no room for a full console. */
export const someNames = (names: readonly string[]): string =>
  names.length > NAMED + 1 ? `${names.slice(0, NAMED).join(', ')} and ${names.length - NAMED} more` : names.join(', ')
