/** Its fields come next. */
export function ThisTabletSection() {
  return null
}

export default ThisTabletSection
