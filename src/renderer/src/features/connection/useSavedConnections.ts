import type { SavedConnection } from '../../../../shared/schemas/profile'
import { useSessionStore } from '../../state/sessionStore'

// Always the same list: a new one at each look would draw the page again without end.
const NONE: readonly SavedConnection[] = []

/** The consoles that the active profile remembers, in the order in which they were first used. */
export const useSavedConnections = (): readonly SavedConnection[] =>
  useSessionStore(({ profile }) => profile?.connections ?? NONE)
