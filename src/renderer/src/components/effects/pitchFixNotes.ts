/** The note switches of Pitch Fix, from C up to B. */
export const PCORR_NOTES = [
  'sw_c',
  'sw_db',
  'sw_d',
  'sw_eb',
  'sw_e',
  'sw_f',
  'sw_gb',
  'sw_g',
  'sw_ab',
  'sw_a',
  'sw_bb',
  'sw_b',
] as const
