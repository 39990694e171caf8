/*
 * Lets someone tick the outputs for an oscillator and then send it there through a carrier strip.
 * Ticks are local state until the send button passes those still offered to
 * `oscillatorService.send`, after a confirmation; unticking a live output and Clear go to
 * `removeDestinations` without asking. What is live comes from the console's values, so ticks and
 * live outputs can differ. The text helpers read the store when they are called, which lets the
 * same message be built again and compared while the question is pending.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { type StripId, stripDefaultLabel, stripId, stripKindOf } from '../../../../shared/domain/entities'
import { groupSilence } from '../../../../shared/domain/groupSilence'
import { groupsInTags } from '../../../../shared/domain/groupTags'
import { isStripOpen } from '../../../../shared/domain/outlets'
import { P, paramKey } from '../../../../shared/domain/params'
import { formatDb } from '../../../../shared/utils/faderLaw'
import { sameValue } from '../../../../shared/utils/sameValue'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { confirm } from '../../components/controls/confirm'
import { ControlRow, Panel } from '../../components/controls/Panel'
import { MUTED_BY } from '../../components/strip/stripMark'
import { useConsoleStore } from '../../state/consoleStore'
import { shownName, useShownName } from '../../state/identitySelectors'
import { alsoHeardIn } from '../../state/playsOnlyIn'
import { useStripIds } from '../../state/selectors'
import { DestinationGroup } from './Destinations'
import { levelText, mutedNote, oscKeys, signalLabel } from './Generator'
import { isTakenOver, useLiveRun } from './liveRuns'
import { oscillatorService } from './oscillatorService'
import type { OscDestination } from './oscillatorStore'
import { outputsText } from './outputsText'
import { useDestinations } from './useDestinations'
import { useMayRun } from './useMayRun'

/**
 * Also the order of the blocks on screen. Strips of a kind that is not listed here get no block,
 * so nobody could tick them even when offered.
 */
const GROUPS = [
  { kind: 'main', title: 'Mains' },
  { kind: 'bus', title: 'Buses' },
  { kind: 'mtx', title: 'Matrices' },
] as const

interface SendPanelProps {
  osc: number
  carrier: StripId
  onCarrier: (strip: StripId) => void
}

/** Sends an oscillator to mixes, through a spare channel. Ticking only prepares; taking a live one off acts at once. */
export function SendPanel({ osc, carrier, onCarrier }: SendPanelProps) {
  const run = useLiveRun()
  // Filled once, when the panel mounts: from the live run if there is one, otherwise empty. A run
  // that changes later does not alter the ticks.
  const [selected, setSelected] = useState<ReadonlySet<OscDestination>>(() => new Set(run?.destinations))
  const { offered, live } = useDestinations(carrier)
  const carriers = [...useStripIds('aux'), ...useStripIds('ch')]
  const carrierName = useShownName(carrier)
  const mayRun = useMayRun()
  // In the order of `offered`, not of ticking, and without ticks for strips that are no longer
  // offered. It can thus be shorter than `selected`, which is why Clear looks at `selected.size`
  // and Send at `chosen.length`.
  const chosen = offered.filter((each) => selected.has(each))
  const liveSet = new Set(live)

  // Off wins where a strip is either ticked or live. With `main.1` ticked and `bus.1` live but not
  // ticked, a click on `bus.1` takes it off the console and leaves `main.1` as the one tick; a
  // second click, once it is no longer live, ticks it.
  function toggle(strip: OscDestination) {
    const next = new Set(selected)
    if (selected.has(strip) || liveSet.has(strip)) {
      next.delete(strip)
      if (liveSet.has(strip)) void oscillatorService.removeDestinations(carrier, [strip])
    } else next.add(strip)
    setSelected(next)
  }

  // Passes the live list, not the ticks, so that outputs which were never ticked in this panel are
  // taken off as well.
  function clear() {
    setSelected(new Set())
    void oscillatorService.removeDestinations(carrier, live)
  }

  // Works with the osc, carrier and ticks of the render in which the button was clicked. Only the
  // console's values can therefore make the second `sendText` differ from the first.
  async function send() {
    const message = sendText(osc, carrier, chosen)
    const agreed = await confirm({
      title: `Send OSC ${osc} to ${outputsText(chosen.length)}?`,
      message,
      confirmLabel: 'Send',
      onDesk: true,
      about: [paramKey(carrier, P.inputSourceGroup), paramKey(carrier, P.inputSourceIndex)],
      // Somebody may open the spare channel for a lectern, or raise a muted bus for a singer's ears.
      isStillTrue: async () => sendText(osc, carrier, chosen) === message,
      destructive: true,
    })
    // The full offer goes along because the sends that are offered but not chosen have to be
    // switched off: with `bus.1` chosen out of `main.1` and `bus.1`, the carrier's send to
    // `main.1` is closed.
    if (agreed) await oscillatorService.send(carrier, osc, chosen, offered)
  }

  // The carrier is locked during a live run. One that is neither an aux nor a channel in the lists
  // is put in front of the choices, so that the field can still show its value.
  return (
    <Panel
      title="Send to"
      actions={
        <ControlRow sx={{ alignItems: 'center' }}>
          <Typography color="textSecondary" sx={{ minWidth: '11ch', textAlign: 'right' }}>
            {chosen.length} selected
          </Typography>
          <ChoiceField
            label="Carrier"
            aria-label="Carrier channel"
            value={carrier}
            width={140}
            choices={(carriers.includes(carrier) ? carriers : [carrier, ...carriers]).map((strip) => ({
              value: strip,
              label: stripDefaultLabel(strip),
              note: <CarrierName strip={strip} />,
            }))}
            disabled={run !== undefined}
            onChange={onCarrier}
          />
          <Button variant="outlined" disabled={!mayRun || (selected.size === 0 && live.length === 0)} onClick={clear}>
            Clear
          </Button>
          <Button
            variant="contained"
            color="warning"
            disabled={!mayRun || chosen.length === 0}
            onClick={() => void send()}
          >
            {run ? `Update: OSC ${osc} to selected` : `Send OSC ${osc} to selected`}
          </Button>
        </ControlRow>
      }
    >
      {!mayRun && <Alert severity="info">Your role can view where an oscillator plays but not change it.</Alert>}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a column everywhere */}
      <div role="group" aria-label="Oscillator destinations">
        {GROUPS.map(({ kind, title }) => (
          <DestinationGroup
            key={kind}
            title={title}
            strips={offered.filter((each) => stripKindOf(each) === kind)}
            selected={selected}
            live={liveSet}
            disabled={!mayRun}
            onToggle={toggle}
          />
        ))}
      </div>
      <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 1.5 }}>
        The WING has no oscillator send, so a spare carrier (an aux or channel) carries it: alt source = OSC, fader 0
        dB, processing bypassed, unity sends to the ticked outputs only. Clicking an output marked OSC (or Clear) takes
        the oscillator off it straight away. Its settings are remembered and restored on Stop, so pick one you are not
        using
        {carrierName && ` (${stripDefaultLabel(carrier)} is "${carrierName}")`}.
      </Typography>
    </Panel>
  )
}

