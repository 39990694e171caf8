type Order = 1 | 0 | -1

/** 1 when `a` is the newer version. A version without a pre-release part is newer than its pre-releases. */
export function versionCompare(a: string, b: string): Order {
  const [first, second] = [read(a), read(b)]
  const length = Math.max(first.numbers.length, second.numbers.length)
  for (let at = 0; at < length; at++) {
    const order = compare(first.numbers[at] ?? 0, second.numbers[at] ?? 0)
    if (order) return order
  }
  if (!first.preRelease || !second.preRelease) return compare(first.preRelease ? 0 : 1, second.preRelease ? 0 : 1)
  return comparePreReleases(first.preRelease, second.preRelease)
}

/** "v1.2.0-beta.3" is made of the numbers 1, 2, 0 and the pre-release "beta", "3". */
function read(version: string): { numbers: number[]; preRelease: string[] | undefined } {
  const [, core = '', preRelease] = /^v?([^-]*)(?:-(.*))?$/is.exec(version.trim()) ?? []
  return { numbers: core.split('.').map(leadingNumber), preRelease: preRelease?.split('.') }
}

const leadingNumber = (text: string) => Number(/^\d*/.exec(text)?.[0])

function comparePreReleases(a: readonly string[], b: readonly string[]): Order {
  for (const [at, first] of a.entries()) {
    const second = b[at]
    if (second === undefined) return 1
    const [firstIsText, secondIsText] = [/\D|^$/.test(first), /\D|^$/.test(second)]
    const order =
      compare(Number(firstIsText), Number(secondIsText)) ||
      (firstIsText ? compare(first, second) : compare(Number(first), Number(second)))
    if (order) return order
  }
  return compare(a.length, b.length)
}

/** Texts by their character codes, so that every computer finds the same order. */
const compare = <T extends number | string>(a: T, b: T): Order => (a < b ? -1 : a > b ? 1 : 0)
