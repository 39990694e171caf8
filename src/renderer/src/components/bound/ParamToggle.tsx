/*
 * Binds a button to an on/off parameter. A click asks the service to toggle and sends no target
 * state, while the lit state comes from `useBool`, so the button doesn't flip itself.
 */
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useBool, useCanWrite } from '../../state/selectors'
import { StateButton, type StateButtonProps } from '../controls/StateButton'

export interface ParamToggleProps extends Omit<StateButtonProps, 'active' | 'onClick'> {
  param: ParamKey
}

/** A latching button on one switch of the console. */
export function ParamToggle({ param, disabled, ...look }: ParamToggleProps) {
  // The button below is keyed by the parameter, so another one gets a fresh button.
  const active = useBool(param)
  const canWrite = useCanWrite(param)
  return (
    <StateButton
      key={param}
      {...look}
      active={active}
      disabled={disabled || !canWrite}
      onClick={() => void consoleService.toggle(param)}
    />
  )
}
