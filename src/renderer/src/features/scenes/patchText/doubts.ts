/*
 * Collects what a reader of pasted text was unsure about and puts it into one string for the
 * engineer. Each check yields a sentence or false, and those that apply are joined in a fixed
 * order. Text without doubts gives an empty string.
 */
import { PATCH_NAME_MAX } from '../../../../../shared/domain/patchLists'
import type { Input } from './readLine'
import { cut } from './toLines'

interface Reading {
  inputs: readonly Input[]
  isNumbered: boolean
  leftOut: readonly string[]
  /** "Vox / Spare", which have the same number. */
  shared: readonly string[]
}

/** What the text may have meant otherwise, in words for the engineer. */
export function doubtAbout({ inputs, isNumbered, leftOut, shared }: Reading): string {
  // More than one is needed below, so a single "12 String Gtr" raises no doubt about the order.
  const begunByNumber = inputs.filter(({ name, channel }) => channel !== undefined || /^\d/.test(name)).length
  // Sockets 1, 2, 4 on three inputs count as moved, since the third isn't 3.
  const isMoved = inputs.some(({ socket }, at) => socket !== undefined && socket !== at + 1)
  const names = [...new Set(inputs.map(({ name }) => name))].filter((name) => !leftOut.includes(name))
  const alike = names.filter((name) => names.some((other) => other !== name && cut(other) === cut(name)))
  // Names already listed as alike aren't reported a second time.
  const shortened = names.filter((name) => name.length > PATCH_NAME_MAX && !alike.includes(name))
  const titles = inputs.filter(({ isPerhapsTitle }) => isPerhapsTitle).map(({ name }) => name)
  // An input without a name is called by its channel.
  const unclear = inputs.flatMap(({ name, channel, unclear }) =>
    unclear ? [`${name || (channel ?? '')} “${unclear}”`.trim()] : [],
  )
  const doubts = [
    leftOut.length > 0 && `Left out: ${named(leftOut)}.`,
    !isNumbered &&
      (begunByNumber > 1 || isMoved) &&
      'Inputs and their 48V are in the order of the text, not by their numbers.',
    titles.length > 0 && `Perhaps titles, not inputs: ${named(titles)}.`,
    shared.length > 0 && `The same number, so one line and one 48V: ${named(shared)}.`,
    // All of them: whose microphone it is nobody could tell.
    alike.length > 0 && `The same once cut to ${PATCH_NAME_MAX} characters: ${alike.join(', ')}.`,
    shortened.length > 0 && `Cut to ${PATCH_NAME_MAX} characters: ${named(shortened)}.`,
    unclear.length > 0 && `48V is off where the list isn’t clear: ${named(unclear)}.`,
  ]
  return doubts.filter(Boolean).join(' ')
}

const NAMED = 3

/**
 * Four items become "a, b, c and 1 more".
 */
function named(items: readonly string[]): string {
  const more = items.length > NAMED ? ` and ${items.length - NAMED} more` : ''
  return items.slice(0, NAMED).join(', ') + more
}
