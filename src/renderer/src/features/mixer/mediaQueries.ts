/**
 * Up to here the mute groups stand beside the banks, where the first line still has room for the target of sends on
 * fader: turning it on must not push the faders away from the hand.
 */
export const NARROW = '@media (max-width: 1530px)'

/** A tablet lying on its side: what only decorates gives way to names. */
export const TABLET = '@media (max-width: 1200px)'

/** A tablet standing upright: its first line has no room for the scene beside the target of sends on fader. */
export const UPRIGHT = '@media (min-width: 700px) and (max-width: 880px)'
