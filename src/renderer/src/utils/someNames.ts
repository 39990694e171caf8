const NAMED = 3

/** "CH 1, CH 2, CH 3 and 5 more": a line has no room for a full console. `names` may be only the first of them. */
export const someNames = (names: readonly string[], total = names.length): string =>
  total > NAMED + 1 ? `${names.slice(0, NAMED).join(', ')} and ${total - NAMED} more` : names.join(', ')
