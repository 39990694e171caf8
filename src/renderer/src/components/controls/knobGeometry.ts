import type { Point } from '../gestures/svgPoint'

/** The travel in degrees, clockwise from straight up. */
export const START_ANGLE = -135
export const END_ANGLE = 135

/** The angle at a place on the travel, from 0 to 1. */
export const knobAngle = (position: number): number => START_ANGLE + position * (END_ANGLE - START_ANGLE)

/** The point at an angle on a circle round (center, center). */
export function pointAt(center: number, radius: number, angle: number): Point {
  const radians = (angle * Math.PI) / 180
  return { x: center + radius * Math.sin(radians), y: center - radius * Math.cos(radians) }
}

/** A clockwise arc as the path of an SVG. */
export function arcPath(center: number, radius: number, fromAngle: number, toAngle: number): string {
  const from = pointAt(center, radius, fromAngle)
  const to = pointAt(center, radius, toAngle)
  const isLarge = toAngle - fromAngle > 180 ? 1 : 0
  return `M ${from.x} ${from.y} A ${radius} ${radius} 0 ${isLarge} 1 ${to.x} ${to.y}`
}
