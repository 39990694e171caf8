/*
 * Feeds made-up signals to the meters and shows them as single meters, banks and spectrum
 * displays. Signals are functions that give a level in dB, some of them changing with time;
 * playMeters starts in an effect and is stopped by the cleanup when the story goes. The meters
 * find their signal by strip, so the strips drawn must be the strips played.
 */
import Box from '@mui/material/Box'
import { type ReactNode, useEffect } from 'react'
import { Meter } from '../../../src/renderer/src/components/meters/Meter'
import { setMeterDrawRate } from '../../../src/renderer/src/components/meters/meterLoop'
import { RtaDisplay } from '../../../src/renderer/src/components/meters/RtaDisplay'
import { MiniMeterStrip } from '../../../src/renderer/src/features/mixer/MiniMeterStrip'
import { stripId } from '../../../src/shared/domain/entities'
import { playMeters, type Signal } from '../playMeters'

const LEVELS = [-90, -60, -40, -18, -12, -6, -3, -0.3]
/**
 * One bus for each level, 'bus' 1 to 8, in the same order, so an index fits both arrays.
 */
const STRIPS = LEVELS.map((_, i) => stripId('bus', i + 1))

/**
 * Each strip gets three signals: its level, a second channel 4 dB lower, and a reduction that
 * grows by 3 dB a strip, from 0 on the first bus to 21 on the eighth.
 */
const steady = STRIPS.flatMap((strip, i): Signal[] => [
  { strip, signal: 'level', channel: 0, db: () => LEVELS[i] ?? 0 },
  { strip, signal: 'level', channel: 1, db: () => (LEVELS[i] ?? 0) - 4 },
  { strip, signal: 'dynGr', channel: 0, db: () => i * 3 },
])

/** Beats of their own for 40 channels and 8 auxes, some of them loud. */
const music: Signal[] = Array.from({ length: 48 }, (_, i) => ({
  strip: i < 40 ? stripId('ch', i + 1) : stripId('aux', i - 39),
  signal: 'level',
  channel: 0,
  // A falling sawtooth: `% 1` runs from 0 to 1 in each beat and takes off up to 30 dB. The first
  // signal starts at -6 + 6 = 0 dB and sinks towards -30. `i % 5` sets the speed, from 1 to about
  // 2.3 beats a second, `i * 0.37` shifts the start, `i % 9` lowers the whole by up to 32 dB, and
  // each thirteenth signal is 6 dB louder.
  db: (seconds) => -6 - (i % 9) * 4 - 30 * ((seconds * (1 + (i % 5) / 3) + i * 0.37) % 1) + (i % 13 === 0 ? 6 : 0),
}))

/**
 * As many signals as `music`, so both walls draw 48 meters, but on other strips and at a constant
 * -90.
 */
const silence = music.map((signal, i): Signal => ({ ...signal, strip: stripId('mtx', i + 1), db: () => -90 }))

/**
 * Falls with the band number and ripples across the bands. Just the last term moves: it swings by
 * 5 dB either way, a little less than once a second.
 */
const spectrum = (band: number, seconds: number) =>
  -18 - band * 0.22 - 14 * Math.abs(Math.sin(band * 0.35)) + 5 * Math.sin(band * 1.7 + seconds * 6)

function Playing({ signals, rta, children }: { signals: Signal[]; rta?: typeof spectrum; children: ReactNode }) {
  // Playback restarts when `signals` or `rta` is a new object. Those made at module level stay the
  // same between renders and keep it running.
  useEffect(() => playMeters(signals, rta), [signals, rta])
  return <Box sx={{ display: 'flex', gap: 2, alignItems: 'flex-start', flexWrap: 'wrap' }}>{children}</Box>
}

/** A whole console at 60 pictures a second, as the bench measures it. */
function Wall({ signals }: { signals: Signal[] }) {
  // Drawing and playing both run at 60 a second. The draw rate is not tied to this component, so
  // the cleanup has to set it to 30 again or later meters would go on at 60.
  useEffect(() => {
    setMeterDrawRate(60)
    const stop = playMeters(signals, undefined, 60)
    return () => {
      stop()
      setMeterDrawRate(30)
    }
  }, [signals])
  return (
    <Box sx={{ display: 'flex', gap: 1 }}>
      {signals.map(({ strip }) => (
        <Meter key={strip} strip={strip} height={200} />
      ))}
    </Box>
  )
}

export const stories = {
  Wall: () => <Wall signals={music} />,
  Silence: () => <Wall signals={silence} />,
  // The same strips upright in mono, upright in stereo and lying down. `slice(3)` starts the last
  // group at the fourth level, -18.
  Levels: () => (
    <Playing signals={steady}>
      {STRIPS.map((strip) => (
        <Meter key={strip} strip={strip} height={200} />
      ))}
      {STRIPS.map((strip) => (
        <Meter key={strip} strip={strip} height={200} stereo width={14} />
      ))}
      <Box>
        {STRIPS.slice(3).map((strip) => (
          <Box key={strip} sx={{ mb: 1 }}>
            <Meter strip={strip} orientation="horizontal" width={240} height={10} stereo />
          </Box>
        ))}
      </Box>
    </Playing>
  ),
  // The single horizontal meter shows 'bus.5', which has index 4 and so a reduction of 12 dB.
  Reduction: () => (
    <Playing signals={steady}>
      {STRIPS.map((strip) => (
        <Meter key={strip} strip={strip} signal="dynGr" height={156} width={16} />
      ))}
      <Meter strip="bus.5" signal="dynGr" orientation="horizontal" width={240} height={10} />
    </Playing>
  ),
  // Five banks of eight cover the 40 channels; the wide strip below takes all 48 signals, auxes
  // included.
  Banks: () => (
    <Playing signals={music}>
      {[0, 8, 16, 24, 32].map((first) => (
        <Box key={first} sx={{ width: 72 }}>
          <MiniMeterStrip strips={music.slice(first, first + 8).map(({ strip }) => strip)} height={12} />
        </Box>
      ))}
      <Box sx={{ width: 300 }}>
        <MiniMeterStrip strips={music.map(({ strip }) => strip)} aria-label="All channels" />
      </Box>
    </Playing>
  ),
  Analyser: () => (
    <Playing signals={[]} rta={spectrum}>
      <RtaDisplay width={700} height={280} rangeDb={90} readout />
      <RtaDisplay width={320} height={160} />
      <RtaDisplay width={320} height={160} overlay grid={false} peakHold={false} rangeDb={72} />
    </Playing>
  ),
}
