import { Navigate } from 'react-router'

/** An older address, kept for layouts whose buttons lead here. */
export function StreamDeckRedirect() {
  return <Navigate to="/settings?tab=streamdeck" replace />
}

export default StreamDeckRedirect
