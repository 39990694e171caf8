import { fxId, type StripId } from '../../../shared/domain/entities'
import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import { INSERTS, namedSlot } from '../../../shared/fx/inserts'
import { useConsoleStore } from '../state/consoleStore'
import { api } from './api'
import { consoleService } from './consoleService'

// An insert with the External effect sends its strip out of the console and takes it back. When the device
// out there stops, every strip that runs through it goes silent until its insert is off.

const EXTERNAL_MODEL = 'EXT'

interface ExternalInsert {
  strip: StripId
  /** The insert's switch. */
  onKey: ParamKey
  on: boolean
}

const MODELS = Array.from({ length: 16 }, (_, at) => paramKey(fxId(at + 1), P.fxModel))

export function externalInserts(values: Readonly<ParamValues>): ExternalInsert[] {
  // Every page asks at each step of each fader: without such an effect, nothing is looked for among 200 inserts.
  if (!MODELS.some((key) => values[key] === EXTERNAL_MODEL)) return []
  return INSERTS.filter(({ slotKey }) => {
    const slot = namedSlot(values[slotKey])
    return slot !== undefined && values[paramKey(fxId(slot), P.fxModel)] === EXTERNAL_MODEL
  }).map(({ strip, onKey }) => ({ strip, onKey, on: isOn(values[onKey]) }))
}

/**
 * What a restore switches on: the inserts that the bypass switched off and that still are, or, when there
 * is none of them, every external insert that is off.
 */
export function restorableInserts(values: Readonly<ParamValues>, bypassed: readonly ParamKey[]): ParamKey[] {
  const off = externalInserts(values)
    .filter(({ on }) => !on)
    .map(({ onKey }) => onKey)
  const ours = off.filter((key) => bypassed.includes(key))
  return ours.length > 0 ? ours : off
}

export async function insertsToRestore(): Promise<ParamKey[]> {
  const bypassed = await api().params.getBypassedInserts()
  return restorableInserts(useConsoleStore.getState().values, bypassed.ok ? bypassed.value : [])
}

interface Bypass {
  switched: number
  /** So many the console has not taken. */
  missing: number
  /** False when a restore will not know which inserts these were. */
  noted: boolean
}

export async function bypassExternalInserts(): Promise<Bypass> {
  const on = externalInserts(useConsoleStore.getState().values)
    .filter((insert) => insert.on)
    .map(({ onKey }) => onKey)
  if (on.length === 0) return { switched: 0, missing: 0, noted: true }
  const missing = await switchAll(on, false)
  const switched = on.length - missing
  // Also what is missing: a restore passes over what is on.
  const noted = switched === 0 || (await api().params.addBypassedInserts(on)).ok
  return { switched, missing, noted }
}

/** Gives how many the console has not taken. */
export async function restoreExternalInserts(): Promise<number> {
  const keys = await insertsToRestore()
  if (keys.length === 0) return 0
  const missing = await switchAll(keys, true)
  if (missing === 0) await api().params.clearBypassedInserts()
  return missing
}

async function switchAll(keys: readonly ParamKey[], on: boolean): Promise<number> {
  const { missing } = await consoleService.setConfirmed(keys.map((key) => ({ key, value: on })))
  return missing.length
}
