import { type StripId, stripDefaultLabel } from '../../../shared/domain/entities'
import { P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import { identityKey, shownStripColor, shownStripName } from '../../../shared/domain/strips'
import { useConsoleStore } from './consoleStore'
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

/** The key that changes what the console shows for a strip. */
export const useIdentityKey = (strip: StripId, field: IdentityField): ParamKey =>
  useConsoleStore(({ values, descriptors }) =>
    identityKey(paramKey(strip, P[field]), lookUpIn(values), (key) => key in descriptors),
  )
