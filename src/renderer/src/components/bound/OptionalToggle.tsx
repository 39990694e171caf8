import { useHasParam } from '../../state/selectors'
import { ParamToggle, type ParamToggleProps } from './ParamToggle'

/** A latching button that is there when the console has its parameter. */
export const OptionalToggle = (props: ParamToggleProps) =>
  useHasParam(props.param) ? <ParamToggle {...props} /> : null
