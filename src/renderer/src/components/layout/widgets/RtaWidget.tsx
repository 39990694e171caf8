/*
 * Shows the console's spectrum analyser under a line that names its source. The console has one
 * analyser, so in run mode the caption follows the source it really has, which may differ from the
 * one in the widget. The widget's own source is a wish that usePointedAnalyser sends to the
 * console. In design a still picture stands in and nothing is sent.
 */
import { styled } from '@mui/material/styles'
import { useEffect } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../../shared/domain/entities'
import { clamp } from '../../../../../shared/utils/faderLaw'
import { rtaService } from '../../../services/rtaService'
import { useConsoleStore } from '../../../state/consoleStore'
import { RTA_KEYS, rtaSource, useRtaSource } from '../../../state/rtaSelectors'
import { useCan, useCanWrite } from '../../../state/selectors'
import { useElementSize } from '../../gestures/useElementSize'
import { RtaDisplay } from '../../meters/RtaDisplay'
import type { WidgetMode, WidgetRenderProps } from '../widgetProps'
import { surfaceStyle } from '../widgetStyle'
import { StaticRta } from './StaticRta'
import { WidgetSurface } from './WidgetSurface'

const RANGE_DB = 90

export function RtaWidget({ widget, mode, cell }: WidgetRenderProps<'rta'>) {
  const { source, peakHold, grid, style } = widget
  // The display takes its size in pixels, so it is mounted only once the body has been measured
  // with a width and a height above 0.
  const [body, { width, height }] = useElementSize<HTMLDivElement>()
  const current = useRtaSource()
  usePointedAnalyser(mode, source)

  const shown = mode === 'run' ? current : source
  const nothing = mode === 'run' ? 'no source' : 'current source'
  return (
    <Column style={{ ...surfaceStyle(style, cell), padding: Math.max(1, 0.08 * cell) }}>
      <small style={{ fontSize: clamp(0.5 * cell, 8, 11) }}>RTA · {shown ? stripDefaultLabel(shown) : nothing}</small>
      <div ref={body}>
        {mode === 'design' ? (
          <StaticRta />
        ) : (
          width > 0 &&
          height > 0 && (
            <RtaDisplay
              width={width}
              height={height}
              rangeDb={RANGE_DB}
              peakHold={peakHold}
              grid={grid}
              aria-label={widget.name || 'RTA'}
            />
          )
        )}
      </div>
    </Column>
  )
}

/**
 * Points the console's one analyser at the strip as the page opens. Whoever points it elsewhere later has the say, and who
 * can't shape the strip's sound anyway, such as a musician, leaves it where the engineer looks.
 */
function usePointedAnalyser(mode: WidgetMode, source: StripId | undefined): void {
  const isEngineer = useCan({ capability: 'processing.edit', ...(source && { strip: source }) })
  // useCanWrite stands on the left because it is a hook: after the && it would be skipped for some
  // users and break the order of hooks.
  const canPoint = useCanWrite(RTA_KEYS.source) && isEngineer
  const hasConsole = useConsoleStore(({ topology }) => topology !== undefined)
  // The analyser's current source is left out of the dependencies on purpose: with it, each change
  // made elsewhere would be turned back at once.
  useEffect(() => {
    if (mode === 'design' || !source || !canPoint || !hasConsole) return
    // Read at this moment, without a subscription; an analyser that already points at the strip is
    // not written again.
    if (rtaSource(useConsoleStore.getState().values) !== source) void rtaService.setSource(source)
  }, [mode, source, canPoint, hasConsole])
}

/**
 * minHeight 0 lets the body shrink below its content, so that the caption keeps its place in a low
 * widget.
 */
const Column = styled(WidgetSurface)(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: 2,
  '& small': {
    fontFamily: 'var(--cv-mono)',
    fontWeight: 400,
    color: theme.palette.text.secondary,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
  '& > div': { flex: 1, minHeight: 0, overflow: 'hidden' },
}))
