/*
 * Lets the user patch a run of neighbouring points to a run of neighbouring sources, with a
 * preview and warnings before anything is sent. Four choices are kept as state: first point,
 * length, source group and first source number. Each render derives a plan from them, and the
 * preview, the warnings, the submit button and the write all use that one plan, so what is shown
 * is what is sent. The warnings also read the live console values and therefore follow changes
 * made elsewhere while the dialog is open.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { isStripId, parseIoId, type StripId } from '../../../../shared/domain/entities'
import {
  type Aes50Port,
  aes50Path,
  isPatchPath,
  type ParamChange,
  type ParamValues,
  paramKey,
  splitParamKey,
} from '../../../../shared/domain/params'
import { sourceGroupSize } from '../../../../shared/domain/sourceGroups'
import { canWriteParam } from '../../../../shared/permissions/permissions'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { FormDialog } from '../../components/controls/FormDialog'
import { NumberField } from '../../components/pickers/NumberField'
import {
  type BlockPatchPlan,
  fedBy,
  groupLabel,
  inputSourceEntity,
  type PatchTarget,
  planBlockPatch,
  sourceIndexLabel,
} from '../../components/routing/patching'
import { takenOff } from '../../components/routing/takenOff'
import { OpenStripsNote } from '../../components/strip/OpenStripsNote'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useSessionStore } from '../../state/sessionStore'
import { useDeskLeft } from '../../state/useDeskLeft'
import { someNames } from '../../utils/someNames'

interface BlockPatchDialogProps {
  title: string
  /** Every point of the page, in its order. */
  targets: readonly PatchTarget[]
  /** The source groups offered. */
  groups: readonly string[]
  /**
   * Called on cancel, and after a submit once no change is reported missing.
   */
  onClose: () => void
}

const USUAL_RUN = 16

