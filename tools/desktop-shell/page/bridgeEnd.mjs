// @ts-check
/**
 * One end of the road between a page and its bridge script. The two run in worlds of their own in the same document
 * and share no objects: a value is copied on its way, a function or promise becomes a stand-in that calls back.
 *
 * Runs in the page from its own source text: it uses nothing from outside itself.
 * @param {string} hears the name of the event that the other end sends
 * @param {string} says the name of the event that the other end hears
 * @param {(value: any) => void} onValue takes what the other end hands over with `give`
 */
export function bridgeEnd(hears, says, onValue) {
  // Kept now, before a page could replace them.
  const dispatch = EventTarget.prototype.dispatchEvent.bind(window)
  const Message = CustomEvent
  const TAG = '$bridge'
  const lent = new Map()
  const awaited = new Map()
  const unused = new FinalizationRegistry((id) => tell({ drop: id }))
  let lastId = 0
  /** @type {any} */
  let answer

  window.addEventListener(
    hears,
    (event) => {
      event.stopImmediatePropagation()
      receive(/** @type {CustomEvent} */ (event).detail)
    },
    true,
  )

  return {
    /** @param {unknown} value */
    give: (value) => {
      tell({ given: lend(value) })
      if (!answer) throw new Error('The other end is not there yet.')
      if (answer.failed) throw new Error(answer.failed)
    },
  }

  /** @param {object} message */
  function tell(message) {
    answer = undefined
    dispatch(new Message(says, { detail: message }))
  }

  /** @param {any} message */
  function receive(message) {
    // The browser hands over null in place of a detail that it cannot copy.
    if (!message) return tell({ answer: { failed: 'An object could not be cloned.' } })
    if ('answer' in message) answer = message.answer
    else if ('drop' in message) lent.delete(message.drop)
    else if ('settled' in message) {
      const waiting = awaited.get(message.settled)
      awaited.delete(message.settled)
      if ('failed' in message) waiting?.reject(new Error(message.failed))
      else waiting?.resolve(borrow(message.value))
    } else {
      try {
        const result =
          'given' in message ? onValue(borrow(message.given)) : lent.get(message.call)(...borrow(message.args))
        tell({ answer: { value: lend(result) } })
      } catch (error) {
        tell({ answer: { failed: error instanceof Error ? error.message : `${error}` } })
      }
    }
  }

  /** Replaces what can't be copied by a note on how to reach it. @param {any} value @returns {any} */
  function lend(value) {
    if (typeof value === 'function') {
      lent.set(++lastId, value)
      return { [TAG]: 'function', id: lastId }
    }
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(lend)
    const kind = Object.prototype.toString.call(value)
    if (kind === '[object Promise]') {
      const id = ++lastId
      value.then(
        (/** @type {unknown} */ result) => {
          tell({ settled: id, value: lend(result) })
          if (answer?.failed) tell({ settled: id, failed: answer.failed })
        },
        (/** @type {any} */ error) =>
          tell({ settled: id, failed: error instanceof Error ? error.message : `${error}` }),
      )
      return { [TAG]: 'promise', id }
    }
    if (kind !== '[object Object]') return value
    /** @type {Record<string, unknown>} */
    const record = {}
    for (const key of Object.keys(value)) record[key] = lend(value[key])
    return record
  }

  /** @param {any} value @returns {any} */
  function borrow(value) {
    if (typeof value !== 'object' || value === null) return value
    if (value[TAG] === 'function') return borrowFunction(value.id)
    if (value[TAG] === 'promise') {
      return new Promise((resolve, reject) => {
        awaited.set(value.id, { resolve, reject })
      })
    }
    if (Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]') {
      for (const key of Object.keys(value)) {
        const member = value[key]
        if (typeof member === 'object' && member !== null) value[key] = borrow(member)
      }
    }
    return value
  }

  /** @param {number} id */
  function borrowFunction(id) {
    /** @param {unknown[]} args */
    const call = (...args) => {
      tell({ call: id, args: lend(args) })
      const { failed, value } = answer ?? { failed: 'An object could not be cloned.' }
      if (failed !== undefined) throw new Error(failed)
      return borrow(value)
    }
    unused.register(call, id)
    return call
  }
}
