/** Names where there are buttons for what is about to be deleted. */
export function buttonsNote(noun: 'layout' | 'page', names: readonly string[], profile?: string): string {
  if (names.length === 0) return ''
  const which = new Intl.ListFormat('en').format(names.map((name) => `“${name}”`))
  const where = profile === undefined ? which : `${which} of the profile “${profile}”`
  return names.length === 1
    ? ` The ${noun} ${where} has a button for it.`
    : ` The ${noun}s ${where} have buttons for it.`
}
