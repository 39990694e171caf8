/*
 * Puts together the oscillator page: what is live, the two generators, and the panels that send to
 * mixes or straight to outputs. An oscillator reaches the mixes through a carrier, a spare channel
 * that it feeds. The chosen carrier and oscillator are local state, while everything said about
 * what is live is read from the console's values, so that tones started elsewhere show up too. A
 * run, by contrast, is what this app started itself, and it decides which carrier is shown and how
 * Stop is explained.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useState } from 'react'
import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { isStripOpen, outletsOf } from '../../../../shared/domain/outlets'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { LeftOnWarnings } from '../../components/frame/LeftOnWarnings'
import { PageHead } from '../../components/frame/PageHead'
import { useSendMutedBy } from '../../components/strip/stripMark'
import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useMixSilence } from '../../state/groupSelectors'
import { alsoHeardIn } from '../../state/playsOnlyIn'
import { useBool, useCan, useCanWrite, useHasParam, useStripIds } from '../../state/selectors'
import { carrierOscillator, liveCarriers } from '../../utils/carriers'
import { windowStorage } from '../../utils/textStorage'
import { Generator, oscKeys } from './Generator'
import { isEndedBy, useLiveOutputRun, useLiveRun, useStraightOutputs } from './liveRuns'
import { OutputTargets } from './OutputTargets'
import { oscillatorService } from './oscillatorService'
import { useLeftOscillators, useOscillatorStore } from './oscillatorStore'
import { outputLabel, outputsText } from './outputsText'
import { SendPanel } from './SendPanel'
import { useDestinations } from './useDestinations'
import { useMayRun } from './useMayRun'

const CARRIER = 'corvane.oscillator-carrier'

/** What was chosen for one desk must not go to another: with it the page starts anew. */
export function OscillatorPage() {
  // Undefined while no desk is known. Since it is the key below, a change of serial remounts
  // everything under it and drops all local state, the list of chosen outputs included.
  const desk = useConnectionStore(({ connection }) => connection.identity?.serial)
  return <Oscillators key={desk} />
}

function Oscillators() {
  const run = useLiveRun()
  const [carrier, chooseCarrier] = useCarrier()
  // A scene may have put another channel on it than the one that is chosen here. Stop is for the one that is open.
  const heard = useConsoleStore(({ values }) => {
    const carriers = liveCarriers(values)
    // Undefined when no channel carries an oscillator. If `aux.1` is closed and `ch.5` open,
    // `ch.5` is taken; if both are closed, the first in the list.
    return carriers.find((each) => isStripOpen(values, each)) ?? carriers[0]
  })
  // The run counts only at mounting; one that starts later does not move the selection.
  const [osc, setOsc] = useState(run?.osc ?? 1)
  // OSC 1 stands for both: the page takes its mode parameter as the sign that the console has
  // oscillators.
  const hasOscillator = useHasParam(oscKeys(1).mode)
  const canCarry = useHasParam(paramKey(carrier, P.inputAltSourceOn))

  // The live line and the send panel may name different carriers. A run decides for both; without
  // one, the live line prefers the channel that carries an oscillator now, while the send panel
  // keeps the chosen one, so a tone from elsewhere does not change where the next one goes.
  return (
    <Box sx={{ maxWidth: 1280, mx: 'auto', p: 2, display: 'flex', flexDirection: 'column', gap: 2, minHeight: '100%' }}>
      {hasOscillator && canCarry ? (
        <>
          <LiveLine carrier={run?.carrier ?? heard ?? carrier} />
          <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: 'repeat(auto-fit, minmax(min(400px, 100%), 1fr))' }}>
            {[1, 2].map((number) => (
              <Generator key={number} osc={number} selected={number === osc} onSelect={() => setOsc(number)} />
            ))}
          </Box>
          <SendPanel osc={osc} carrier={run?.carrier ?? carrier} onCarrier={chooseCarrier} />
          <OutputTargets osc={osc} />
        </>
      ) : (
        <>
          <Title />
          <LeftOn />
          <EmptyPage>Connect to a console to use its oscillators.</EmptyPage>
        </>
      )}
    </Box>
  )
}

const Title = () => <PageHead title="Oscillator" />

