import { isStripId } from '../../../shared/domain/entities'
import {
  isOn,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  type PlannedChange,
  splitParamKey,
} from '../../../shared/domain/params'
import { afterPress, isSwitched } from '../../../shared/domain/switches'
import type { ConfirmedWrite } from '../../../shared/ipc/records'
import type { IpcError, IpcResult } from '../../../shared/ipc/results'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { getParam, useConsoleStore } from '../state/consoleStore'
import { numberedName } from '../state/identitySelectors'
import { reportedChanges } from '../state/reportedChanges'
import { useSessionStore } from '../state/sessionStore'
import { isHeard } from '../state/tabletMode'
import { type HeldBefore, unansweredWrites } from '../state/unansweredWrites'
import { someNames } from '../utils/someNames'
import { api } from './api'
import { warnOfFutile } from './futileSwitches'
import { notify, notifyError } from './notices'

/** Every change of the console goes through here: it shows at once, then travels. */
export const consoleService = {
  /** One discrete change: a button, a typed value, a choice. */
  set: (key: ParamKey, value: ParamValue): Promise<boolean> => consoleService.setMany([{ key, value }]),

  /** One request, in the order given. False when nothing was written. */
  async setMany(changes: readonly ParamChange[]): Promise<boolean> {
    const { allowed } = permitted(changes)
    warnOfFutile(allowed)
    return allowed.length > 0 && (await write(allowed, () => api().params.set(allowed))).length === 0
  },

  /**
   * For what may say "done" only when the console says so, or builds on the values: answered once they have been read
   * back. What is missing is no longer shown. It takes up to five seconds when the console has fallen silent.
   */
  async setConfirmed(changes: readonly PlannedChange[]): Promise<ConfirmedWrite> {
    const { allowed, denied } = permitted(changes)
    const missed = allowed.length > 0 ? await write(allowed, () => api().params.setConfirmed(allowed)) : []
    return { missing: [...missed, ...denied] }
  },

  toggle: (key: ParamKey): Promise<boolean> =>
    consoleService.set(key, afterPress(key, getParam(key), reportedChanges.switchedMsAgo(key))),

  /**
   * A button that acts while it is held, such as talkback: writes `down` now, and `up` once the function that it gives
   * is called. Calling that again does nothing, so that a pointer that goes up and then leaves the button may both call
   * it. Call it also when the button goes or gets another action. When the whole page goes, with its window or with the
   * tablet's link, the computer writes `up` by itself.
   */
  hold(key: ParamKey, down: ParamValue, up: ParamValue): () => void {
    let isHeld = canWrite(key)
    if (!isHeld) warnRefused([key])
    else {
      warnOfFutile([{ key, value: down }])
      const press = () => api().params.press(key, down, up)
      void write([{ key, value: down }], press, { isHeld: true }).then((missed) => {
        isHeld &&= missed.length === 0
      })
    }
    return () => {
      // Also for who may no longer write it: the microphone must not stay open.
      if (isHeld) void write([{ key, value: up }], () => api().params.release(key))
      isHeld = false
    }
  },

  /** A movement under a finger: the console is told at most once a frame, and nothing waits for an answer. */
  gesture: {
    /** False without a console, or when one of the keys may not be written: then the movement must not start. */
    begin(keys: readonly ParamKey[]): boolean {
      if (!isHeard() || !isReachable()) return false
      if (!keys.every(canWrite)) {
        warnRefused(keys)
        return false
      }
      const { values } = useConsoleStore.getState()
      const seen = keys.flatMap((key) => (values[key] === undefined ? [] : { key, value: values[key] }))
      api().params.beginTouch([...keys], seen)
      return true
    },

    update: (key: ParamKey, value: ParamValue): void => consoleService.gesture.updateMany([{ key, value }]),

    /** What one movement changes together, shown at once. */
    updateMany(changes: readonly ParamChange[]): void {
      const allowed = changes.filter(({ key }) => canWrite(key))
      if (allowed.length === 0 || !isReachable()) return
      reportedChanges.noteMoves(allowed)
      useConsoleStore.getState().apply(allowed)
      for (const { key, value } of allowed) moving.set(key, value)
      frame ??= requestAnimationFrame(sendMoving)
    },

    end(keys: readonly ParamKey[]): void {
      sendMoving()
      api().params.endTouch([...keys])
    },
  },
}

