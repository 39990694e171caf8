import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import type { ParamValue } from '../../../../shared/domain/params'
import { stripIndex76 } from '../../../../shared/fx/host'
import { consoleService } from '../../services/consoleService'
import { getParam } from '../../state/consoleStore'
import { meterStore } from '../../state/meterStore'
import { RTA_KEYS, useHasRta, useRtaSource } from '../../state/rtaSelectors'
import { useCanWrite } from '../../state/selectors'
import { windowStorage } from '../../utils/textStorage'

const KEPT_AS = 'corvane.eq-rta'
/** How long the console gets to move its analyser. */
const MOVE_TIMEOUT_MS = 4000

export interface EqRta {
  /** This console and its meter link can show a spectrum. */
  available: boolean
  on: boolean
  onThisStrip: boolean
  canMove: boolean
  moveFailed: boolean
  /** Somebody has pointed it elsewhere since it showed this strip. */
  wasTaken: boolean
  /** Only then is a spectrum drawn: another strip's never is. */
  showing: boolean
  sourceLabel: string
  toggle(): void
}

/**
 * The console's analyser behind the EQ of a strip. There is only one: it moves to the strip while its EQ is open, and
 * goes back afterwards unless somebody moved it meanwhile.
 */
export function useEqRta(strip: StripId): EqRta {
  const [wanted, setWanted] = useState(() => windowStorage.read(KEPT_AS) === '1')
  const hasRta = useHasRta()
  const hasBands = useStore(meterStore, ({ supported, layout }) => supported && (layout.rtaBands ?? 0) > 0)
  const source = useRtaSource()
  const canMove = useCanWrite(RTA_KEYS.source)
  const available = hasRta && hasBands
  const on = wanted && available
  const onThisStrip = source === strip

  useEffect(() => (on && canMove ? borrowRta(strip) : undefined), [on, canMove, strip])

  return {
    available,
    on,
    onThisStrip,
    canMove,
    moveFailed: useLasting(on && canMove && !onThisStrip, strip),
    wasTaken: useArrived(on, onThisStrip, strip) && !onThisStrip,
    showing: on && onThisStrip,
    sourceLabel: source ? stripDefaultLabel(source) : 'no source',
    toggle() {
      setWanted(!wanted)
      windowStorage.write(KEPT_AS, wanted ? '0' : '1')
    },
  }
}

interface Return {
  /** The strip whose EQ no longer borrows the analyser, and the source that it was borrowed from. */
  strip: number
  before: number
  /** The analyser stands there again: nobody else had moved it. */
  isBack: boolean
}

/** Between the EQs in this computer's windows. */
const returns = new BroadcastChannel('corvane.eq-rta')
/** Windows that follow the selection have gone on to the next strip by then. */
const RETURN_SETTLES_MS = 150

/** Gives what puts the analyser back. */
function borrowRta(strip: StripId): (() => void) | undefined {
  const number = stripIndex76(strip)
  if (number === undefined) return undefined
  let before: ParamValue | undefined
  const borrow = () => {
    const source = getParam(RTA_KEYS.source)
    if (source === number) return
    before = source
    void consoleService.set(RTA_KEYS.source, number)
  }
  borrow()

  let settled: ReturnType<typeof setTimeout> | undefined
  const onReturn = ({ data }: MessageEvent<Return>) => {
    // This EQ had the analyser from one that had borrowed it too: in the end it goes back to where that one found it.
    if ((before ?? number) === data.strip) before = data.before
    if (!data.isBack) return
    // The other EQ has closed and this one is still open: it takes the analyser again, unless somebody has moved it.
    clearTimeout(settled)
    settled = setTimeout(() => getParam(RTA_KEYS.source) === data.before && borrow(), RETURN_SETTLES_MS)
  }
  returns.addEventListener('message', onReturn)

  const giveBack = () => {
    returns.removeEventListener('message', onReturn)
    removeEventListener('beforeunload', giveBack)
    clearTimeout(settled)
    if (typeof before !== 'number') return
    const isBack = getParam(RTA_KEYS.source) === number
    if (isBack) void consoleService.set(RTA_KEYS.source, before)
    returns.postMessage({ strip: number, before, isBack } satisfies Return)
  }
  // A window that closes takes its page away as it is.
  addEventListener('beforeunload', giveBack)
  return giveBack
}

/** Long enough that the console has not refused the move: until it answers, the window shows what it asked for. */
const ARRIVED_MS = 1000

/** Whether the analyser has stood on the strip since it was turned on there. */
function useArrived(on: boolean, onThisStrip: boolean, strip: StripId): boolean {
  const [arrived, setArrived] = useState<StripId>()
  useEffect(() => {
    if (!on) setArrived(undefined)
    if (!on || !onThisStrip) return undefined
    const timer = setTimeout(() => setArrived(strip), ARRIVED_MS)
    return () => clearTimeout(timer)
  }, [on, onThisStrip, strip])
  return arrived === strip
}

/** Whether this has been so for the whole time-out, for the same strip. */
function useLasting(waiting: boolean, strip: StripId): boolean {
  const [lasted, setLasted] = useState<StripId>()
  useEffect(() => {
    if (!waiting) return undefined
    const timer = setTimeout(() => setLasted(strip), MOVE_TIMEOUT_MS)
    return () => {
      clearTimeout(timer)
      setLasted(undefined)
    }
  }, [waiting, strip])
  return waiting && lasted === strip
}
