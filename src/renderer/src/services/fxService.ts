import type { StripId } from '../../../shared/domain/entities'
import { isOn } from '../../../shared/domain/params'
import { fxInsertSlotValue } from '../../../shared/fx/host'
import { emptied, hostOf, type InsertPosition, insertOnKey, insertSlotKey } from '../../../shared/fx/inserts'
import { getParam, useConsoleStore } from '../state/consoleStore'
import { consoleService } from './consoleService'

/** On the console an effect does nothing until it sits in a strip's insert; it sits in one at a time. */
export const fxService = {
  /** False when the strip has no such insert, or nothing was written. */
  async insert(slot: number, strip: StripId, position: InsertPosition): Promise<boolean> {
    const target = { strip, position }
    // A write to an insert that isn't there would be dropped, and the effect be off its old strip all the same.
    if (!(insertSlotKey(target) in useConsoleStore.getState().descriptors)) return false
    const host = hostOf(slot, getParam)
    const moves = host && (host.strip !== strip || host.position !== position)
    return consoleService.setMany([
      ...(moves ? emptied(host) : []),
      { key: insertSlotKey(target), value: fxInsertSlotValue(slot) },
      // Switched on by a move, one whose outboard unit is away would silence the strip.
      { key: insertOnKey(target), value: !host || isOn(getParam(insertOnKey(host))) },
    ])
  },

  async remove(slot: number): Promise<boolean> {
    const host = hostOf(slot, getParam)
    return host ? consoleService.setMany(emptied(host)) : true
  },

  /** The slot stays in its insert, which is switched off. */
  async setBypass(slot: number, bypass: boolean): Promise<boolean> {
    const host = hostOf(slot, getParam)
    return host ? consoleService.set(insertOnKey(host), !bypass) : false
  },
}