/** Shows the changes at once, takes back those that the computer refuses or the console misses, and yields their keys. */
async function write(
  changes: readonly ParamChange[],
  send: () => Promise<IpcResult<void>> | Promise<IpcResult<ConfirmedWrite>>,
  { isHeld = false } = {},
): Promise<ParamKey[]> {
  const before: HeldBefore = new Map(changes.map(({ key }) => [key, getParam(key)]))
  const isShown = isHeard()
  if (isShown) {
    unansweredWrites.add(before)
    reportedChanges.noteWrites(changes)
    useConsoleStore.getState().apply(changes, true)
  }
  const written = await send()
  const missed = written.ok ? (written.value?.missing ?? []) : changes.map(({ key }) => key)
  // What has never been shown must not leave an earlier press on the screen that is refused as well.
  if (isShown) {
    takeBack(
      changes.filter(({ key }) => missed.includes(key)),
      before,
    )
    unansweredWrites.delete(before)
  }
  if (!written.ok) tellRefused(written.error, changes, isHeld)
  return missed
}

/**
 * Whoever has muted what whistles looks at the stage, not at the button. By now that is as the console has it: of two presses
 * that got lost, the second began from a MUTE that never was.
 */
function tellRefused(error: IpcError, changes: readonly ParamChange[], isHeld: boolean): void {
  const { values } = useConsoleStore.getState()
  const isMute = ({ key, value }: ParamChange) => splitParamKey(key).path === P.mute && isSwitched(values[key], value)
  const mutes = changes.filter(isMute)
  if (mutes.length === 0) {
    notifyError(error)
    return
  }
  const names = mutes.map(({ key }) => {
    const { entity } = splitParamKey(key)
    return isStripId(entity) ? numberedName(values, entity) : entity.replace('mgrp.', 'Mute group ')
  })
  const leftAs = mutes.some(({ value }) => isOn(value)) ? 'open' : 'muted'
  const held = mutes.map(({ key, value }) => ({ key, value: !isOn(value) }))
  const be = error.code === 'NOT_CONNECTED' ? 'may still be' : names.length === 1 ? 'is still' : 'are still'
  // Once a push-to-talk key is up again, whoever read that its microphone is still muted would open it for good.
  const text = `${someNames(names)} ${be} ${leftAs}: ${error.message}`
  notify('error', text, isHeld ? undefined : { leftAs, held })
}

/**
 * A key that held nothing keeps what was written, and one that shows something newer keeps that. But a switch goes off: a
 * MUTE pressed before the console is there would stay red over an open microphone.
 */
function takeBack(refused: readonly ParamChange[], before: HeldBefore): void {
  const writes = [...unansweredWrites]
  const later = writes.slice(writes.indexOf(before) + 1)
  const due = refused.flatMap(({ key, value }) => {
    const held = before.get(key) ?? (value === true ? false : undefined)
    const next = later.find((write) => write.has(key))
    // The next write of the key began from the refused value, which must not come back with it.
    next?.set(key, held)
    return next || held === undefined || getParam(key) !== value ? [] : [{ key, value: held }]
  })
  useConsoleStore.getState().apply(due, true)
}

const moving = new Map<ParamKey, ParamValue>()
let frame: number | undefined

function sendMoving(): void {
  if (frame !== undefined) cancelAnimationFrame(frame)
  frame = undefined
  if (moving.size === 0) return
  const changes = [...moving].map(([key, value]) => ({ key, value }))
  moving.clear()
  api().params.setFast(changes)
}

/** Nobody answers to a movement: without a console it would stay on the screen. */
export function isReachable(): boolean {
  const isReached = isLive(useConnectionStore.getState().connection)
  if (!isReached) notify('error', 'No console connected')
  return isReached
}

const canWrite = (key: ParamKey) => useSessionStore.getState().canWrite(key)

/** Says which changes the user may not make. */
function permitted(changes: readonly ParamChange[]): { allowed: ParamChange[]; denied: ParamKey[] } {
  const allowed = changes.filter(({ key }) => canWrite(key))
  const denied = changes.filter(({ key }) => !canWrite(key)).map(({ key }) => key)
  if (denied.length > 0) warnRefused(denied)
  return { allowed, denied }
}

function warnRefused(keys: readonly ParamKey[]): void {
  notify('warning', `You don't have permission to change ${keys.length === 1 ? keys[0] : `${keys.length} parameters`}`)
}
