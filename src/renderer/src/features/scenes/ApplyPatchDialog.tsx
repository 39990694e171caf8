/*
 * Previews what a patch list would change on one desk or on two, and writes it once confirmed.
 * planPatch compares the lines with a desk's values, and patchChanges turns the resulting rows
 * into parameter changes according to the ticked options; the preview, the count on the button and
 * the write all rest on that pair. Values of the desk in control come live from the console store,
 * those of the linked desk are read on request by useLinkedValues. Applying first checks that the
 * basis still holds, then writes desk by desk, and closes the dialog only if everything was
 * applied.
 */
import Alert from '@mui/material/Alert'
import Checkbox from '@mui/material/Checkbox'
import DialogContentText from '@mui/material/DialogContentText'
import FormControlLabel from '@mui/material/FormControlLabel'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { type IoId, isStripId, type StripId, stripIds } from '../../../../shared/domain/entities'
import type { LinkedWriteResult } from '../../../../shared/domain/linkedDesk'
import {
  P,
  type ParamChange,
  type ParamKey,
  type ParamValues,
  type PlannedChange,
  splitParamKey,
} from '../../../../shared/domain/params'
import type { PatchList } from '../../../../shared/domain/patchLists'
import { type IpcResult, ok } from '../../../../shared/ipc/results'
import { writableBy } from '../../../../shared/permissions/permissions'
import { sameContent } from '../../../../shared/utils/sameContent'
import { FormDialog } from '../../components/controls/FormDialog'
import { entityShortLabel } from '../../components/pickers/paramLabels'
import { OpenStripsNote } from '../../components/strip/OpenStripsNote'
import { api } from '../../services/api'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { deskUnreadAdvice, isLive, isUnread, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { isLinkedReady, useLinkedStore } from '../../state/linkedStore'
import { useSessionStore } from '../../state/sessionStore'
import { useDeskLeft } from '../../state/useDeskLeft'
import { useManagesConnection } from '../../state/useManagesConnection'
import { LinkedUnmutedNote } from './LinkedUnmutedNote'
import { PatchTable } from './PatchTable'
import {
  countPhantom,
  listsPhantom,
  type PatchOptions,
  type PatchRow,
  patchChanges,
  pickPlanValues,
  planPatch,
} from './patchPlan'
import { readLinked } from './readLinked'

export type PatchTarget = 'primary' | 'linked' | 'both'

interface ApplyPatchDialogProps {
  list: PatchList
  /** Of the desk in control. */
  channels: number
  target?: PatchTarget | undefined
  onClose: () => void
}

/**
 * The rows were worked out against exactly these values. They travel together because patchChanges
 * needs both, and rows from one reading with values from another would give wrong changes.
 */
interface DeskPlan {
  desk: 'primary' | 'linked'
  label: string
  rows: PatchRow[]
  values: ParamValues
}

/**
 * Used to find out what the options would add, whether or not they are ticked.
 */
const ALL_OPTIONS: PatchOptions = { phantom: true, mono: true }

const plural = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`

/** Shows what a list changes on each desk before it does. */
export function ApplyPatchDialog({ list, channels, target: asked = 'primary', onClose }: ApplyPatchDialogProps) {
  // The selector builds a new object on each call. Compared by identity it would count as changed
  // every time, so useShallow compares the fields.
  const { settings, connection, ready } = useLinkedStore(
    useShallow(({ state }) => ({ ...state, ready: isLinkedReady(state) })),
  )
  // Settled once, on opening: a dialog asked for the linked desk starts on the desk in control if
  // the other isn't ready. Later changes of readiness don't move the choice.
  const [target, setTarget] = useState<PatchTarget>(ready ? asked : 'primary')
  // Switching 48V and making inputs mono both have to be chosen on purpose, so neither starts
  // ticked.
  const [options, setOptions] = useState<PatchOptions>({ phantom: false, mono: false })
  /** At which inputs of the desk in control 48V was to be switched as that was ticked. */
  const [ticked, setTicked] = useState<readonly IoId[]>([])
  const unread = useConnectionStore((store) => isUnread(store.connection))
  const connected = useConnectionStore((store) => isLive(store.connection))
  const managesConnection = useManagesConnection()
  const mayWrite = writableBy(useSessionStore(({ policy }) => policy))
  useDeskLeft(onClose)

  // Lines beyond the last channel have nowhere to go: 40 lines on a desk of 32 channels look at
  // 32.
  const count = Math.min(list.lines.length, channels)
  const values = useConsoleStore(useShallow((console) => pickPlanValues(console.values, count)))
  const isAlt = useConsoleStore(({ values }) => stripIds('ch', count).some((strip) => isOnAlt(values, strip)))
  const linkedChannels = connection.topology?.strips.ch ?? 0
  // False means that there is nothing to read. "linked" and "both" are passed on as they are, so
  // that switching between them reads again.
  const { linked, readLinkedAgain } = useLinkedValues(target !== 'primary' && ready && target, list, linkedChannels)
  // A failure counts as an answer, too. With "both", the desk in control can then still be applied
  // although the other couldn't be read.
  const awaitsLinked = target !== 'primary' && !linked

  // The desk in control comes first, and apply writes in this order. The linked desk has a plan
  // only once its values are there; until then "linked" alone gives no plans, hence a total of 0
  // and nothing to submit.
  const plans = useMemo(() => {
    const found: DeskPlan[] = []
    if (target !== 'linked') {
      const rows = planPatch(list.lines, values, channels)
      found.push({ desk: 'primary', label: settings.primaryLabel, rows, values })
    }
    if (target !== 'primary' && linked?.values) {
      const rows = planPatch(list.lines, linked.values, linkedChannels)
      found.push({ desk: 'linked', label: settings.label, rows, values: linked.values })
    }
    return found
  }, [target, list, values, channels, linked, linkedChannels, settings])

  // What would be written with the options as ticked now, including changes the user isn't
  // permitted to make.
  const changesOf = ({ rows, values }: DeskPlan) => patchChanges(rows, values, options)
  const isPermitted = ({ key }: ParamChange) => mayWrite(key)
  // What could be written with both options on, limited to what the user may change. The option
  // labels take their counts from here, so they can say what a tick will do before it is made.
  const offeredBy = ({ rows, values }: DeskPlan) => patchChanges(rows, values, ALL_OPTIONS).filter(isPermitted)
  const linkedPlan = plans.find(({ desk }) => desk === 'linked')
  const planned = plans.flatMap(changesOf)
  const total = planned.filter(isPermitted).length
  // With 12 planned changes of which 9 are permitted, the button says 9 and the notice says 3 left
  // out. The write is handed all 12 and turns the 3 away itself, so the result isn't whole and the
  // dialog stays open.
  const denied = planned.length - total
  const offered = plans.flatMap(offeredBy)
  const phantom = countPhantom(offered)
  const stereo = offered.filter(({ key }) => splitParamKey(key).path === P.ioMode).length

  // A set, because the same input can turn up in several lines and on both desks, and is to be
  // named once.
  const unclear = new Set(
    plans.flatMap(({ rows }) =>
      rows.filter((row) => row.phantomUnclear && listsPhantom(row)).map(({ source }) => source),
    ),
  )

  // Planned with both options on, whatever is ticked, so that the list taken at the tick and the
  // one taken at applying are comparable. Changes that carry no input drop out.
  const inputsNow = () =>
    patchChanges(planPatch(list.lines, values, channels), values, ALL_OPTIONS).flatMap(({ input }) => input ?? [])

  // Both checks come before the first write, so a refusal leaves both desks untouched. Only inputs
  // that have been added since the tick stop it; if some have dropped out, the rest were agreed to
  // already.
  async function apply() {
    // The table follows the patch without a word.
    if (options.phantom && target !== 'linked' && !inputsNow().every((input) => ticked.includes(input))) {
      // The new inputs are taken over along with the warning, so the next press passes unless the
      // console changes yet again.
      setTicked(inputsNow())
      return notify('warning', 'The console has changed since you ticked 48V. Check the list, then apply it.')
    }
    if (target !== 'primary' && linked?.values) {
      // This read also puts the new values into the state. After the warning the table shows them,
      // and a second press compares against them.
      const now = await readLinkedAgain()
      // Somebody patches there meanwhile: the names would go to the inputs of the band before.
      if (now.ok && !sameContent(now.value, linked.values))
        return notify('warning', `${settings.label} has changed since it was read. Check the list, then apply it.`)
    }
    // All in one notice: whoever looks away after the first of two believes that it is done on both desks.
    const report: string[] = []
    // A linked desk that couldn't be read has no plan, so the loop below would pass over it in
    // silence. It is reported here and makes the result incomplete.
    if (target === 'both' && linked?.failure && !linked.values) report.push(`${settings.label}: ${linked.failure}`)
    let isWhole = report.length === 0
    for (const plan of plans) {
      const changes = changesOf(plan)
      // A desk that already matches the list is neither written to nor mentioned in the report.
      if (changes.length === 0) continue
      // One desk after the other, and a failure on the first doesn't keep the second from being
      // written. Both ways answer in the same form, so the report needn't tell them apart.
      const written = await (plan.desk === 'primary' ? writeHere(changes) : api().linked.set(changes))
      report.push(`${plan.label}: ${written.ok ? summary(written.value) : written.error.message}`)
      // Anything denied, unknown or missing counts: 9 applied out of 10 keep the dialog open. Once
      // false, it stays false for the desks that follow.
      isWhole &&= written.ok && written.value.applied === changes.length
    }
    // The dialog then shows what is left to apply.
    if (!isWhole) {
      // The desk in control updates through the store, but the linked one has to be read again to
      // show what is left.
      if (linked) void readLinkedAgain()
      return notify('warning', `“${list.name}” isn’t applied in full · ${report.join(' · ')}`)
    }
    notify('success', `Applied “${list.name}” · ${report.join(' · ')}`)
    onClose()
  }

  return (
    <FormDialog
      title={`Apply “${list.name}”`}
      submitLabel={total === 0 ? 'Nothing to change' : `Apply ${plural(total, 'change')}`}
      width="md"
      whileBusy="keep"
      valid={total > 0 && !awaitsLinked && !unread && (connected || target === 'linked')}
      onCancel={onClose}
      onSubmit={apply}
    >
      <DialogContentText sx={{ mb: 2 }}>
        Each line names the input that feeds that channel on the desk. Input patching isn’t changed.
      </DialogContentText>
      {ready && (
        <ToggleButtonGroup
          exclusive
          value={target}
          onChange={(_, chosen: PatchTarget | null) => chosen && setTarget(chosen)}
          aria-label="Apply to"
          sx={{ mb: 2, '& .MuiToggleButton-root': { px: 2 } }}
        >
          <ToggleButton value="primary">{settings.primaryLabel}</ToggleButton>
          <ToggleButton value="linked">{settings.label}</ToggleButton>
          <ToggleButton value="both">Both</ToggleButton>
        </ToggleButtonGroup>
      )}
      {unread && (
        <Alert severity="warning" sx={{ mb: 2 }}>
          Nothing can be applied: part of the desk could not be read. {deskUnreadAdvice(managesConnection)}
        </Alert>
      )}
      {target !== 'primary' && linked?.failure && (
        <Alert severity="warning" sx={{ mb: 2 }}>
          {linked.failure}
        </Alert>
      )}
      {awaitsLinked && <Typography sx={{ mb: 2 }}>Reading {settings.label}…</Typography>}
      {isAlt && target !== 'linked' && (
        <Alert severity="warning" sx={{ mb: 2 }}>
          Channels play their alt sources. The list names their main inputs, which aren’t heard now.
        </Alert>
      )}
      {/* Above the tables: a long list would hide them until it has been applied. */}
      {stereo > 0 && (
        <Alert severity="warning" icon={false} sx={{ mb: 1 }}>
          <Option
            on={options.mono}
            onChange={(mono) => setOptions({ ...options, mono })}
            label={`Make the ${stereo} stereo ${stereo === 1 ? 'input' : 'inputs'} mono first. Left stereo, a name lands on both inputs of the pair; tick this unless the pair is meant to be stereo.`}
          />
        </Alert>
      )}
      <Option
        on={options.phantom}
        onChange={(phantom) => {
          setOptions({ ...options, phantom })
          // Taken at the moment of the click, as the basis that apply compares with later.
          setTicked(inputsNow())
        }}
        label={`Also set 48V as listed${phantomText(phantom)}${phantom.on === 0 && phantom.off > 0 ? '' : ONCE_PLUGGED_IN}`}
      />
      {options.phantom && (
        <OpenStripsNote
          atInputs
          strips={phantomStrips(plans.filter(({ desk }) => desk === 'primary').flatMap(offeredBy))}
        >
          Mute first: 48V thumps as it is switched.
        </OpenStripsNote>
      )}
      {options.phantom && linkedPlan && (
        <LinkedUnmutedNote
          label={settings.label}
          strips={phantomStrips(offeredBy(linkedPlan))}
          planned={linkedPlan.values}
        />
      )}
      {options.phantom && unclear.size > 0 && (
        <Alert severity="warning" sx={{ my: 1 }}>
          48V is on where only one of the lines for an input asks for it: {[...unclear].join(', ')}.
        </Alert>
      )}
      {denied > 0 && (
        <Alert severity="warning" sx={{ my: 1 }}>
          {plural(denied, 'change')} left out: not permitted for the current user.
        </Alert>
      )}
      {plans.map(({ desk, label, rows }) => (
        <section key={desk}>
          {(ready || desk === 'linked') && (
            <Typography component="h3" variant="subtitle1" sx={{ mt: 2, mb: 0.5, fontWeight: 700 }}>
              {label}
            </Typography>
          )}
          <PatchTable
            rows={rows}
            setsPhantom={options.phantom}
            label={plans.length === 2 || desk === 'linked' ? `What changes on ${label}` : 'What changes'}
          />
        </section>
      ))}
    </FormDialog>
  )
}

/**
 * Left out of the label when 48V would only be turned off, since the warning is about turning it
 * on.
 */
const ONCE_PLUGGED_IN = ' (only once everything is plugged in: 48V into the wrong device can damage it)'

/** Where 48 V will be switched. */
const phantomStrips = (changes: readonly ParamChange[]): StripId[] =>
  changes
    .map(({ key }) => splitParamKey(key))
    .filter(({ path }) => path === P.preampPhantom)
    .map(({ entity }) => entity)
    .filter(isStripId)

/** ": on at 2, OFF at 6 inputs" */
function phantomText({ on, off }: { on: number; off: number }): string {
  // A count of 0 yields false and is filtered out, so no "on at 0" appears.
  const places = [on > 0 && `on at ${on}`, off > 0 && `OFF at ${off}`].filter(Boolean)
  if (places.length === 0) return ''
  // The noun follows the number next to it, which is the last one: 2 on and 1 off read "on at 2,
  // OFF at 1 input", while 1 on and none off read "on at 1 input".
  return `: ${places.join(', ')} ${(off || on) === 1 ? 'input' : 'inputs'}`
}

interface OptionProps {
  on: boolean
  onChange: (on: boolean) => void
  label: string
}

const Option = ({ on, onChange, label }: OptionProps) => (
  <FormControlLabel control={<Checkbox checked={on} onChange={(_, next) => onChange(next)} />} label={label} />
)

/** The linked desk's part of a plan, read anew for each target. What was read stays until another answer comes. */
function useLinkedValues(target: PatchTarget | false, list: PatchList, channels: number) {
  const [linked, setLinked] = useState<{ values?: ParamValues; failure?: string }>()
  // The number of the newest read. It lives in a ref because it must survive renders without
  // causing any.
  const latest = useRef(0)
  const read = useCallback(async () => {
    const asked = ++latest.current
    const answer = await readLinked(Math.min(list.lines.length, channels))
    // Only the newest read may change the state: if read 1 answers after read 2 has started, its
    // answer is dropped here, though its caller still gets it. A success replaces everything and
    // so clears an old failure; a failure is put beside the values read before.
    if (asked === latest.current)
      setLinked((before) => (answer.ok ? { values: answer.value } : { ...before, failure: answer.error.message }))
    return answer
  }, [list, channels])
  // Each change of target, list or channel count reads anew. The cleanup raises the number, so an
  // answer still under way is no longer stored after such a change or after closing.
  useEffect(() => {
    if (target) void read()
    return () => {
      latest.current++
    }
  }, [target, read])
  return { linked, readLinkedAgain: read }
}

/**
 * Sieves the changes twice, first by what this console has, then by what the user may write, and
 * sends the rest. Of 10 changes with 9 known, 7 allowed and 1 missing afterwards, it reports 6
 * applied, 2 denied and 1 unknown. The stores are read directly, so the state at the moment of
 * writing decides and not that of the last render.
 */
async function writeHere(changes: readonly PlannedChange[]): Promise<IpcResult<LinkedWriteResult>> {
  const { descriptors } = useConsoleStore.getState()
  const { canWrite } = useSessionStore.getState()
  const known = changes.filter(({ key }) => key in descriptors)
  const allowed = known.filter(({ key }) => canWrite(key))
  const { missing } = await consoleService.setConfirmed(allowed)
  return ok({
    applied: allowed.length - missing.length,
    denied: known.length - allowed.length,
    unknown: changes.length - known.length,
    missing,
  })
}

function summary({ applied, denied, unknown, missing }: LinkedWriteResult): string {
  // Of a console that has gone nobody knows: 48V may be on.
  const isAnswering = isLive(useConnectionStore.getState().connection)
  // Parts with nothing to tell are dropped. With 6 applied, 2 denied and 1 unknown the text is "6
  // (2 not permitted, 1 not on that desk)"; without notes it is the bare number.
  const notes = [
    denied > 0 && `${denied} not permitted`,
    unknown > 0 && `${unknown} not on that desk`,
    missing.length > 0 && `not ${isAnswering ? 'taken' : 'confirmed'}: ${namesOf(missing)}`,
  ].filter(Boolean)
  return notes.length > 0 ? `${applied} (${notes.join(', ')})` : `${applied}`
}

/**
 * Keeps the notice short: of 5 keys, 3 are named and the rest becomes "and 2 more".
 */
const NAMED = 3

/** "LCL 2 name, CH 3 48V and 4 more" */
function namesOf(keys: readonly ParamKey[]): string {
  const names = keys.slice(0, NAMED).map((key) => {
    const { entity, path } = splitParamKey(key)
    const what = path === P.preampPhantom ? '48V' : path
    // Only labels of the form "in.LCL.2" are rewritten, here to "LCL 2"; others don't match and
    // stay as they are.
    return `${entityShortLabel(entity).replace(/^in\.(.+)\.(\d+)$/, '$1 $2')} ${what}`
  })
  return `${names.join(', ')}${keys.length > NAMED ? ` and ${keys.length - NAMED} more` : ''}`
}
