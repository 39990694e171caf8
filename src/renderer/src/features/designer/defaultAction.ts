import type { ParamKey } from '../../../../shared/domain/params'
import type { WidgetAction } from '../../../../shared/schemas/layout'
import { fittingValue } from '../../components/pickers/typedValue'
import type { PageName } from './PagePicker'

export type ActionKind = WidgetAction['kind']

const DEFAULT_KEY = 'ch.1/mute'

/** What a button does right after its kind of action was chosen. It stays on the parameter that it had. */
export function defaultAction(kind: ActionKind, previous: WidgetAction, pages: readonly PageName[]): WidgetAction {
  const key = 'key' in previous ? previous.key : DEFAULT_KEY
  switch (kind) {
    case 'toggleParam':
      return { kind, key }
    case 'setParam':
      return { kind, key, value: fittingValue(key, true, true) }
    case 'momentaryParam':
      return { kind, key, ...heldValues(key, { down: true, up: false }) }
    case 'recallScene':
      return { kind, sceneId: '', confirm: true }
    case 'navigatePage':
      return { kind, pageId: pages[0]?.id ?? '' }
    case 'navigateRoute':
      return { kind, route: '/mixer' }
    case 'none':
      return { kind }
  }
}

type Held = Pick<Extract<WidgetAction, { kind: 'momentaryParam' }>, 'down' | 'up'>

/** What a button that is held writes: for another parameter only what that one takes. */
export function heldValues(key: ParamKey, { down, up }: Held): Held {
  const [pressed, released] = [fittingValue(key, down, true), fittingValue(key, up, false)]
  return typeof pressed === 'string' || typeof released === 'string' ? { down, up } : { down: pressed, up: released }
}
