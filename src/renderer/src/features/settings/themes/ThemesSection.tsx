/** Its fields come next. */
export function ThemesSection() {
  return null
}

export default ThemesSection
