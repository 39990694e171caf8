import { useCan } from '../../state/selectors'
import { isTablet } from '../../state/tabletMode'

/** Layouts are kept in the profile, and only the computer saves it: on a tablet nobody should begin to build one. */
export const useCanDesign = (): boolean => useCan({ capability: 'layouts.edit' }) && !isTablet()
