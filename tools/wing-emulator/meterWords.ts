import { GR_FULL_SCALE_DB } from '../../src/main/protocol/wing/native/meterPlan'
import { stripRoot } from '../../src/main/protocol/wing/topology'
import { stripIndexOf } from '../../src/shared/domain/entities'
import { RTA_BANDS, RTA_FLOOR_DB, rtaBandHz } from '../../src/shared/domain/meters'
import { FADER_MIN_DB } from '../../src/shared/domain/params'
import { stripFromIndex76 } from '../../src/shared/fx/host'
import type { ParameterTree } from './ParameterTree'

/** Where a metered strip lives, as in "/ch/1", and its number, which gives it a movement of its own. */
export interface MeteredStrip {
  readonly root: string
  readonly index: number
}

const SILENCE_DB = -120

/** A strip's meter words at `t` seconds, in the order of the protocol. Its outputs follow the fader and the mutes. */
export function stripWords(tree: ParameterTree, { root, index }: MeteredStrip, t: number): number[] {
  const faderDb = tree.number(`${root}/fdr`, FADER_MIN_DB)
  const silent = faderDb <= -90 || tree.number(`${root}/mute`) === 1 || isGroupMuted(tree, tree.text(`${root}/tags`))
  const input = -30 + 18 * Math.sin(t * (0.7 + 0.13 * index)) + 6 * Math.random()
  const output = (side: number) =>
    silent ? SILENCE_DB : Math.min(0, input + 3 * Math.sin(t + side) + Math.min(0, faderDb))
  const reduction = Math.max(0, 6 * Math.sin(1.3 * t + index))
  return [
    input,
    input,
    output(0),
    output(1),
    input,
    reduction / GR_FULL_SCALE_DB.gate,
    input,
    reduction / GR_FULL_SCALE_DB.dyn,
  ].map((value) => value * 256)
}

function isGroupMuted(tree: ParameterTree, tags: string): boolean {
  for (const [, group] of tags.matchAll(/#M(\d+)/gi)) if (tree.number(`/mgrp/${Number(group)}/mute`) === 1) return true
  return false
}

/** A moving spectrum of the analyser's source: its second EQ band shows, and behind the fader its level does. */
export function rtaWords(tree: ParameterTree, t: number): number[] {
  const chosen = tree.number('/cfg/rta/rtasrc', 1) || tree.number('/cfg/rta/$src', 1)
  const strip = stripFromIndex76(chosen) ?? 'ch.1'
  const root = stripRoot(strip)
  const index = stripIndexOf(strip)
  const postFader = tree.text('/cfg/rta/rtatap') === 'POST'
  const bellDb = tree.number(`${root}/eq/on`) === 1 ? tree.number(`${root}/eq/2g`) : 0
  const bellHz = tree.number(`${root}/eq/2f`, 600)
  const faderDb = postFader ? Math.min(0, tree.number(`${root}/fdr`, FADER_MIN_DB)) : 0
  const levelDb = postFader && tree.number(`${root}/mute`) === 1 ? RTA_FLOOR_DB : -24 + faderDb
  const slope = index % 3 === 0 ? 1 : 0.4

  return Array.from({ length: RTA_BANDS }, (_, band) => {
    const hz = rtaBandHz(band)
    const bump = bellDb * Math.exp(-2 * Math.log2(hz / bellHz) ** 2)
    const tilt = -3 * Math.log2(hz / 1000) * slope - (hz < 40 ? 12 : 0) - (hz > 14_000 ? 10 : 0)
    const wobble = 3 * Math.sin(1.7 * t + 0.35 * band + index) + 2 * Math.random()
    return Math.max(RTA_FLOOR_DB, levelDb + tilt + bump + wobble) * 256
  })
}
