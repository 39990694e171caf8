/** Its fields come next. */
export function AiSection() {
  return null
}

export default AiSection
