/** Its fields come next. */
export function ProfileListSection() {
  return null
}

export default ProfileListSection
