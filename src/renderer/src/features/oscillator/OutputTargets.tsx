/*
 * Sends an oscillator straight to physical outputs and takes it off again. Outputs are first
 * gathered in a local list, which touches nothing on the console. `send` then sorts out those that
 * already play a tone from elsewhere, asks for confirmation and hands the rest to
 * `oscillatorService`. The service's run comes back through `useLiveOutputRun`, which marks the
 * live outputs and enables Stop.
 */
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { type EntityId, ioId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { confirm } from '../../components/controls/confirm'
import { Panel } from '../../components/controls/Panel'
import { groupLabel } from '../../components/routing/patching'
import { notify } from '../../services/notices'
import { useConsoleStore } from '../../state/consoleStore'
import { useCan } from '../../state/selectors'
import { mutedNote, oscKeys } from './Generator'
import { isEndedBy, playsOscillator, useLiveOutputRun } from './liveRuns'
import { oscillatorService } from './oscillatorService'
import { useOscillatorStore } from './oscillatorStore'
import { outputLabel, outputsText } from './outputsText'

/**
 * The output groups offered, in the order of the choice field. Those the console lacks are
 * filtered out below.
 */
const PHYSICAL_GROUPS = ['LCL', 'AUX', 'AES', 'A', 'B', 'C', 'SC']

/** An oscillator straight on physical outputs, to check an amp or a loudspeaker. */
export function OutputTargets({ osc }: { osc: number }) {
  const sizes = useConsoleStore(({ topology }) => topology?.outputGroups)
  const run = useLiveOutputRun()
  const isStarting = useOscillatorStore((store) => store.isStarting)
  const mayPatch = useCan({ capability: 'routing.edit' })
  // Before the topology is known there are no sizes, so no group is left and the panel stays away.
  const groups = PHYSICAL_GROUPS.filter((group) => (sizes?.[group] ?? 0) > 0)
  const [chosenGroup, setChosenGroup] = useState<string>()
  const [typedNumber, setTypedNumber] = useState(1)
  // Starts from the outputs of a live run, so that coming back to the page and pressing Update
  // does not drop them. Later changes of the run do not touch the list.
  const [outputs, setOutputs] = useState<readonly EntityId[]>(run?.outputs ?? [])
  // Falls back to the first group while none is chosen, or when the chosen one is not on this
  // console.
  const group = chosenGroup && groups.includes(chosenGroup) ? chosenGroup : groups[0]
  if (group === undefined) return null
  const count = sizes?.[group] ?? 0
  // Held within the group without changing the typed number: 40 becomes 8 in a group of eight, and
  // is 40 again back in a larger one. The count is at least 1, as empty groups were filtered out.
  const number = Math.min(typedNumber, count)

  // Always sends the whole list, not just what was added. When a run is live, the same call
  // therefore serves as Update.
  async function send() {
    const { mode, level, mute } = oscKeys(osc)
    // Read at the press rather than subscribed to, so the sorting uses the console's values of
    // this moment.
    const { values } = useConsoleStore.getState()
    // Only where its tone was started is it known what fed an output before: Stop would put the tone back.
    const elsewhere = outputs.filter((each) => playsOscillator(values, each) && !isEndedBy(run, each))
    // With outputs 1, 2 and 3 chosen and a foreign tone on 2, 1 and 3 are sent and the question
    // says why 2 is left out.
    const own = outputs.filter((each) => !elsewhere.includes(each))
    // Nothing remains to be sent, so a warning takes the place of the question.
    if (own.length === 0) return notify('warning', elsewhereText(elsewhere))
    const leftOut = elsewhere.length > 0 ? ` ${elsewhereText(elsewhere)}` : ''
    // The two keys that say what feeds an output now. They are passed with the question, because
    // it speaks of replacing exactly these.
    const feeds = own.flatMap((output) => [
      paramKey(output, P.outputSourceGroup),
      paramKey(output, P.outputSourceIndex),
    ])
    const agreed = await confirm({
      title: `Send OSC ${osc} straight to ${outputsText(own.length)}?`,
      message: `${own.map(outputLabel).join(', ')} will play the oscillator instead of what feeds them now. What fed them is remembered and put back when you press Stop.${mutedNote(osc)}${leftOut}`,
      confirmLabel: 'Send',
      onDesk: true,
      about: [mode, level, mute, ...feeds],
      destructive: true,
    })
    // Without agreement nothing has been written and the chosen list stays as it is.
    if (agreed) await oscillatorService.sendToOutputs(osc, own)
  }

  // Add goes through a `Set`, so an output chosen twice stands in the list once, at its first
  // place. Removing a chip changes the list alone; the console follows with the next Update. The
  // chip with the run's count waits until starting is over.
  return (
    <Panel
      title="Straight to outputs"
      aria-label="Oscillator straight to outputs"
      actions={
        run && !isStarting && <Chip color="warning" label={`OSC ${run.osc} on ${outputsText(run.outputs.length)}`} />
      }
    >
      <Row>
        <ChoiceField
          label="Output"
          aria-label="Output group"
          value={group}
          choices={groups.map((each) => ({ value: each, label: groupLabel(each) }))}
          disabled={!mayPatch}
          onChange={setChosenGroup}
          width={170}
        />
        <ChoiceField
          label="Number"
          aria-label="Output number"
          value={number}
          choices={Array.from({ length: count }, (_, at) => ({ value: at + 1, label: `${at + 1}` }))}
          disabled={!mayPatch}
          onChange={setTypedNumber}
          width={100}
        />
        <Button
          variant="outlined"
          disabled={!mayPatch}
          onClick={() => setOutputs([...new Set([...outputs, ioId('out', group, number)])])}
        >
          Add
        </Button>
        <span style={{ flex: 1 }} />
        <Button variant="contained" disabled={!mayPatch || outputs.length === 0} onClick={() => void send()}>
          {run ? 'Update outputs' : `Send OSC ${osc} to outputs`}
        </Button>
        <Button
          variant="outlined"
          color="error"
          disabled={!mayPatch || !run}
          onClick={() => void oscillatorService.stopOutputs()}
        >
          Stop outputs
        </Button>
      </Row>
      <Chosen aria-label="Chosen outputs">
        {outputs.length === 0 && (
          <Typography component="li" color="textSecondary">
            Choose an output and press Add.
          </Typography>
        )}
        {outputs.map((output) => (
          <li key={output}>
            <Chip
              label={outputLabel(output)}
              color={run?.outputs.includes(output) ? 'warning' : 'default'}
              disabled={!mayPatch}
              onDelete={() => setOutputs(outputs.filter((each) => each !== output))}
              sx={REMOVABLE}
            />
          </li>
        ))}
      </Chosen>
      <Typography variant="caption" color="textSecondary">
        For line-checking an amp or speaker without going through a bus. The outputs play the oscillator at its own
        level; removing one from the list and pressing Update, or Stop, gives it its own feed back.
      </Typography>
    </Panel>
  )
}

/**
 * Used both as a warning of its own and as the end of the question, so it has to be a full
 * sentence: one output "plays", several "play".
 */
const elsewhereText = (outputs: readonly EntityId[]): string =>
  `${outputs.map(outputLabel).join(', ')} already ${outputs.length === 1 ? 'plays' : 'play'} a tone that was started elsewhere: stop it there, or choose another source under Routing → Outputs.`

/** The cross alone is as large as a finger. */
const REMOVABLE = {
  height: 44,
  borderRadius: 22,
  '& .MuiChip-deleteIcon': { boxSizing: 'content-box', padding: '11px', margin: '0 0 0 -12px' },
}

const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
}))

/**
 * As high as one row of chips, so the first output added in place of the hint does not move what
 * is below.
 */
const Chosen = styled('ul')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1),
  minHeight: 44,
  margin: theme.spacing(1.5, 0),
  padding: 0,
  listStyle: 'none',
}))
