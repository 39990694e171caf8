/** Faders per bank, as offered; 0 puts all strips in one bank. */
export const BANK_SIZES = [8, 12, 16, 24, 0] as const

export type BankSize = (typeof BANK_SIZES)[number]