/** Patches neighbouring points to neighbouring sources in one go. Created when it opens. */
export function BlockPatchDialog({ title, targets, groups, onClose }: BlockPatchDialogProps) {
  const policy = useSessionStore((session) => session.policy)
  const capabilities = useSessionStore((session) => session.capabilities)
  const topology = useConsoleStore((console) => console.topology)
  // A point needs write permission for both its group and its number, as half a patch would lead
  // to a wrong source. Points without it drop out of the list, so a run closes up over them: with
  // CH 3 barred, three points from CH 2 are CH 2, CH 4 and CH 5.
  const writable = useMemo(() => {
    const mayWrite = (key: PatchTarget['groupKey']) => canWriteParam(policy, key, capabilities)
    return targets.filter(({ groupKey, indexKey }) => mayWrite(groupKey) && mayWrite(indexKey))
  }, [targets, policy, capabilities])
  // A position in the writable list, counted from 0, whereas the source number below counts from
  // 1.
  const [from, setFrom] = useState(0)
  // Holds what the user asked for, not what fits. It is undefined while the field is empty.
  const [wanted, setWanted] = useState<number | undefined>(USUAL_RUN)
  // Starts on a real source group where there is one, so that a hasty submit does not unpatch a
  // whole run.
  const [group, setGroup] = useState(groups.find((each) => each !== 'OFF') ?? 'OFF')
  const [start, setStart] = useState(1)
  useDeskLeft(onClose)

  // At least 1, so that the number field's maximum does not fall below its minimum when nothing is
  // writable.
  const room = Math.max(1, writable.length - from)
  // With 32 points and a start at position 24, room is 8 and the wanted 16 becomes 8. The 16
  // itself is kept, so going back to position 0 offers 16 again. An empty field gives undefined,
  // which the plan below takes as a run of 0 points.
  const count = wanted && Math.min(wanted, room)
  const size = sourceGroupSize(group, topology)
  const plan = planBlockPatch(writable.slice(from, from + (count ?? 0)), group, start, size)
  const [first] = targets
  // The family of the physical outputs being patched. Where the targets are strips it is
  // undefined, and the check below then looks at the source group alone.
  const family = first && parseIoId(splitParamKey(first.groupKey).entity)?.group
  // Both ends of the patch may hang on a port without a link. The set keeps a port from being
  // reported twice when target and source share it. The selector builds a new array each time, so
  // the shallow comparison is needed to avoid needless renders.
  const unplugged = useConsoleStore(
    useShallow(({ values }) => {
      // Other groups have no such parameter.
      const statusOf = (port: string) => values[paramKey('sys', aes50Path(port as Aes50Port, 'status'))]
      return [...new Set([family ?? group, group])].filter((port) => statusOf(port) === '-')
    }),
  )
  const repatched = useConsoleStore(useShallow(({ values }) => stripsRepatched(plan.changes, values)))
  const taken = useConsoleStore(({ values }) => {
    const points = plan.assigned.map(({ target }) => target)
    return takenOff(values, points, group, start)
  })
  // True when the sources are inputs and at least one target is a physical output. The first
  // source number speaks for the run, since all its sources are in one group.
  const isPastMix =
    inputSourceEntity(group, start) !== undefined &&
    plan.changes.some(({ key }) => parseIoId(splitParamKey(key).entity) !== undefined)
  // Names the strips outside this run that already play one of its sources. Three assigned points
  // from source 5 ask about 5, 6 and 7, and strips that are being patched themselves are left out.
  // The result is a string, which compares by value and needs no shallow comparison.
  const others = useConsoleStore(({ values }) => {
    const patched = plan.changes.map(({ key }) => splitParamKey(key).entity)
    if (!patched.some(isStripId)) return '' // that strips play what an output plays is usual
    const sources = plan.assigned.map((_, at) => start + at)
    const fed = fedBy(values, group, sources).filter((strip) => !patched.includes(strip))
    return someNames(fed.map((strip) => numberedName(values, strip)))
  })

  return (
    <FormDialog
      title={title}
      submitLabel={`Patch ${plan.assigned.length}`}
      width="sm"
      valid={plan.assigned.length > 0}
      onCancel={onClose}
      onSubmit={async () => {
        // Waits for the outcome of the write. If something is missing the dialog stays open with
        // its choices, so the same plan can be sent again.
        const { missing } = await consoleService.setConfirmed(plan.changes)
        if (missing.length === 0) onClose()
        else notify('error', 'The console has not taken all of it: try again.')
      }}
    >
      <Box sx={{ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 2, pt: 1, mb: 2 }}>
        <ChoiceField
          label="From"
          value={from}
          choices={writable.map(({ label }, at) => ({ value: at, label }))}
          onChange={setFrom}
        />
        <NumberField label="How many" live optional value={count} min={1} max={room} onCommit={setWanted} />
        <ChoiceField
          label="Source group"
          value={group}
          choices={groups.map((each) => ({ value: each, label: groupLabel(each) }))}
          onChange={(next) => {
            setGroup(next)
            // The old number may not exist in the new group, and would mean a different source
            // there anyway.
            setStart(1)
          }}
        />
        <ChoiceField<number | ''>
          label="Starting at"
          value={group === 'OFF' ? '' : start}
          disabled={group === 'OFF'}
          choices={Array.from({ length: size }, (_, at) => ({ value: at + 1, label: sourceIndexLabel(group, at + 1) }))}
          onChange={(next) => setStart(Number(next))}
        />
      </Box>
      <Typography role="status" sx={{ whiteSpace: 'pre-wrap' }}>
        {previewText(plan, group)}
      </Typography>
      <OpenStripsNote strips={repatched}>
        {group === 'OFF' ? 'What plays there stops at once.' : 'The new source is heard at once.'}
      </OpenStripsNote>
      {taken && (
        <Alert severity="warning" sx={{ my: 1 }}>
          {taken}
        </Alert>
      )}
      {isPastMix && (
        <Alert severity="warning" sx={{ my: 1 }}>
          These are inputs, not mixes: the outputs play them at once, past every mute, fader and main.
        </Alert>
      )}
      {others && (
        <Alert severity="warning" sx={{ my: 1 }}>
          These sources also feed {others}.
        </Alert>
      )}
      {unplugged.map((port) => (
        <Alert key={port} severity="warning" sx={{ mt: 1.5 }}>
          {groupLabel(port)} has no link: no stage box answers there.
        </Alert>
      ))}
      {plan.skipped > 0 && (
        <Alert severity="warning" sx={{ mt: 1.5 }}>
          {groupLabel(group)} runs out after {sourceIndexLabel(group, size)}; the last {plan.skipped} will be left
          unchanged.
        </Alert>
      )}
    </FormDialog>
  )
}

/** Strips that will play another source: the main one, or the alt source where they are on that. */
function stripsRepatched(changes: readonly ParamChange[], values: Readonly<ParamValues>): StripId[] {
  // Changes that already match the console are dropped first. Then the path must belong to the
  // source in use: for a strip on main, a changed alt source gives false !== false and is dropped;
  // for a strip on alt, the same change gives true !== false and is kept.
  const strips = changes
    .filter(({ key, value }) => values[key] !== value)
    .map(({ key }) => splitParamKey(key))
    .flatMap(({ entity, path }) => (isStripId(entity) && isOnAlt(values, entity) !== isPatchPath(path) ? entity : []))
  // A strip whose group and number both change turns up twice before this.
  return [...new Set(strips)]
}

/**
 * Names just the two ends of the run. With a single point, first and last are the same entry and
 * its label stands on both sides.
 */
function previewText({ assigned }: BlockPatchPlan, group: string): string {
  const [first, last] = [assigned[0], assigned.at(-1)]
  if (!first || !last) return 'Nothing to patch.'
  if (group === 'OFF') return `Unpatch ${first.target.label} – ${last.target.label} (${assigned.length}).`
  return `${first.target.label} ← ${first.source}  …  ${last.target.label} ← ${last.source}  (${assigned.length} points)`
}
