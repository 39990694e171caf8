import { Navigate } from 'react-router'

/** An older address, kept for layouts whose buttons lead here. */
export function ProfilesRedirect() {
  return <Navigate to="/settings?tab=profiles" replace />
}

export default ProfilesRedirect
