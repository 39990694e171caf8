/** Names where there are buttons for what is about to be deleted. */
export function buttonsNote(noun: 'layout' | 'page', places: readonly { name: string }[]): string {
  if (places.length === 0) return ''
  const which = new Intl.ListFormat('en').format(places.map(({ name }) => `“${name}”`))
  return places.length === 1
    ? ` The ${noun} ${which} has a button for it.`
    : ` The ${noun}s ${which} have buttons for it.`
}
