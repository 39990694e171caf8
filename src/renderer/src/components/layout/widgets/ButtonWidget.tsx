/*
 * Draws a button that carries out the action stored in its widget. In run mode a button whose
 * action writes a strip's mute goes through StripMuteButton, which adds the reason from
 * useMuteReason; the others go straight to ActionButton. There the hooks for the action decide
 * whether the button is lit, enabled or dead, and LayoutButton draws the result.
 */
import { isStripId, type StripId } from '../../../../../shared/domain/entities'
import { P, splitParamKey } from '../../../../../shared/domain/params'
import type { WidgetAction } from '../../../../../shared/schemas/layout'
import { useMomentary } from '../../bound/useMomentary'
import type { StripMark } from '../../strip/stripMark'
import { LayoutButton } from '../LayoutButton'
import { useActionActive, useActionAllowed, useActionRunner, useIsSceneGone } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'
import { useMuteReason } from './useMuteReason'

/**
 * Kinds that act on a parameter and so report a pressed state. For the others pressedState stays
 * undefined, even while the button is lit.
 */
const LATCHING: readonly WidgetAction['kind'][] = ['toggleParam', 'setParam', 'momentaryParam']

type ButtonProps = WidgetRenderProps<'button'>

export function ButtonWidget(props: ButtonProps) {
  const { action } = props.widget
  // An action without a key has no parameter to split. In design the target stays undefined, so no
  // mute reason is looked up.
  const target = props.mode === 'run' && 'key' in action ? splitParamKey(action.key) : undefined
  // Two components and not a condition inside one, since useMuteReason is a hook and needs a
  // strip.
  return target?.path === P.mute && isStripId(target.entity) ? (
    <StripMuteButton {...props} strip={target.entity} />
  ) : (
    <ActionButton {...props} />
  )
}

/** A lit "Pastor on" promises a microphone that a mute group may keep silent. */
const StripMuteButton = ({ strip, ...props }: ButtonProps & { strip: StripId }) => (
  <ActionButton {...props} reason={useMuteReason(strip)} />
)

function ActionButton({ widget, mode, cell, height, reason }: ButtonProps & { reason?: StripMark | undefined }) {
  const { label, action, activeColor, style } = widget
  const isOn = useActionActive(action)
  const allowed = useActionAllowed(action)
  const isDead = useIsSceneGone(action)
  const run = useActionRunner()
  const isMomentary = action.kind === 'momentaryParam'
  // A hook has to run on every render, so the other kinds hand it undefined.
  const hold = useMomentary(isMomentary ? action : undefined)
  // A momentary button is lit while it is held, whatever useActionActive says.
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
      isDead={isDead}
      mode={mode}
      cell={cell}
      height={height}
      style={style}
      pressedState={LATCHING.includes(action.kind) ? active : undefined}
      onClick={() => run(action)}
      hold={isMomentary ? hold : undefined}
      reason={reason}
    />
  )
}
