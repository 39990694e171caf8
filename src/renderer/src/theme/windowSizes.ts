/** A phone, or a tablet whose keyboard is open: what is worked with comes first, and the rest after it. */
export const SMALL_WINDOW = '@media (max-width: 699px), (max-height: 600px)'

/** Faders need all of its height: the menu alone says which page this is. */
export const LOW_WINDOW = '@media (max-height: 480px)'
