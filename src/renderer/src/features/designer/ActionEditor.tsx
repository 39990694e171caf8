/*
 * Edits a widget's action without keeping any state: the action comes in as a prop and each change
 * goes out as a whole new action. The upper field chooses the kind, and the fields below follow
 * from it. A change of kind goes through `defaultAction`, which builds the new action from the old
 * one and the pages; the other fields copy the action and replace just their own part.
 */
import type { ReactNode } from 'react'
import type { WidgetAction } from '../../../../shared/schemas/layout'
import { type Choice, ChoiceField } from '../../components/controls/ChoiceField'
import { ParamKeyPicker } from '../../components/pickers/ParamKeyPicker'
import { ParamValueField } from '../../components/pickers/ParamValueField'
import { SetParamFields } from '../../components/pickers/SetParamFields'
import { AskField } from './AskField'
import { type ActionKind, defaultAction, heldValues } from './defaultAction'
import { type PageName, PagePicker } from './PagePicker'
import { RoutePicker } from './RoutePicker'
import { ScenePicker } from './ScenePicker'

interface ActionEditorProps {
  action: WidgetAction
  pages: readonly PageName[]
  onChange: (action: WidgetAction) => void
}

/**
 * The type checks the values but doesn't ask for every kind, so a new kind has to be added here by
 * hand to be offered.
 */
const KINDS: readonly Choice<ActionKind>[] = [
  { value: 'none', label: 'No action' },
  { value: 'toggleParam', label: 'Toggle parameter (latching)' },
  { value: 'setParam', label: 'Set parameter to value' },
  { value: 'momentaryParam', label: 'Momentary (hold)' },
  { value: 'recallScene', label: 'Recall scene' },
  { value: 'navigatePage', label: 'Go to layout page' },
  { value: 'navigateRoute', label: 'Open app screen' },
]

/** What a button does when it is pressed. */
export const ActionEditor = ({ action, pages, onChange }: ActionEditorProps) => (
  <>
    <ChoiceField
      label="Action"
      value={action.kind}
      choices={KINDS}
      onChange={(kind) => onChange(defaultAction(kind, action, pages))}
    />
    <ActionFields action={action} pages={pages} onChange={onChange} />
  </>
)

/**
 * Switching on `kind` narrows the union, so each case may use the fields of its own action. The
 * return type lets `undefined` through: a kind without a case could show no fields and raise no
 * type error.
 */
function ActionFields({ action, pages, onChange }: ActionEditorProps): ReactNode {
  switch (action.kind) {
    case 'toggleParam':
      // A toggle needs a parameter with two states, hence the filter; the momentary action below
      // has none.
      return (
        <ParamKeyPicker
          label="Parameter"
          filter="bool"
          value={action.key}
          onChange={(key) => onChange({ ...action, key })}
        />
      )
    case 'setParam':
      return <SetParamFields change={action} onChange={(change) => onChange({ ...action, ...change })} />
    case 'momentaryParam':
      // A new parameter brings new held and released values with it. They are spread last, so they
      // replace those of the old parameter, which may not suit the new one. The two value fields
      // can report text, which this action doesn't hold, so text is dropped before it reaches
      // `onChange`.
      return (
        <>
          <ParamKeyPicker
            label="Parameter"
            value={action.key}
            onChange={(key) => onChange({ ...action, key, ...heldValues(key, action) })}
          />
          <ParamValueField
            label="While held"
            withoutText
            param={action.key}
            value={action.down}
            onChange={(down) => typeof down !== 'string' && onChange({ ...action, down })}
          />
          <ParamValueField
            label="On release"
            withoutText
            param={action.key}
            value={action.up}
            onChange={(up) => typeof up !== 'string' && onChange({ ...action, up })}
          />
        </>
      )
    case 'recallScene':
      // Scene and question are changed apart: choosing another scene keeps the answer to
      // `confirm`.
      return (
        <>
          <ScenePicker value={action.sceneId} onChange={(sceneId) => onChange({ ...action, sceneId })} />
          <AskField state={action.confirm} onChange={(confirm) => onChange({ ...action, confirm })} />
        </>
      )
    case 'navigatePage':
      return <PagePicker pages={pages} value={action.pageId} onChange={(pageId) => onChange({ ...action, pageId })} />
    case 'navigateRoute':
      return <RoutePicker value={action.route} onChange={(route) => onChange({ ...action, route })} />
    case 'none':
      return null
  }
}
