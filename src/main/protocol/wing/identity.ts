import type { ConsoleIdentity } from '../../../shared/domain/console'

const TEXT_MAX = 512

/**
 * Reads "WING,<ip>,<name>,<model>,<serial>,<firmware>"; undefined for any other text. Name and firmware may
 * hold commas themselves, so that only a model text can say where a name ends.
 */
export function parseWingIdentity(text: string, fallbackIp = ''): ConsoleIdentity | undefined {
  if (text.length > TEXT_MAX) return undefined
  const fields = text.replace(/\0+$/, '').trim().split(',')
  if (fields[0] !== 'WING' || fields.length < 6) return undefined

  const anchor = fields.findIndex((field, i) => i >= 3 && /^ngc-/i.test(field))
  const at = Math.max(anchor, 3)
  const [model = '', serial = '', ...firmware] = fields.slice(at)
  return {
    family: 'wing',
    name: fields.slice(2, at).join(','),
    model,
    serial,
    firmware: firmware.join(','),
    ip: fields[1] || fallbackIp,
  }
}
