import { BLANK_LINE, PATCH_NAME_MAX, type PatchLine } from '../../../../../shared/domain/patchLists'
import type { Input } from './readLine'

/**
 * An input without a number comes after the one before it. Where there is no room for it, it is a heading. Nor does one whose
 * number is another's push the rest aside: each would get the next one's 48 V.
 */
export function toLines(listed: readonly Input[], isNumbered: boolean) {
  const each = withPairs(listed)
  const inputs = isNumbered ? inOrder(each) : each
  const lines: PatchLine[] = []
  const leftOut: string[] = []
  const shared: string[] = []
  const hasRoom = (at: number) => {
    const next = inputs.slice(at + 1).find(({ channel }) => channel !== undefined)?.channel
    // "Stagebox 2" between 12 and 17, where "Stagebox 1" was one too.
    const isHeading =
      inputs[at]?.channel === undefined &&
      leftOut.length > 0 &&
      inputs[at - 1]?.channel !== undefined &&
      (inputs[at + 1]?.channel ?? 0) > lines.length + 2
    return !isHeading && (next === undefined || next > lines.length + 1)
  }
  for (const [at, { name, phantom, channel }] of inputs.entries()) {
    const line = { name: cut(name), phantom }
    const place = channel === undefined ? -1 : channel - 1
    const other = lines[place]
    if (isNumbered && (channel === undefined || other) && !hasRoom(at)) {
      const both = other && cut([other.name, line.name].filter(Boolean).join(' / '))
      if (both) lines[place] = { ...other, name: both }
      if (other && name) shared.push(`${other.name} / ${name}`)
      if (!both?.endsWith(line.name)) leftOut.push(name)
      continue
    }
    while (isNumbered && lines.length < place) lines.push(BLANK_LINE)
    lines.push(line)
  }
  return { lines, leftOut, shared }
}

export const cut = (name: string) => name.slice(0, PATCH_NAME_MAX).trim()

/** Each microphone of "3-4 OH" needs its name and 48 V. */
function withPairs(inputs: readonly Input[]): Input[] {
  const listed = new Set(inputs.map(({ channel }) => channel))
  return inputs.flatMap((input) => {
    const { channel = 0, until = channel } = input
    const others = Array.from({ length: until - channel }, (_, at) => channel + at + 1)
    return others.some((other) => listed.has(other))
      ? [input]
      : [input, ...others.map((other) => ({ ...input, channel: other }))]
  })
}

/** By their channels. What has none stays behind the input that it follows. */
function inOrder(inputs: readonly Input[]): Input[] {
  let last = 0
  return inputs
    .map((input) => {
      last = input.channel ?? last
      return { input, place: last }
    })
    .sort((a, b) => a.place - b.place)
    .map(({ input }) => input)
}
