/** Lines longer than that are hard to read. */
export const READING_COLUMN = { width: '100%', maxWidth: 920, marginInline: 'auto' } as const
