/*
 * Holds the help page for running plug-ins on a computer as external inserts of the console. The
 * sections go from the plan of slots, through the settings on desk and computer, to the delay of
 * the round trip; checks and troubleshooting follow. Only the least delays are worked out, by a
 * small helper that fills four rows once, when the module loads. A buffer counts twice, in and
 * out, and 48 samples last one millisecond, so 64 samples give 128 / 48 = 2.67, shown as “2.7 ms”.
 */
import type { Guide } from '../guide'

/** What the buffers alone take, there and back, at 48 kHz. */
const buffersMs = (samples: number) => `${((2 * samples) / 48).toFixed(1)} ms`

/**
 * Slot numbers and send numbers differ. A slot has a left and a right send, so slot 2 starts at 2
 * × 2 − 1 = 3, which the app shows as “FX Send 2 L”, and a stereo insert there takes 4 too. The
 * number on the bridge, in contrast, stays the same from output to return. The helper’s rows come
 * to 1.3, 2.7, 5.3 and 10.7 ms: at 128 samples the buffers alone pass the 5 ms that the notes give
 * for singers, while the suggested 64 stay below. Another sample rate would need another divisor
 * in the helper.
 */
export const WAVES_INSERTS: Guide = {
  id: 'waves',
  title: 'Waves plug-ins at FOH: WING Compact → DN9650 → MADIface → SuperRack Performer',
  summary: 'Plug-ins as external inserts, each back on the number on which it left. Start with a buffer of 64 samples.',
  intro:
    'A channel or group bus leaves the console through an **External** effect in one of its 16 effect slots, goes over AES50 to the DN9650, over MADI to the MADIface and into SuperRack Performer, and **comes back on the same channel number**.',
  sections: [
    {
      title: 'What goes where',
      rows: [
        ['Slot 1', 'MADI 1, rack 1: lead vocal'],
        ['Slot 2', 'MADI 2, rack 2: second vocal'],
        ['Slot 3', 'MADI 3, rack 3: acoustic guitar'],
        ['Slot 4', 'MADI 4, rack 4: bass'],
        ['Slots 5 and 6', 'MADI 5 and 6, rack 5 (stereo): drum group'],
        ['Slots 7 and 8', 'MADI 7 and 8, rack 6 (stereo): vocal group'],
        ['Slots 9 to 16', 'Free, for the console’s own effects.'],
      ],
      notes: [
        'This is an example: write your own on the rack’s labels, in the same order.',
        'Keep **monitors, talkback and the main outputs** off the plug-in path: they must play on when the computer stops.',
      ],
    },
    {
      title: 'For each insert, on the desk',
      rows: [
        ['Effect slot', 'Choose the model **External**.'],
        ['Insert', 'On the strip’s Insert tab in Corvane, or on its page on the console.'],
        ['Output to the bridge', 'Routing → Outputs → the AES50 port of the bridge.'],
        [
          'Source of that output',
          'Group **FX Send**, number **two times the slot minus one**: 1 for slot 1, 3 for slot 2, 5 for slot 3.',
        ],
        ['Return', 'In the External effect: the same AES50 port as **Group**, the same number as **Input**.'],
        ['Level', 'Unity in both directions.'],
        ['Insert on', 'Last of all, when the plug-in host runs.'],
      ],
      notes: [
        'A stereo insert takes the next number too.',
        'In Corvane a source of the group FX Send is shown by its slot and side: “FX Send 2 L” is number 3.',
      ],
    },
    {
      title: 'SuperRack Performer',
      where: 'Setup → Audio',
      rows: [
        ['Audio device', '**MADIface**'],
        ['Sample rate', 'The console’s.'],
        ['Buffer size', 'The smallest at which nothing drops out for a whole rehearsal; begin with 64 samples.'],
        ['Rack inputs and outputs', 'The same MADI number for both.'],
        ['Latency groups', 'One for all racks whose sources are heard together, so that they stay in time.'],
        ['Computer', 'On mains power, with sleep, updates and Wi-Fi off.'],
      ],
      notes: [
        'Plug-ins that look ahead delay the whole group to which they belong.',
        'Save the session under a new name before each show.',
      ],
    },
    {
      title: 'Measured round trip, desk send to desk return',
      rows: [
        ['Buffer of 32 samples', `At least **${buffersMs(32)}**`],
        ['Buffer of 64 samples', `At least **${buffersMs(64)}**`],
        ['Buffer of 128 samples', `At least **${buffersMs(128)}**`],
        ['Buffer of 256 samples', `At least **${buffersMs(256)}**`],
        ['AES50, MADI and driver', 'Some tenths of a millisecond more, the same at every buffer size.'],
        ['EQ plug-ins without linear phase', 'Add nothing.'],
        ['Compressors without look-ahead', 'Add nothing.'],
        ['Linear phase, de-noising, look-ahead', 'Add what the rack shows beside the plug-in’s name.'],
        ['Your rig', 'Measure it: send a click through the insert and record it beside the direct signal.'],
      ],
      notes: [
        'The figures for buffers are what they take by their size at 48 kHz, in and out; your own measurement replaces them.',
        'Singers who hear themselves through the insert notice anything beyond about 5 ms.',
        'A channel with an insert comes late beside the same microphone without one.',
      ],
    },
  ],
  check: [
    'Speak into the channel with the insert on and off: the level must be the same.',
    'Stop SuperRack’s engine: the channel falls silent, and **EXT BYPASS** in the top bar brings it back.',
  ],
  troubleshooting: [
    [
      'All inserted channels are silent',
      'The plug-in host has stopped. Press **EXT BYPASS** in the top bar, mix on, then look at the computer.',
    ],
    [
      'It sounds doubled or hollow',
      'The direct signal is heard beside the delayed one: the same source runs through a second strip, or the effect’s **FX mix** stands below 100 %.',
    ],
    ['The delay is too long', 'Choose a smaller buffer, and take plug-ins that look ahead out of the group.'],
    [
      'You don’t know where the signal ends',
      'Send a tone from **Oscillator** through the strip and follow it: AES50 output, bridge, rack input, rack output, return.',
    ],
  ],
}
