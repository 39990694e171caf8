/** What to tell of something caught: anything can be thrown, not just an Error. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error))
