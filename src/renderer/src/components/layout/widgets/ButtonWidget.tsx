import { P, splitParamKey } from '../../../../../shared/domain/params'
import type { WidgetAction } from '../../../../../shared/schemas/layout'
import { useMomentary } from '../../bound/useMomentary'
import { LayoutButton } from '../LayoutButton'
import { useActionActive, useActionAllowed, useActionRunner } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'

const LATCHING: readonly WidgetAction['kind'][] = ['toggleParam', 'setParam', 'momentaryParam']

export function ButtonWidget({ widget, mode, cell, height }: WidgetRenderProps<'button'>) {
  const { label, action, activeColor, style } = widget
  const isOn = useActionActive(action)
  const allowed = useActionAllowed(action)
  const run = useActionRunner()
  const isMomentary = action.kind === 'momentaryParam'
  const hold = useMomentary(isMomentary ? action : undefined)
  const active = isOn || hold.held
  // In the theme's blue a lit "Pastor" would be taken for an open microphone.
  const isMute = action.kind === 'toggleParam' && splitParamKey(action.key).path === P.mute
  return (
    <LayoutButton
      label={label}
      aria-label={widget.name || label || 'Button'}
      active={active}
      activeColor={activeColor ?? style.accent ?? (isMute ? 'var(--cv-mute)' : undefined)}
      disabled={!allowed}
      mode={mode}
      cell={cell}
      height={height}
      style={style}
      pressedState={LATCHING.includes(action.kind) ? active : undefined}
      onClick={() => run(action)}
      hold={isMomentary ? hold : undefined}
    />
  )
}