/** What is on the air now, and the way to end it. */
function LiveLine({ carrier }: { carrier: StripId }) {
  const run = useLiveRun()
  const isStarting = useOscillatorStore((store) => store.isStarting)
  // Undefined when no oscillator is on the carrier. The whole Stop part below hangs on it, not on
  // the run.
  const heard = useConsoleStore(({ values }) => carrierOscillator(values, carrier))
  // Hooks cannot be skipped, so OSC 1 is asked when nothing is heard; the answer is then not
  // shown.
  const isOscMuted = useBool(oscKeys(heard ?? 1).mute)
  const { live } = useDestinations(carrier)
  // Needs both an outlet for the carrier and an oscillator that is not muted.
  const isHeard = useConsoleStore(({ values }) => outletsOf(values, carrier).length > 0) && !isOscMuted
  const halls = useConsoleStore(({ values }) => alsoHeardIn(values, live))
  // Without a live destination the carrier stands in for it, as the hook needs some strip.
  const by = useSendMutedBy(carrier, live[0] ?? carrier)
  const isMuted = useMixSilence(carrier) === 'muted' || isOscMuted
  // A mute on the channel or the oscillator comes first. Only when neither is muted and still
  // nothing is heard is the muting group or strip in `by` named; without one, the text gives no
  // reason.
  const silence = isMuted ? ', but muted' : !isHeard && by ? `, but muted by ${by.name}` : ''
  const isAlt = useBool(ALT_SWITCH)
  const others = useConsoleStore(({ values }) =>
    liveCarriers(values)
      .filter((strip) => strip !== carrier)
      .map(stripDefaultLabel)
      .join(', '),
  )
  // Two separate rights: whoever may not stop the oscillator may still be able to mute its
  // channel, and is then told to do that.
  const mayRun = useMayRun()
  const mayMute = useCanWrite(paramKey(carrier, P.mute))
  const targets = live.length > 0 ? ` → ${live.map(stripDefaultLabel).join(', ')}` : ''

  return (
    // The same height, so that starting moves nothing under the hand.
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2, minHeight: 48 }}>
      <Title />
      {heard !== undefined && (
        <>
          <Button
            variant="contained"
            color="error"
            disabled={!mayRun}
            onClick={() => void oscillatorService.stop(carrier)}
          >
            Stop
          </Button>
          <Alert severity="warning" role="status" sx={{ py: 0 }}>
            OSC {heard} {isStarting ? 'is being sent to' : isHeard ? 'is live on' : 'is on'}{' '}
            {stripDefaultLabel(carrier)}
            {targets}
            {!isStarting && silence}.{isHeard && halls && ` Also heard in ${halls}.`}
            {!mayRun &&
              ` ${mayMute ? `You may not stop it here: mute ${stripDefaultLabel(carrier)} in the mixer.` : NOT_YOURS}`}
            {mayRun &&
              !run &&
              ` It was started elsewhere, so Stop mutes the channel and ${isAlt ? 'empties its alt source' : 'switches it back to its main input'}.`}
            {others && ` An oscillator is also on ${others}.`}
          </Alert>
        </>
      )}
      <StraightOn />
      <LeftOn />
    </Box>
  )
}

/** For whoever takes over the desk while a tone is on. */
const NOT_YOURS = 'You may not stop it here: turn it off at the console itself, or ask someone who may.'

/** Their panel is out of sight on a low screen, and knows only what this window has sent. */
function StraightOn() {
  // These outputs take an oscillator directly, without a carrier, so the live line above does not
  // cover them.
  const outputs = useStraightOutputs()
  const run = useLiveOutputRun()
  const mayPatch = useCan({ capability: 'routing.edit' })
  // An output's source index is the number of its oscillator. One oscillator that is not muted
  // makes this false: with OSC 1 muted and OSC 2 not, outputs on both read as "plays".
  const isMuted = useConsoleStore(({ values }) =>
    outputs.every((output) => isOn(values[oscKeys(Number(values[paramKey(output, P.outputSourceIndex)])).mute])),
  )
  if (outputs.length === 0) return null
  // Stop outputs puts back what this run changed. If an output got its tone in another way, the
  // text must not promise that the tone ends there too.
  const ended = outputs.every((each) => isEndedBy(run, each)) ? 'it' : 'only what was sent from here'
  return (
    <Alert severity="warning" role="status" sx={{ py: 0 }}>
      An oscillator {isMuted ? 'is' : 'plays'} straight on{' '}
      {outputs.length > 3 ? outputsText(outputs.length) : outputs.map(outputLabel).join(', ')}
      {isMuted && ', but muted'}.{' '}
      {!mayPatch
        ? NOT_YOURS
        : run
          ? `Stop outputs, below, ends ${ended}.`
          : 'MUTE it here, or choose another source under Routing → Outputs.'}
    </Alert>
  )
}

/**
 * Also drawn when no console is connected, as an oscillator may have been left on at a desk that
 * is out of reach now.
 */
function LeftOn() {
  const { waiting, closeWarning } = useLeftOscillators()
  return <LeftOnWarnings desks={waiting} what="An oscillator was left on" end="stop" onClose={closeWarning} />
}

/** The spare channel that was chosen last, where this console has it. */
function useCarrier(): [carrier: StripId, choose: (strip: StripId) => void] {
  // Read once, at mounting; an empty string is no strip and so leads to the fallback.
  const [chosen, setChosen] = useState(() => windowStorage.read(CARRIER) ?? '')
  const candidates = [...useStripIds('aux'), ...useStripIds('ch')]
  // The stored choice stays in state even when it is not usable. If the strips are known only
  // later, it takes effect then, without being chosen again. Until that the first `aux` strip is
  // used, then the first `ch`, and `aux.1` when there are none at all.
  const carrier = isStripId(chosen) && candidates.includes(chosen) ? chosen : (candidates[0] ?? 'aux.1')
  return [
    carrier,
    (strip) => {
      setChosen(strip)
      // The state redraws the page now, the storage keeps the choice for the next mounting.
      windowStorage.write(CARRIER, strip)
    },
  ]
}

export default OscillatorPage
