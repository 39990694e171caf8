// @ts-check
/**
 * The text form of what crosses between the main process and a page. Everything that a structured clone keeps arrives
 * as it was: undefined, NaN, infinities, dates, maps and typed arrays included; whatever it refuses throws here.
 *
 * The same function runs in Node.js and, from its own source text, in each page: it uses nothing from outside itself.
 */
export function createWire() {
  const TAG = '$wire'
  const BYTES = {
    Uint8Array,
    Int8Array,
    Uint8ClampedArray,
    Uint16Array,
    Int16Array,
    Uint32Array,
    Int32Array,
    Float32Array,
    Float64Array,
    DataView,
  }

  return {
    /** @param {unknown} value */
    encode: (value) => JSON.stringify(pack(value)),
    /** @param {string} text @returns {any} */
    decode: (text) => unpack(JSON.parse(text)),
  }

  /** @param {any} value @returns {any} */
  function pack(value) {
    switch (typeof value) {
      case 'string':
      case 'boolean':
        return value
      case 'number':
        return Number.isFinite(value) && !Object.is(value, -0)
          ? value
          : tagged('number', Object.is(value, -0) ? '-0' : `${value}`)
      case 'undefined':
        return tagged('undefined')
      case 'bigint':
        return tagged('bigint', `${value}`)
      case 'object':
        return value === null ? null : packObject(value)
      default:
        throw uncloneable()
    }
  }

  /** @param {any} value */
  function packObject(value) {
    if (Array.isArray(value)) return Array.from(value, pack)
    if (ArrayBuffer.isView(value)) {
      const kind = Object.keys(BYTES).find((name) => value instanceof BYTES[/** @type {keyof typeof BYTES} */ (name)])
      return tagged(kind ?? 'Uint8Array', toBase64(new Uint8Array(value.buffer, value.byteOffset, value.byteLength)))
    }
    switch (Object.prototype.toString.call(value)) {
      case '[object ArrayBuffer]':
        return tagged('ArrayBuffer', toBase64(new Uint8Array(value)))
      case '[object Date]':
        return tagged('Date', pack(value.getTime()))
      case '[object Map]':
        return tagged('Map', pack([...value]))
      case '[object Set]':
        return tagged('Set', pack([...value]))
      case '[object RegExp]':
        return tagged('RegExp', [value.source, value.flags])
      case '[object Error]':
        return tagged('Error', [value.name, value.message, value.stack])
      case '[object Promise]':
      case '[object WeakMap]':
      case '[object WeakSet]':
        throw uncloneable()
    }
    /** @type {Record<string, unknown>} */
    const record = {}
    for (const key of Object.keys(value)) record[key] = pack(value[key])
    return TAG in record ? tagged('record', record) : record
  }

  /** @param {any} value @returns {any} */
  function unpack(value) {
    if (typeof value !== 'object' || value === null) return value
    if (!Array.isArray(value) && TAG in value) return unpackTagged(value[TAG], value.of)
    for (const key of Object.keys(value)) {
      const member = value[key]
      if (typeof member === 'object' && member !== null) value[key] = unpack(member)
    }
    return value
  }

  /** @param {string} kind @param {any} of */
  function unpackTagged(kind, of) {
    switch (kind) {
      case 'number':
        return Number(of)
      case 'undefined':
        return undefined
      case 'bigint':
        return BigInt(of)
      case 'ArrayBuffer':
        return fromBase64(of).buffer
      case 'Date':
        return new Date(unpack(of))
      case 'Map':
        return new Map(unpack(of))
      case 'Set':
        return new Set(unpack(of))
      case 'RegExp':
        return new RegExp(of[0], of[1])
      case 'Error':
        return Object.assign(new Error(of[1]), { name: of[0], stack: of[2] })
      case 'record': {
        for (const key of Object.keys(of)) of[key] = unpack(of[key])
        return of
      }
      default:
        return new /** @type {any} */ (BYTES)[kind](fromBase64(of).buffer)
    }
  }

  /** @param {string} kind @param {unknown} [of] */
  function tagged(kind, of) {
    return { [TAG]: kind, of }
  }

  function uncloneable() {
    return new Error('An object could not be cloned.')
  }

  /** @param {Uint8Array} bytes @returns {string} */
  function toBase64(bytes) {
    if (typeof Buffer === 'function')
      return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64')
    let text = ''
    for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192))
    return btoa(text)
  }

  /** @param {string} text */
  function fromBase64(text) {
    // A pooled Buffer would hand out the bytes of its neighbours with its ArrayBuffer.
    if (typeof Buffer === 'function') return new Uint8Array(Buffer.from(text, 'base64'))
    const chars = atob(text)
    const bytes = new Uint8Array(chars.length)
    for (let at = 0; at < bytes.length; at++) bytes[at] = chars.charCodeAt(at)
    return bytes
  }
}
