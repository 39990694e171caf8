/** Its fields come next. */
export function UsersSection() {
  return null
}

export default UsersSection
