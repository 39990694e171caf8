/*
 * Holds the help page for recording from the console to a computer over MADI, as one constant
 * object. The sections follow the signal from console to bridge to interface, each with the
 * settings to make and what the device should report once they are right. The check list then
 * proves the path from end to end, and the troubleshooting pairs give a symptom first and its
 * remedy second. No code runs here, so the figures agree only as long as each is changed in every
 * place where it stands.
 */
import type { Guide } from '../guide'

/**
 * Three values run through the whole text. The rate is 48 kHz on all three devices, since nothing
 * on the way converts it; the clock goes one way, with the console on Internal, the bridge on
 * AES50 and the interface on MADI in; and 24 channels fill a port of the bridge. The last one sets
 * the routing 1 to 24 and also the check with output 25, the first number past the end, where
 * nothing may arrive.
 */
export const MADI_RECORDING: Guide = {
  id: 'madi',
  title: 'Recording over MADI: WING → DN9650 → RME MADIface USB → Mac',
  summary: '24 channels over one port of the bridge, with the console as the only clock master.',
  intro:
    'An **AES50 port of the console** feeds the DN9650, which hands the channels on as MADI to the RME MADIface USB at the Mac. One port of the bridge carries **24 channels**.',
  sections: [
    {
      title: 'WING',
      where: 'Setup → Audio, and Routing → Outputs',
      rows: [
        ['Clock', '**Internal**: the console is the only master.'],
        ['Sample rate', '**48 kHz**'],
        ['Port to the bridge', 'AES50 C'],
        ['Outputs 1 to 24 of that port', 'The inputs that you record, in their order: one block patch in Corvane.'],
        ['What it should report', 'A device on AES50 C, without errors (Connect → Console health).'],
      ],
      notes: [
        'Inputs patched straight to the port are recorded before any processing.',
        'For a virtual soundcheck the way back is the same, with the port as the channels’ alt source.',
      ],
    },
    {
      title: 'Klark Teknik DN9650',
      rows: [
        ['Clock source', '**AES50**: it follows the console.'],
        ['Sample rate', '**48 kHz**'],
        ['Network module', 'MADI'],
        ['MADI frame', '48 kHz, 56 or 64 channels: the same on both ends.'],
        ['Routing', 'AES50 1 to 24 to MADI 1 to 24.'],
        ['What it should report', 'Locked to AES50, and a clock at the MADI module.'],
      ],
      notes: [
        'It must never be the master: the console would have to follow it.',
        'Without sample-rate conversion everything has to run at the same rate.',
      ],
    },
    {
      title: 'RME MADIface USB',
      where: 'The driver’s settings and TotalMix',
      rows: [
        ['Clock source', '**MADI in**, not internal.'],
        ['Sample rate', '**48 kHz**'],
        ['Format', '56 or 64 channels, as on the bridge.'],
        ['Buffer size', '256 samples or more: nobody listens through it.'],
        ['What it should report', '**Sync** beside the MADI input, not only Lock.'],
      ],
      notes: ['In the Mac’s Audio MIDI Setup the device has to stand at 48 kHz too; keep system sounds off it.'],
    },
  ],
  check: [
    'Speak into channel 1: track 1, and no other, moves.',
    'Send a test tone of **−18 dB** from Oscillator: the recorder shows −18 dBFS.',
    'Patch something to output 25: nothing arrives. One port of the bridge ends at 24.',
  ],
  troubleshooting: [
    [
      'The rate jumps or the lock comes and goes',
      'The clock runs in a circle. The console is on Internal, the bridge on AES50, the interface on MADI in.',
    ],
    ['Clicks in the recording', 'There are two masters: look for a second device on an internal clock.'],
    [
      'The Mac doesn’t show the interface',
      'Install the driver, allow it in the Mac’s security settings and start the Mac again.',
    ],
    ['AES50 doesn’t lock', 'Use a shielded cable with metal shells, in one run, and try the console’s next port.'],
    [
      'Everything is recorded too quietly',
      'Look at the tap: a feed behind the fader is as loud as the fader. Patch the inputs themselves.',
    ],
  ],
}
