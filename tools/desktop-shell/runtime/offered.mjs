// @ts-check
import { EventEmitter } from 'node:events'

// What other code asks of any object: promises, loggers and test frameworks.
const ASKED_OF_ALL = new Set(['then', 'toJSON', 'inspect', 'asymmetricMatch', 'nodeType', '$$typeof', 'domain'])

/**
 * A base class for the objects of the `electron` module. Using a member or an event that the shell doesn't have
 * throws, so that nobody waits for something that never comes.
 * @param {string} name how the application calls the object
 * @param {readonly string[]} events those that can be listened to
 */
export function offered(name, events = []) {
  /** @param {string} member */
  const refuse = (member) => {
    throw new Error(`not offered by the desktop shell: ${name}.${member}`)
  }

  class Offered extends EventEmitter {
    /** @override @param {string | symbol} event @param {(...args: any[]) => void} listener */
    on(event, listener) {
      checkEvent(event)
      return super.on(event, listener)
    }

    /** @override @param {string | symbol} event @param {(...args: any[]) => void} listener */
    once(event, listener) {
      checkEvent(event)
      return super.once(event, listener)
    }

    /** @override @param {string | symbol} event @param {(...args: any[]) => void} listener */
    addListener(event, listener) {
      return this.on(event, listener)
    }
  }

  /** @param {string | symbol} event */
  function checkEvent(event) {
    if (typeof event === 'string' && !events.includes(event)) refuse(`on('${event}')`)
  }

  Object.setPrototypeOf(
    Offered.prototype,
    new Proxy(EventEmitter.prototype, {
      get(target, key, receiver) {
        if (typeof key === 'string' && !(key in target) && !ASKED_OF_ALL.has(key)) refuse(key)
        return Reflect.get(target, key, receiver)
      },
    }),
  )
  return Offered
}

/** The event object that listeners get first. */
export class ShellEvent {
  defaultPrevented = false

  /** @param {object} [details] */
  constructor(details) {
    Object.assign(this, details)
  }

  preventDefault() {
    this.defaultPrevented = true
  }
}