/**
 * Mode and level are checked by type since they may not have been read yet: the text then says
 * "Signal" and leaves the level out.
 */
function sendText(osc: number, carrier: StripId, mixes: readonly StripId[]): string {
  const { values } = useConsoleStore.getState()
  const keys = oscKeys(osc)
  const mode = values[keys.mode]
  const level = values[keys.level]
  const signal = typeof mode === 'string' ? signalLabel(mode) : 'Signal'
  const at = typeof level === 'number' ? ` at ${levelText(level)}` : ''
  const own = stripDefaultLabel(carrier)
  const name = shownName(values, carrier)
  const through = `${own}${name && ` (${name})`}${wayNote(carrier, mixes)}`
  const lost = isStripOpen(values, carrier) ? ` What ${own} plays now is not heard until then.` : ''
  const after = isTakenOver(carrier)
    ? `${own} already has a tone that was started elsewhere, so Stop leaves it muted.`
    : `That channel's settings are remembered and restored when you press Stop.${lost}`
  // No full stop after `through`, as `wayNote` ends with one in each of its cases.
  return `${signal}${at} goes to ${mixes.map(stripDefaultLabel).join(', ')} through ${through} ${after}${mutedNote(osc)}`
}

/** The run sets the carrier to unity and opens it, but none of its groups, and no mix. */
function wayNote(carrier: StripId, mixes: readonly StripId[]): string {
  const { values } = useConsoleStore.getState()
  const tags = `${values[paramKey(carrier, P.tags)] ?? ''}`
  const dca = groupsInTags(tags, 'dca')
  const group = groupSilence(values, { dca, mgrp: groupsInTags(tags, 'mgrp') })
  // Gains in series add up in dB: DCAs at -5 and -3 give -8, while +3 and -3 cancel out and read
  // as unity. Without a DCA the sum stays 0, and a DCA whose fader is unknown counts as 0.
  const dcaDb = dca.reduce((sum, each) => sum + Number(values[paramKey(stripId('dca', each), P.fader)] ?? 0), 0)
  const level = sameValue(dcaDb, 0) ? ' at unity' : ` at ${formatDb(dcaDb)} dB, as its DCA is set`
  const closed = mixes.filter((mix) => !isStripOpen(values, mix)).map(stripDefaultLabel)
  const halls = alsoHeardIn(values, mixes)
  // The first piece continues the sentence after the carrier's name, hence its leading comma or
  // space. A muted group replaces the level there, which would mean nothing while the group is
  // closed.
  return [
    `${group ? `, but is muted by ${MUTED_BY[group].name}` : level}.`,
    closed.length > 0 && `Muted or down: ${closed.join(', ')}.`,
    halls && `Also heard in ${halls}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** One without a name may play the video all the same. */
function CarrierName({ strip }: { strip: StripId }) {
  // Selects a boolean, so this note renders again when the strip opens or closes and not with each
  // fader move.
  const isOpen = useConsoleStore(({ values }) => isStripOpen(values, strip))
  return useShownName(strip) || (isOpen ? 'open' : 'unused')
}
