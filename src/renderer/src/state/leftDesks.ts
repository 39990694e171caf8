import { create } from 'zustand'
import { type ConnectionState, liveSerial } from '../../../shared/domain/connection'
import { isEmulatorTarget } from '../../../shared/domain/console'
import type { ParamValues } from '../../../shared/domain/params'
import { isRecord, keptRecords } from '../utils/keptRecords'
import { sureStorage } from '../utils/sureStorage'
import { useConnectionStore } from './connectionStore'
import { useConsoleStore } from './consoleStore'

export interface LeftDesk {
  /** The name of the desk, until somebody has closed the warning that something was left on there. */
  name?: string | undefined
}

interface LeftDesks<Kept> {
  /** The desks that control has left while it was on there, by their serial number. */
  readonly waiting: Readonly<Record<string, Partial<Kept> & LeftDesk>>
  /** Somebody knows of what was left on there, or has turned it off at the desk itself. */
  closeWarning(serial: string): void
}

/** Marked until then. */
export const isLeftAnywhere = ({ waiting }: Pick<LeftDesks<object>, 'waiting'>): boolean =>
  Object.values(waiting).some(({ name }) => name)

interface Sound<Kept> {
  storageKey: string
  /** Also when this window hasn't turned it on. Asked as the link to the desk ends. */
  isOn(values: Readonly<ParamValues>): boolean
  /** Before the first desk is looked at: what else was kept over the restart. */
  restore?(): Promise<void>
  /** Another desk is in control: it gets its own back, and what is given waits for the one before. */
  exchange?(own: Partial<Kept> | undefined): Kept | undefined
}

interface Desks<Kept> extends Pick<LeftDesks<Kept>, 'waiting'> {
  /** The desk in control, or the last one. Absent while no serial number was known. */
  current?: string
  /** Its name. Absent for the emulator, which nobody hears. */
  name?: string | undefined
}

/** Nobody sees the pages of a desk that control has left, and what is on there is heard all the same. */
export function createLeftDesks<Kept extends object>({ storageKey, isOn, restore, exchange }: Sound<Kept>) {
  const read = () => keptRecords.read<Desks<Kept>>(storageKey, ({ waiting }) => isRecord(waiting))
  let desks: Desks<Kept> = read() ?? { waiting: {} }
  let wasOn = false

  const useLeftDesks = create<LeftDesks<Kept>>()(() => ({
    waiting: desks.waiting,
    closeWarning(serial) {
      const left = desks.waiting[serial]
      if (left?.name) keep({ ...desks, waiting: { ...desks.waiting, [serial]: { ...left, name: undefined } } })
    },
  }))

  function keep(next: Desks<Kept>): void {
    desks = next
    void keptRecords.write(storageKey, desks)
    useLeftDesks.setState({ waiting: desks.waiting })
  }

  function follow(connection: ConnectionState): void {
    const serial = liveSerial(connection)
    if (!serial) return
    const { identity, target } = connection
    const name = isEmulatorTarget(target) ? undefined : identity?.name || target?.host
    if (serial === desks.current && name === desks.name) return
    const waiting = { ...desks.waiting }
    if (desks.current && serial !== desks.current) {
      const kept = exchange?.(waiting[serial])
      if (kept || wasOn) waiting[desks.current] = { ...(kept as Kept), name: desks.name }
      delete waiting[serial]
    }
    keep({ current: serial, name, waiting })
  }

  void Promise.all([sureStorage.restore([storageKey]), restore?.()]).then(() => {
    desks = read() ?? desks
    useLeftDesks.setState({ waiting: desks.waiting })
    follow(useConnectionStore.getState().connection)
    useConnectionStore.subscribe(({ connection }, { connection: before }) => {
      // Not later: the values of the next desk come before its serial number.
      if (liveSerial(before)) wasOn = !liveSerial(connection) && isOn(useConsoleStore.getState().values)
      follow(connection)
    })
  })
  return useLeftDesks
}
