/*
 * Shows the source pickers of three channels and the mode selects of four sources. At module load
 * the desk gets its values, then descriptors for the group parameters, then a topology that says
 * how many sources a group has. The components read all of this from the store, so the stories
 * pass just keys, groups and indexes.
 */
import Box from '@mui/material/Box'
import { SourceModeSelect } from '../../../src/renderer/src/components/routing/SourceModeSelect'
import { SourcePicker } from '../../../src/renderer/src/features/routing/SourcePicker'
import { useConsoleStore } from '../../../src/renderer/src/state/consoleStore'
import type { ParamDescriptor, ParamKey } from '../../../src/shared/domain/params'
import { onDesk } from '../inside'

// The values include edge cases: bus 20 lies beyond the 16 buses of the topology below, 'in.LCL.8'
// beyond its 7 LCL sources, and channel 3 keeps index 3 though its group is 'OFF'.
onDesk(
  {
    'ch.1/input.source.group': 'A',
    'ch.1/input.source.index': 4,
    'ch.2/input.source.group': 'BUS',
    'ch.2/input.source.index': 20,
    'ch.2/mute': true, // nobody is asked
    'ch.3/input.source.group': 'OFF',
    'ch.3/input.source.index': 3,
    'in.A.4/name': 'Kick In',
    'in.LCL.8/name': 'Talkback',
    'in.A.3/mode': 'M',
    'in.A.4/mode': 'M',
    'in.A.5/mode': 'ST',
    'in.A.6/mode': 'ST',
    'in.LCL.7/mode': 'M',
  },
  { 'ch.1/input.source.index': undefined },
)
/**
 * A snapshot of the store, used below for its descriptors as they stood at this moment and for its
 * setters.
 */
const desk = useConsoleStore.getState()
const groups: ParamDescriptor[] = [1, 2, 3].map((channel) => ({
  key: `ch.${channel}/input.source.group` satisfies ParamKey,
  type: 'enum',
  enumValues: ['OFF', 'LCL', 'A', 'BUS', '$PLAY'],
  syncPriority: 0,
  snapshot: true,
}))
// The descriptors already there are passed along with the new ones, so the call hands over the
// full set.
desk.setDescriptors([...Object.values(desk.descriptors), ...groups])
desk.setTopology({
  strips: { ch: 48, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 },
  fxSlots: 16,
  muteGroups: 8,
  sourceGroups: { LCL: 7, A: 48 },
})

export const stories = {
  Sources: () => (
    <Box sx={{ display: 'grid', gap: 1, p: 2, background: 'var(--cv-strip-bg)' }}>
      {[1, 2, 3].map((channel) => (
        <SourcePicker
          key={channel}
          groupKey={`ch.${channel}/input.source.group`}
          indexKey={`ch.${channel}/input.source.index`}
          label={`CH ${channel}`}
        />
      ))}
    </Box>
  ),
  // Source A 4 has mode 'M' and A 6 has 'ST'; LCL 7 shows the compact form. No mode is put on the
  // desk for the bus.
  Modes: () => (
    <Box sx={{ display: 'flex', alignItems: 'flex-start', gap: 3, p: 2, background: 'var(--cv-strip-bg)' }}>
      <SourceModeSelect group="A" index={4} />
      <SourceModeSelect group="A" index={6} />
      <SourceModeSelect group="LCL" index={7} compact />
      <SourceModeSelect group="BUS" index={1} />
    </Box>
  ),
}
