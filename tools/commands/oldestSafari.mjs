/** Venues keep iPads for long: those of 2014 stopped at this version, and all their browsers are Safari underneath. */
export const OLDEST_SAFARI = '15.4'
