/*
 * Warns, by name, about strips of a linked desk that are not muted before 48 V is switched there.
 * On mount and then on a timer it asks the linked desk for a fixed set of keys, lays the answer
 * over what the plan has already read, and filters the given strips through playingInputsOf and
 * stripSilence. It renders nothing until a first answer has arrived, and nothing while no strip
 * qualifies.
 */
import Alert from '@mui/material/Alert'
import { useEffect, useState } from 'react'
import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { ioId, isInputStrip, type StripId } from '../../../../shared/domain/entities'
import { SILENCING_KEYS } from '../../../../shared/domain/groupSilence'
import { stripSilence } from '../../../../shared/domain/outlets'
import { P, type ParamKey, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { playingInputsOf } from '../../components/routing/patching'
import { api } from '../../services/api'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'

interface LinkedUnmutedNoteProps {
  label: string
  /** Where 48 V will be switched. */
  strips: readonly StripId[]
  /** What the plan has read of that desk. */
  planned: Readonly<ParamValues>
}

/**
 * Names those strips of the linked desk that aren't muted, also all the way down: wedges take them before the fader. Nothing
 * here follows that desk, so it is asked again and again.
 */
export function LinkedUnmutedNote({ label, strips, planned }: LinkedUnmutedNoteProps) {
  // Stays undefined until a first successful answer. A failed one is ignored, so the last good
  // values remain on show.
  const [read, setRead] = useState<ParamValues>()
  useEffect(() => {
    const ask = async () => {
      const answer = await api().linked.getValues(KEYS)
      if (answer.ok) setRead(answer.value)
    }
    void ask()
    // The timer's first tick comes after a full ASK_MS, hence the direct call before it.
    const asking = setInterval(ask, ASK_MS)
    return () => clearInterval(asking)
  }, [])
  if (!read) return null
  // The fresh reading is spread last and wins for keys present in both; the plan supplies the
  // rest.
  const values = { ...planned, ...read }
  const unmuted = playingInputsOf(strips, values).filter((strip) => stripSilence(values, strip) !== 'muted')
  if (unmuted.length === 0) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Not muted at {label}: {someNames(unmuted.map((strip) => numberedName(values, strip)))}. Mute there first: 48V
      thumps as it is switched.
    </Alert>
  )
}

const ASK_MS = 1000

const PATHS = [
  P.mute,
  P.tags,
  P.name,
  P.shownName,
  P.customLink,
  P.inputSourceGroup,
  P.inputSourceIndex,
  P.inputAltSourceOn,
  P.inputAltSourceGroup,
  P.inputAltSourceIndex,
]

/**
 * Counting starts at 1, so these run from signal 1 to signal 24.
 */
const USER_SIGNALS = Array.from({ length: 24 }, (_, at) => ioId('in', 'USR', at + 1))

const KEYS: ParamKey[] = [
  ...ALL_STRIPS.filter(isInputStrip).flatMap((strip) => PATHS.map((path) => paramKey(strip, path))),
  ...USER_SIGNALS.flatMap((signal) => [paramKey(signal, P.userSignalGroup), paramKey(signal, P.userSignalIndex)]),
  ...SILENCING_KEYS,
  ALT_SWITCH,
]
