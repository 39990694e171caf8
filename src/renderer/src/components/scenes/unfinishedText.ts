import type { EntityId } from '../../../../shared/domain/entities'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import type { UnfinishedScene } from '../../../../shared/domain/scenes'
import { useConsoleStore } from '../../state/consoleStore'
import { isSilentNow } from '../../state/shownLost'
import { itemsLabel } from '../pickers/paramItems'

type Values = Readonly<ParamValues>

/** Says that the console holds a scene only in part, and before that what the audience may hear of it. */
export function unfinishedText(scene: UnfinishedScene, values: Values = useConsoleStore.getState().values): string {
  const { name, missing, effects } = scene
  const open = leftOpen(scene, values)
  const powered = effects?.unpowered ?? []
  const settings = missing === 1 ? 'one setting stands' : `${missing} settings stand`
  const what = name === undefined ? 'The console was blanked' : `“${name}” is on the console`
  return [
    ...(open.length > 0 ? [`${itemsLabel(open, values)} ${open.length === 1 ? 'is' : 'are'} still open.`] : []),
    ...(powered.length > 0 ? [`48V is still on at ${itemsLabel(powered, values)}.`] : []),
    `${what} only in part: ${settings} otherwise.`,
  ].join(' ')
}

/** What somebody has set quieter at the desk during the outage: it stays so. */
export function leftText({ left }: UnfinishedScene): string {
  const { values } = useConsoleStore.getState()
  return left ? ` ${itemsLabel(left, values)} ${left.length === 1 ? 'stays' : 'stay'} as set at the desk.` : ''
}

export const useUnfinishedText = (scene: UnfinishedScene): string =>
  useConsoleStore(({ values }) => unfinishedText(scene, values))

/** What the scene has silent. A strip that a group mutes meanwhile isn't called open. */
export const leftOpen = ({ effects }: UnfinishedScene, values: Values): EntityId[] =>
  (effects?.silenced ?? []).filter((item) => !isSilentNow(values, { key: paramKey(item, P.mute) }))
