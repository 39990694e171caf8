/** Its fields come next. */
export function AudioRouterSection() {
  return null
}

export default AudioRouterSection
