import { ioId, type StripId, stripDefaultLabel } from '../../../shared/domain/entities'
import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import { shownStripColor, shownStripName } from '../../../shared/domain/strips'
import { type ConsoleStore, useConsoleStore } from './consoleStore'
import { lookUpIn } from './selectors'

type IdentityField = 'name' | 'color' | 'icon'

/** The name that the console shows for a strip. */
export const shownName = (values: Readonly<ParamValues>, strip: StripId): string =>
  shownStripName(strip, lookUpIn(values))

export const useShownName = (strip: StripId): string => useConsoleStore(({ values }) => shownName(values, strip))

/** "BUS 3 · Wedge Vox", or the number alone where the name says no more. */
export function numberedName(values: Readonly<ParamValues>, strip: StripId): string {
  const number = stripDefaultLabel(strip)
  const name = shownName(values, strip)
  return name && name !== number ? `${number} · ${name}` : number
}

export const useNumberedName = (strip: StripId): string => useConsoleStore(({ values }) => numberedName(values, strip))

/** A colour number of the console. */
export const useShownColor = (strip: StripId): number =>
  useConsoleStore(({ values }) => shownStripColor(strip, lookUpIn(values)))

/** The key that changes what the console shows: a linked strip shows its input source's identity. */
export const useIdentityKey = (strip: StripId, field: IdentityField): ParamKey =>
  useConsoleStore((console) => identityKey(console, strip, field))

export function identityKey(
  { values, descriptors }: Pick<ConsoleStore, 'values' | 'descriptors'>,
  strip: StripId,
  field: IdentityField,
): ParamKey {
  const own = paramKey(strip, P[field])
  const group = values[paramKey(strip, P.inputSourceGroup)]
  const index = values[paramKey(strip, P.inputSourceIndex)]
  if (!isOn(values[paramKey(strip, P.customLink)])) return own
  if (typeof group !== 'string' || group === '' || group === 'OFF') return own
  if (typeof index !== 'number' || index <= 0) return own
  const source = paramKey(ioId('in', group, index), P[field])
  return source in descriptors ? source : own
}
