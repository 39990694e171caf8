import { remembered } from '../../shared/utils/remembered'

const names = remembered(() => new Intl.Collator(undefined, { numeric: true }))

/** "Song 2" comes before "Song 10". */
export const byName = (a: { name: string }, b: { name: string }): number => names().compare(a.name, b.name)
