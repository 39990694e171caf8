import { type EntityId, parseIoId, type StripId } from '../../../../shared/domain/entities'
import type { ParamValues } from '../../../../shared/domain/params'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { fedBy, outputsFedBy, type PatchTarget } from './patching'

/** What plays these inputs besides the given strips, by name: gain and 48 V of an input act wherever it goes. */
export function alsoFed(
  values: Readonly<ParamValues>,
  outputs: readonly PatchTarget[],
  inputs: readonly EntityId[],
  own: readonly StripId[],
): string {
  const points = inputs.flatMap((input) => parseIoId(input) ?? [])
  const groups = [...new Set(points.map(({ group }) => group))].map(
    (group) => [group, points.filter((point) => point.group === group).map(({ index }) => index)] as const,
  )
  const strips = new Set(groups.flatMap((group) => fedBy(values, ...group)))
  for (const strip of own) strips.delete(strip)
  const direct = groups.flatMap((group) => outputsFedBy(values, outputs, ...group))
  return [
    someNames([...strips].map((strip) => numberedName(values, strip))),
    // Strips have the same names: AUX 1 is one, Aux 1 a socket.
    someNames(direct.map(({ label }) => `output ${label}`)),
  ]
    .filter(Boolean)
    .join(', ')
}
