import { isOnAlt } from '../../../../shared/domain/altSources'
import { isStripId, parseIoId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { isStripHeard } from '../../../../shared/domain/outlets'
import { P, type ParamKey, type ParamValues, splitParamKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { confirm } from '../controls/confirm'
import { groupLabel, inputSourceEntity, outputTarget, type PatchTarget } from './patching'
import { sourceName, takenOff } from './takenOff'

/**
 * Asks before an output falls silent, and before another source group is heard: until its number is chosen, too, it plays
 * the one that `index` names, which may be the microphone of somebody who is muted on a strip of his own.
 */
export async function mayChangeGroup(
  { groupKey, indexKey }: Pick<PatchTarget, 'groupKey' | 'indexKey'>,
  group: string,
  index: number,
): Promise<boolean> {
  const { values } = useConsoleStore.getState()
  if (!isHeard(values, groupKey)) return true
  const { entity } = splitParamKey(groupKey)
  const output = parseIoId(entity)
  const point = output
    ? outputTarget(output.group, output.index).label
    : isStripId(entity)
      ? stripDefaultLabel(entity)
      : ''
  const taken = takenOff(values, [{ groupKey, indexKey }], group, index)
  const answer = { onDesk: true, about: [groupKey, indexKey], destructive: true }
  if (group === 'OFF') {
    const message = `${taken} ${point} falls silent at once.`
    return !taken || confirm({ title: `Turn ${point} off?`, message, confirmLabel: 'Turn off', ...answer })
  }
  // "Local 1 will play Local 1" says nothing of the microphone that is muted on its strip.
  const isPastMix = output !== undefined && inputSourceEntity(group, index) !== undefined
  const past = isPastMix ? ', an input, past every mute, fader and main' : ''
  return confirm({
    title: `Play ${groupLabel(group)} on ${point}?`,
    message: `${taken && `${taken} `}${point} will play ${sourceName(values, group, index)} at once${past}; choose the number after that, or ${output ? 'both together with Block patch' : `mute ${point} first`}.`,
    confirmLabel: 'Play it',
    ...answer,
  })
}

/** An output always is; a strip also past its fader. */
function isHeard(values: Readonly<ParamValues>, groupKey: ParamKey): boolean {
  const { entity, path } = splitParamKey(groupKey)
  if (!isStripId(entity)) return true
  if (isOnAlt(values, entity) !== (path === P.inputAltSourceGroup)) return false
  return isStripHeard(values, entity)
}
