export const HIGHEST_BESSEL_ORDER = 8

interface BesselFilter {
  /** Of the reverse Bessel polynomial, lowest power first. */
  coefficients: readonly number[]
  /** The angular frequency at which it is 3 dB down. */
  corner: number
}

const filters = new Map<number, BesselFilter>()

/** A Bessel cut in dB; at ratio 1, its corner, it is 3 dB down. */
export function besselCutDb(order: number, ratio: number): number {
  const filter = filters.get(order) ?? besselFilter(order)
  filters.set(order, filter)
  return 10 * Math.log10(Math.max(power(filter.coefficients, ratio * filter.corner), 1e-12))
}

function besselFilter(order: number): BesselFilter {
  const coefficients = Array.from(
    { length: order + 1 },
    (_, k) => factorial(2 * order - k) / (2 ** (order - k) * factorial(k) * factorial(order - k)),
  )
  let low = 0
  let high = 8
  for (let step = 0; step < 60; step++) {
    const middle = (low + high) / 2
    if (power(coefficients, middle) > 0.5) low = middle
    else high = middle
  }
  return { coefficients, corner: (low + high) / 2 }
}

/** What passes at angular frequency `w`, from 0 to 1. */
function power(coefficients: readonly number[], w: number): number {
  // Powers of i turn round: the terms are real, imaginary, real and negative, imaginary and negative.
  const parts = [0, 0]
  coefficients.forEach((coefficient, k) => {
    const term = coefficient * w ** k
    parts[k % 2] = (parts[k % 2] ?? 0) + (k % 4 < 2 ? term : -term)
  })
  const [real = 0, imaginary = 0] = parts
  return (coefficients[0] ?? 0) ** 2 / (real ** 2 + imaginary ** 2)
}

const factorial = (n: number): number => (n <= 1 ? 1 : n * factorial(n - 1))
