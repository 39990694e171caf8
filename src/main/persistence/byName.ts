/*
 * Compares named things for sorting, in the order of the computer's default locale and with digits
 * read as numbers.
 */
import { memoize } from '../../shared/utils/memoize'

const names = memoize(() => new Intl.Collator(undefined, { numeric: true }))

/** "Song 2" comes before "Song 10". */
export const byName = (a: { name: string }, b: { name: string }): number => names().compare(a.name, b.name)
