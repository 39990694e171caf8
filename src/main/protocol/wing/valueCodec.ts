import { FADER_MIN_DB, type ParamDescriptor, type ParamValue } from '../../../shared/domain/params'
import { firstText, type OscArg, oscf, osci, oscs } from '../../transport/oscCodec'
import type { WingBinding } from './WingBinding'

/**
 * Whole numbers that the console displays otherwise than it stores them, such as an offset shown from -50 to 50 and
 * stored from 0 to 100. We work in displayed numbers, so these are written as text, which the console reads like its
 * display. The mark belongs to the binding: one made anew for another model starts without it.
 */
const displayOffset = new WeakSet<WingBinding>()

/** Names, tags and lists of devices are shorter. A window that has to lay out more stands still. */
export const TEXT_MAX = 1024

/** The value in a reply or an update of the console; undefined when it holds none. */
export function decodeWingValue(binding: WingBinding, args: readonly OscArg[]): ParamValue | undefined {
  switch (binding.wire) {
    case 'float':
      return lastNumber(args) ?? leadingNumber(firstText(args))
    case 'bool':
      return decodeSwitch(args)
    case 'string':
      return firstText(args)?.slice(0, TEXT_MAX)
    case 'int':
      return decodeWhole(binding, args)
  }
}

/** The one argument of a write. */
export function encodeWingValue(binding: WingBinding, value: ParamValue): OscArg {
  switch (binding.wire) {
    case 'float':
      return oscf(Number(value))
    case 'int':
      return displayOffset.has(binding) ? oscs(wholeText(value)) : osci(Number(value))
    case 'bool':
      return osci(isSet(value) ? 1 : 0)
    case 'string':
      return oscs(String(value))
  }
}

/** The console keeps times and frequencies on a logarithmic grid, everything else on a finer one. */
export function writtenValueMatches({ unit, range }: ParamDescriptor, written: ParamValue, held: ParamValue): boolean {
  if (typeof written === 'number' && typeof held === 'number') {
    const isLogarithmic = unit === 'ms' || unit === 'Hz' || range?.scale === 'log'
    return Math.abs(written - held) <= Math.max(0.05, Math.abs(written) * (isLogarithmic ? 0.03 : 0.005))
  }
  if (typeof written === 'boolean' || typeof held === 'boolean') return isSet(written) === isSet(held)
  return written === held
}

/** "/ch/1/eq/2g" is "ch.1.eq.2g" inside a packed write. */
export const toNodePath = (address: string): string => address.replace(/^\//, '').replaceAll('/', '.')

/** The console drops blanks inside a packed write; the other characters are its separators. */
const UNSAFE_IN_NODE_WRITE = /[\s,=/.]/

/** The value's text inside a packed write. Undefined when it can't travel there: a name must never write a fader. */
export function formatNodeValue(binding: WingBinding, value: ParamValue): string | undefined {
  switch (binding.wire) {
    case 'float': {
      const number = Number(value)
      return Number.isFinite(number) ? String(Number(number.toFixed(4)) + 0) : String(FADER_MIN_DB)
    }
    case 'int':
      return wholeText(value)
    case 'bool':
      return isSet(value) ? '1' : '0'
    case 'string': {
      const text = String(value)
      return text === '' || UNSAFE_IN_NODE_WRITE.test(text) ? undefined : text
    }
  }
}

/** Whether a switch that is given this value is on. */
export const isSet = (value: ParamValue): boolean => value === true || value === 1 || value === '1'

/** Adding 0 turns -0 into 0, which has another text. */
const wholeText = (value: ParamValue): string => String(Math.round(Number(value)) + 0)

/** The number before the last is a position: it can't stand in for a value that is none, or infinite. */
function lastNumber(args: readonly OscArg[]): number | undefined {
  for (let at = args.length - 1; at >= 0; at--) {
    const arg = args[at]
    if (arg?.type === 'f' || arg?.type === 'i') return Number.isFinite(arg.value) ? arg.value : undefined
  }
  return undefined
}

const WHOLE_NUMBER = /^-?\d+$/

function decodeWhole(binding: WingBinding, args: readonly OscArg[]): number | undefined {
  const text = firstText(args)?.trim()
  const number = lastNumber(args)
  const stored = number === undefined ? undefined : Math.round(number)
  if (text === undefined || !WHOLE_NUMBER.test(text)) return stored ?? leadingNumber(text)
  // Colours and inputs are stored from 0 and shown from 1: what the console shows is the number we mean.
  const shown = Number(text)
  if (stored !== undefined && shown !== stored && shown !== stored + 1) displayOffset.add(binding)
  return shown
}

function decodeSwitch(args: readonly OscArg[]): boolean | undefined {
  const number = lastNumber(args)
  if (number !== undefined) return number !== 0
  const text = firstText(args)
  return text === undefined ? undefined : ['1', 'ON', 'TRUE'].includes(text.trim().toUpperCase())
}

function leadingNumber(text: string | undefined): number | undefined {
  if (text === undefined) return undefined
  const trimmed = text.trim()
  if (trimmed === '-oo' || trimmed === '-inf') return FADER_MIN_DB
  const number = Number.parseFloat(trimmed)
  return Number.isFinite(number) ? number : undefined
}
