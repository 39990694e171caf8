/** Its fields come next. */
export function ConnectionsSection() {
  return null
}

export default ConnectionsSection
