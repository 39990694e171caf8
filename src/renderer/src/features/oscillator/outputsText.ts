/*
 * Puts outputs into words for the screen: a count with its noun, or an id as group label and
 * index, unchanged if it doesn't parse.
 */
import { type EntityId, parseIoId } from '../../../../shared/domain/entities'
import { groupLabel } from '../../components/routing/patching'

export const outputsText = (count: number): string => `${count} ${count === 1 ? 'output' : 'outputs'}`

export function outputLabel(output: EntityId): string {
  const parsed = parseIoId(output)
  return parsed ? `${groupLabel(parsed.group)} ${parsed.index}` : output
}
