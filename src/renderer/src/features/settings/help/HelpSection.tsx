/** Its fields come next. */
export function HelpSection() {
  return null
}

export default HelpSection
