/*
 * Holds the help page for a rig of two consoles, as plain data without any logic. The sections go
 * from cabling to clocking to use in the app, and the troubleshooting pairs come back to the first
 * two. Each row is a pair, the thing first and what to do with it second, and double asterisks in
 * the strings mark the words to stress. Facts recur across the parts, so a change to the wiring
 * has to be carried through the clock rows and the troubleshooting as well.
 */
import type { Guide } from '../guide'

/**
 * One console alone may be on the internal clock, and the power-on order follows from that: rack,
 * stagebox, compact, bridge, each after the device that it takes its time from. The compact’s
 * AES50 A is named both as its cable port and as its clock source, and the two must stay the same.
 */
export const FOH_MONS: Guide = {
  id: 'foh-mons',
  title: 'FOH and monitors: two WINGs on AES50',
  summary: 'One set of stage inputs for two consoles: the rack at monitors keeps time, the compact at FOH follows.',
  intro:
    'A **WING Rack at monitors** holds the stage inputs and is the clock of the whole rig. A **WING Compact at front of house** receives the same inputs over AES50.',
  sections: [
    {
      title: 'What connects where',
      rows: [
        ['Stage microphones', 'Into the rack’s local inputs.'],
        ['Stagebox', 'Into the rack’s **AES50 B**.'],
        ['Rack to compact', 'The rack’s **AES50 A** to the compact’s **AES50 A**.'],
        ['Cable', 'Shielded Cat 5e or better with metal shells, in one run, without a switch in between.'],
        ['MADI bridge', 'Into the compact’s **AES50 B**, where plug-ins or a recording are wanted.'],
        ['Network', 'Both consoles and this computer on one switch: that is how Corvane reaches them.'],
        ['Addresses', 'A fixed address for each console, so that both are found again after a power cut.'],
      ],
    },
    {
      title: 'Clock',
      where: 'On each console: Setup → Audio → Clock',
      rows: [
        ['WING Rack (monitors)', '**Internal**: the only master of the rig.'],
        ['WING Compact (FOH)', '**AES50 A**'],
        ['Stagebox', 'Follows the AES50 port that it is plugged into.'],
        ['MADI bridge', 'Follows AES50.'],
      ],
      notes: [
        'Switch on the rack first, then the stagebox, the compact and last the bridge: each finds its clock waiting.',
        'All devices run at the same sample rate.',
      ],
    },
    {
      title: 'Corvane',
      rows: [
        ['Console in control', 'Connect to the one that you mix on: it is the one that all pages show.'],
        [
          'The other console',
          'Connect → **Linked desk**: enter its address and press Link. It stays connected beside the first.',
        ],
        [
          'Changing over',
          'The button with the **two arrows** in the top bar, beside the desks’ labels, swaps the two.',
        ],
        [
          'Channel names',
          'Scenes → **Patch lists** names the inputs of either console, or of both, however each is patched.',
        ],
      ],
    },
  ],
  troubleshooting: [
    [
      'Clicks or crackle on the shared inputs',
      'Two devices think that they are the master. Only the rack may be on **Internal**.',
    ],
    [
      'FOH hears nothing from the stage',
      'Look at **Connect → Console health**: the AES50 port has to show a device. If it doesn’t, change the cable before anything else.',
    ],
  ],
}
