import {
  type EntityId,
  isStripId,
  parseFxIndex,
  type StripId,
  stripDefaultLabel,
} from '../../../../shared/domain/entities'
import { type ParamKey, type ParamPath, splitParamKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { shownName } from '../../state/identitySelectors'

// How layouts and pickers call what they are bound to.

/** "CH 3" or "FX 2"; what has no number of its own keeps its identifier. */
export function entityShortLabel(entity: EntityId): string {
  if (isStripId(entity)) return stripDefaultLabel(entity)
  const slot = parseFxIndex(entity)
  return slot === undefined ? entity : `FX ${slot}`
}

/** The name that the console shows for the strip, else its short label. */
export const useStripLabel = (strip: StripId | undefined): string =>
  useConsoleStore(({ values }) => (strip ? shownName(values, strip) || entityShortLabel(strip) : ''))

const SEND = /^send\.([a-z]+\.\d+)\.(level|on|pan|mode)$/

/** The bus that a send's setting leads to. */
export function sendTarget(path: ParamPath): StripId | undefined {
  const [, target = ''] = SEND.exec(path) ?? []
  return isStripId(target) ? target : undefined
}

/** What is said of a parameter beside its strip's name: nothing for the fader, "→ BUS 2" for a send's level. */
export function describeParamPath(path: ParamPath, targetName?: string): string {
  if (path === 'fader') return ''
  const [, target, field] = SEND.exec(path) ?? []
  if (!target || !isStripId(target)) return path
  return `→ ${targetName || entityShortLabel(target)}${field === 'level' ? '' : ` ${field}`}`
}

export function useParamLabel(key: ParamKey): string {
  const { entity, path } = splitParamKey(key)
  const stripLabel = useStripLabel(isStripId(entity) ? entity : undefined)
  const targetLabel = useStripLabel(sendTarget(path))
  return [stripLabel || entityShortLabel(entity), describeParamPath(path, targetLabel)].filter(Boolean).join(' ')
}
