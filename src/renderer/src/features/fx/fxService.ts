import { fxId, type StripId } from '../../../../shared/domain/entities'
import { P, type ParamChange, type ParamKey, type ParamValue, paramKey } from '../../../../shared/domain/params'
import { fxHostPosition, fxHostStrip, fxInsertSlotValue } from '../../../../shared/fx/host'
import { consoleService } from '../../services/consoleService'
import { getParam, useConsoleStore } from '../../state/consoleStore'

export type InsertPosition = 'pre' | 'post'

export interface Host {
  strip: StripId
  position: InsertPosition
}

const PATHS = {
  pre: { on: P.preInsertOn, slot: P.preInsertSlot },
  post: { on: P.postInsertOn, slot: P.postInsertSlot },
}

export const insertSlotKey = ({ strip, position }: Host): ParamKey => paramKey(strip, PATHS[position].slot)
export const insertOnKey = ({ strip, position }: Host): ParamKey => paramKey(strip, PATHS[position].on)

export const hostStripKey = (slot: number): ParamKey => paramKey(fxId(slot), P.fxHostStrip)
export const hostPositionKey = (slot: number): ParamKey => paramKey(fxId(slot), P.fxHostPosition)

/** From what the console reports of a slot. */
export function hostOf(strip: ParamValue | undefined, position: ParamValue | undefined): Host | undefined {
  const host = fxHostStrip(numberOf(strip))
  return host && { strip: host, position: fxHostPosition(numberOf(position)) }
}

const numberOf = (value: ParamValue | undefined) => (typeof value === 'number' ? value : undefined)

/** The insert that holds the slot now. */
const currentHost = (slot: number): Host | undefined =>
  hostOf(getParam(hostStripKey(slot)), getParam(hostPositionKey(slot)))

/** On the console an effect does nothing until it sits in a strip's insert; it sits in one at a time. */
export const fxService = {
  /** False when the strip has no such insert, or nothing was written. */
  async insert(slot: number, strip: StripId, position: InsertPosition): Promise<boolean> {
    const target = { strip, position }
    // A write to an insert that isn't there would be dropped, and the effect be off its old strip all the same.
    if (!(insertSlotKey(target) in useConsoleStore.getState().descriptors)) return false
    const host = currentHost(slot)
    const moves = host && (host.strip !== strip || host.position !== position)
    return consoleService.setMany([
      ...(moves ? emptied(host) : []),
      { key: insertSlotKey(target), value: fxInsertSlotValue(slot) },
      { key: insertOnKey(target), value: true },
    ])
  },

  async remove(slot: number): Promise<boolean> {
    const host = currentHost(slot)
    return host ? consoleService.setMany(emptied(host)) : true
  },

  /** The slot stays in its insert, which is switched off. */
  async setBypass(slot: number, bypass: boolean): Promise<boolean> {
    const host = currentHost(slot)
    return host ? consoleService.set(insertOnKey(host), !bypass) : false
  },
}

const emptied = (host: Host): ParamChange[] => [
  { key: insertSlotKey(host), value: 'NONE' },
  { key: insertOnKey(host), value: false },
]
