import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { WidgetAction } from '../../../../../shared/schemas/layout'
import { consoleService } from '../../../services/consoleService'
import { LayoutButton } from '../LayoutButton'
import { useActionActive, useActionAllowed, useActionRunner } from '../widgetActions'
import type { WidgetRenderProps } from '../widgetProps'

const LATCHING: readonly WidgetAction['kind'][] = ['toggleParam', 'setParam', 'momentaryParam']

export function ButtonWidget({ widget, mode, cell }: WidgetRenderProps<'button'>) {
  const { label, action, activeColor, style } = widget
  const isOn = useActionActive(action)
  const allowed = useActionAllowed(action)
  const run = useActionRunner()
  const { held, hold } = useMomentary(action)
  const active = isOn || held
  return (
    <LayoutButton
      label={label}
      aria-label={widget.name || label || 'Button'}
      active={active}
      activeColor={activeColor}
      disabled={!allowed}
      mode={mode}
      cell={cell}
      style={style}
      pressedState={LATCHING.includes(action.kind) ? active : undefined}
      onClick={() => run(action)}
      hold={hold}
    />
  )
}

/**
 * Each press is released once: by the hand, or because the button goes or gets something else to do while it is held.
 * What it was left at would stay on the console.
 */
function useMomentary(action: WidgetAction) {
  const release = useRef<() => void>(undefined)
  const [held, setHeld] = useState(false)
  const letGo = () => {
    release.current?.()
    release.current = undefined
    setHeld(false)
  }
  const letGoOfOld = useEffectEvent(letGo)
  const [key, down, up] = action.kind === 'momentaryParam' ? [action.key, action.down, action.up] : []
  // biome-ignore lint/correctness/useExhaustiveDependencies: the action counts by what it writes, not by its object.
  useEffect(() => () => letGoOfOld(), [key, down, up])

  if (key === undefined || down === undefined || up === undefined) return { held, hold: undefined }
  return {
    held,
    hold: {
      press() {
        if (release.current) return
        release.current = consoleService.hold(key, down, up)
        setHeld(true)
      },
      release: letGo,
    },
  }
}
