import type { WidgetAction } from '../../../../shared/schemas/layout'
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
      return { kind, key, value: true }
    case 'momentaryParam':
      return { kind, key, down: true, up: false }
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
