/** What to call this tablet until somebody gives it a name. */
export function suggestDeviceName(userAgent = navigator.userAgent, touchPoints = navigator.maxTouchPoints): string {
  const is = (word: string) => userAgent.includes(word)
  // An iPad calls itself a Mac, but no Mac has a touch screen.
  if (is('iPad') || (is('Macintosh') && touchPoints > 1)) return 'iPad'
  if (is('iPhone')) return 'iPhone'
  if (is('Android')) return is('Mobile') ? 'Android phone' : 'Android tablet'
  return 'Tablet'
}
