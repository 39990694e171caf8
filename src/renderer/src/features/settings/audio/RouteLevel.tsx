/*
 * Draws the level of a route as a bar whose length and colour follow its peak in dB. The hook that
 * reads the level can't be called under a condition, so `RouteLevel` chooses between components
 * instead: `LiveLevel`, which calls it, is mounted only while `isRunning` holds.
 */
import { styled } from '@mui/material/styles'
import { clamp } from '../../../../../shared/utils/faderLaw'
import { useRouteLevel } from './routerLevels'

const LOWEST_DB = -60
const SILENT_DB = -120

/** The level of a route, which is empty while nothing is routed. */
export const RouteLevel = ({ index, isRunning }: { index: number; isRunning: boolean }) =>
  isRunning ? <LiveLevel index={index} /> : <LevelBar peak={undefined} />

const LiveLevel = ({ index }: { index: number }) => <LevelBar peak={useRouteLevel(index)} />

function LevelBar({ peak }: { peak: number | undefined }) {
  // The bar spans -60 to 0 dB: a peak of -15 gives 45 / 60, so 0.75 of it is filled. Anything
  // above 0 stays at full length.
  const filled = peak === undefined ? 0 : clamp((peak - LOWEST_DB) / -LOWEST_DB, 0, 1)
  return (
    <Bar
      role="meter"
      aria-label="Level"
      aria-valuemin={LOWEST_DB}
      aria-valuemax={0}
      aria-valuenow={peak ?? SILENT_DB}
      data-level={levelOf(peak ?? SILENT_DB)}
    >
      <span style={{ transform: `scaleX(${filled})` }} />
    </Bar>
  )
}

/**
 * Both limits are exclusive: exactly -3 is still 'high', and exactly -12 is 'good'.
 */
const levelOf = (peak: number) => (peak > -3 ? 'over' : peak > -12 ? 'high' : 'good')

const Bar = styled('div')(({ theme: { palette } }) => ({
  height: 6,
  minWidth: 80,
  borderRadius: 3,
  overflow: 'hidden',
  background: palette.action.selected,
  '& span': {
    display: 'block',
    height: '100%',
    transformOrigin: 'left',
    transition: 'transform 80ms linear',
    background: palette.success.main,
  },
  '&[data-level=high] span': { background: palette.warning.main },
  '&[data-level=over] span': { background: palette.error.main },
}))
