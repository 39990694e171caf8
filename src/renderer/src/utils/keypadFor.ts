/** The keyboard that a tablet offers for a number. On an iPhone those for digits have no minus, and "12" is not −12 dB. */
export const keypadFor = (min: number, integer = false): 'text' | 'numeric' | 'decimal' => {
  if (min < 0) return 'text'
  return integer ? 'numeric' : 'decimal'
}
