/*
 * Warns about what a proposal's gain and 48 V rows do beyond the row itself. The rows are first
 * sorted into strips and inputs, once per proposal; store selectors then check these against the
 * live console, so the notes change as the desk does. Three notes can result: other places fed by
 * the same input, strips now on their alt source, and open strips for which 48 V is switched.
 */
import Alert from '@mui/material/Alert'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { type EntityId, isStripId, type StripId } from '../../../../shared/domain/entities'
import { isPatchPath, isPreampPath, P, type ParamKey, splitParamKey } from '../../../../shared/domain/params'
import { inputOf } from '../../../../shared/domain/strips'
import type { AiProposalRow } from '../../../../shared/ipc/records'
import { alsoFed } from '../../components/routing/alsoFed'
import { outputTargets } from '../../components/routing/patching'
import { OpenStripsNote } from '../../components/strip/OpenStripsNote'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'

/** What the channel's page says beside gain and 48 V. Also once applied: Undo switches 48 V again. */
export function PreampNotes({ rows }: { rows: readonly AiProposalRow[] }) {
  const { set, switched, points } = useMemo(() => preampsIn(rows), [rows])
  const outputSizes = useConsoleStore(({ topology }) => topology?.outputGroups)
  const outputs = useMemo(() => outputTargets(outputSizes), [outputSizes])
  const others = useConsoleStore(({ values }) => {
    // A strip stands for the input it has at this moment, so the note follows a patch made at the
    // desk; a point that is no strip is taken as the input itself.
    const inputs = points.map((point) => (isStripId(point) ? inputOf(point, (key) => values[key]) : point))
    return alsoFed(values, outputs, inputs, set)
  })
  const unheard = useConsoleStore(({ values }) =>
    someNames(set.filter((strip) => isOnAlt(values, strip)).map((strip) => numberedName(values, strip))),
  )
  // filter builds a new array at each store update; useShallow compares its members, so that only
  // another set of strips draws the notes again. Strips on alt are left out, as their main input
  // isn't heard.
  const heard = useConsoleStore(useShallow(({ values }) => switched.filter((strip) => !isOnAlt(values, strip))))
  return (
    <>
      {others && (
        <Alert severity="warning" sx={{ my: 1 }}>
          {points.length === 1 ? 'This input also feeds' : 'These inputs also feed'} {others}. Gain and 48V act there,
          too.
        </Alert>
      )}
      {unheard && (
        <Alert severity="warning" sx={{ my: 1 }}>
          On alt source: {unheard}. Gain and 48V act on the main input, which isn’t heard now.
        </Alert>
      )}
      <OpenStripsNote atInputs strips={heard}>
        Mute first: 48V thumps as it is switched.
      </OpenStripsNote>
    </>
  )
}

interface Preamps {
  /** The strips whose gain or 48 V is set. */
  set: StripId[]
  /** Those whose 48 V is switched. */
  switched: StripId[]
  /** As the card names them: by their strip, or by the input itself. */
  points: EntityId[]
}

function preampsIn(rows: readonly AiProposalRow[]): Preamps {
  // A row with equal from and to still counts as set, but not as switched.
  const touched = rows.map(({ key, from, to }) => ({ ...splitParamKey(key as ParamKey), isChanged: from !== to }))
  const patched = touched.filter(({ path }) => isPatchPath(path))
  const preamps = touched.filter(({ path }) => isPreampPath(path))
  const stripsOf = (preamps: typeof touched) => {
    // Those of a strip that gets another input on the same card stand there by the input's own key.
    const isPatched = preamps.some(({ entity }) => !isStripId(entity))
    // With a gain row under an input's key and a patch row of strip A, the result is [A], while
    // points holds the input. Without such an input row, patch rows add nothing.
    const strips = [...preamps, ...(isPatched ? patched : [])].map(({ entity }) => entity).filter(isStripId)
    return [...new Set(strips)]
  }
  return {
    set: stripsOf(preamps),
    switched: stripsOf(preamps.filter(({ path, isChanged }) => isChanged && path === P.preampPhantom)),
    points: [...new Set(preamps.map(({ entity }) => entity))],
  }
}
