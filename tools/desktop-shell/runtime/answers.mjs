// @ts-check
import { launch } from './launch.mjs'

/**
 * What a person would do with a box: press the button of that number, choose files, or 'cancel'.
 * @typedef {{ response: number, checkboxChecked?: boolean } | { filePaths: string[] } | { filePath: string } | 'cancel'} Answer
 *
 * A box that was raised, as a test sees it. It has no answer while it waits for one.
 * @typedef {{ kind: BoxKind, options: Record<string, any>, answer?: Answer, missed?: true }} Box
 * @typedef {'message' | 'error' | 'open' | 'save'} BoxKind
 */

/** @type {Answer[]} */
const prepared = [...(launch.test?.answers ?? [])]
/** @type {{ box: Box, resolve: (answer: Answer) => void }[]} */
const waiting = []

/** Every box that was raised where no person can answer. @type {Box[]} */
export const boxes = []

/** Answers the box that has waited longest, or else the next one. @param {Answer} answer */
export function prepareAnswer(answer) {
  const next = waiting.shift()
  if (!next) return void prepared.push(answer)
  next.box.answer = answer
  next.resolve(answer)
}

/** A box that blocks the application can't wait for its test. @param {BoxKind} kind @param {object} options @returns {Answer} */
export function answerNow(kind, options) {
  const answer = prepared.shift()
  boxes.push({ kind, options, answer: answer ?? 'cancel', ...(answer || kind === 'error' ? {} : { missed: true }) })
  if (!answer && !launch.test && kind !== 'error') tellNobodyAnswers(options)
  return answer ?? 'cancel'
}

/** @param {BoxKind} kind @param {object} options @param {AbortSignal} [signal] @returns {Promise<Answer>} */
export async function answerInTime(kind, options, signal) {
  if (prepared.length > 0 || !launch.test) return answerNow(kind, options)
  /** @type {Box} */
  const box = { kind, options }
  boxes.push(box)
  return new Promise((resolve) => {
    const entry = { box, resolve }
    waiting.push(entry)
    signal?.addEventListener('abort', () => {
      const at = waiting.indexOf(entry)
      if (at >= 0) waiting.splice(at, 1)
      box.answer ??= 'cancel'
      resolve('cancel')
    })
  })
}

/** @param {Record<string, any>} options */
function tellNobodyAnswers({ title, message }) {
  const text = [title, message].filter(Boolean).join(': ')
  console.error(`Nobody can answer this here, so it counts as cancelled. ${text}`)
}
