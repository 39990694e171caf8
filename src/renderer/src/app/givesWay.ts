/**
 * How readily each text of the top bar shrinks. Each gives way only when the ones above it have nothing
 * left to give: shares of a pixel would already cut every text short.
 */
export const GIVES_WAY = { corner: 1e8, update: 1e4, desk: 1 }

/** The same inside the indicator of the desks. The dots say the status too. */
export const DESK_GIVES_WAY = { status: 1e12, linkedName: 1e8, contended: 1e4, name: 1 }
