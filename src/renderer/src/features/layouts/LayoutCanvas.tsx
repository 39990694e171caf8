import { styled } from '@mui/material/styles'
import { useMemo } from 'react'
import { P, type ParamKey, paramKey } from '../../../../shared/domain/params'
import type { LayoutPage, Widget, WidgetType } from '../../../../shared/schemas/layout'
import { useLatePresses } from '../../components/gestures/useLatePresses'
import { ShownControlsContext } from '../../components/layout/layoutRuntime'
import { orderWidgets } from '../../components/layout/paintOrder'
import { useFitGrid } from '../../components/layout/useFitGrid'
import { WidgetBody } from '../../components/layout/WidgetBody'

const PADDING_PX = 8

/** What is only to be looked at. A press on it goes to the fader or button on which it may lie. */
const STILL: ReadonlySet<WidgetType> = new Set(['container', 'label', 'text', 'image', 'spacer', 'meter', 'rta'])

/** A page of a layout with live widgets, as large as its place allows. */
export function LayoutCanvas({ page }: { page: LayoutPage }) {
  const { name, columns, rows, background, widgets } = page
  const [area, cell, hasSize] = useFitGrid(page, PADDING_PX)
  const shown = useMemo(
    () => orderWidgets(widgets).flatMap((each) => (each.effectivelyHidden ? [] : [each.widget])),
    [widgets],
  )
  const controls = useMemo(() => new Set(shown.flatMap(controlledBy)), [shown])
  const hands = useLatePresses(useMemo(() => new Map(shown.map((widget) => [widget.id, identityOf(widget)])), [shown]))
  return (
    <ShownControlsContext value={controls}>
      <Area ref={area}>
        <Page aria-label={name} style={{ width: columns * cell, height: rows * cell, background }} {...hands}>
          {(hasSize ? shown : []).map((widget) => (
            <div
              key={identityOf(widget)}
              data-press-id={widget.id}
              style={{
                left: widget.rect.x * cell,
                top: widget.rect.y * cell,
                width: widget.rect.w * cell,
                height: widget.rect.h * cell,
                pointerEvents: STILL.has(widget.type) ? 'none' : undefined,
              }}
            >
              <WidgetBody widget={widget} mode="run" cell={cell} />
            </div>
          ))}
        </Page>
      </Area>
    </ShownControlsContext>
  )
}

/**
 * A widget that has got another place or another task is a new one. Else the finger that was down meanwhile would latch a
 * talkback that it only held, or open the neighbour's microphone.
 */
const identityOf = (widget: Widget): string => JSON.stringify([widget.id, widget.rect, taskOf(widget)])

function taskOf(widget: Widget) {
  if (widget.type === 'fader') return widget.binding
  if (widget.type === 'muteButton' || widget.type === 'soloButton') return widget.strip
  if (widget.type === 'button') return widget.action
  if (widget.type === 'sceneButton') return widget.sceneId
  return widget.type === 'navButton' ? widget.target : undefined
}

function controlledBy(widget: Widget): ParamKey[] {
  if (widget.type === 'fader') return [widget.binding]
  return widget.type === 'muteButton' ? [paramKey(widget.strip, P.mute)] : []
}

const Area = styled('div')({
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  overflow: 'hidden',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
})

const Page = styled('section')(({ theme }) => ({
  position: 'relative',
  flexShrink: 0,
  overflow: 'hidden',
  borderRadius: 4,
  background: theme.palette.background.default,
  '& > div': { position: 'absolute' },
}))
