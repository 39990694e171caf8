/*
 * Holds the help text on working with a channel: what its tabs and short on-screen labels mean,
 * how the graphs are handled, and what happens when a desk stops answering. It is data without
 * logic. The help page shows the title and summary on the panel, and once that is opened, the
 * intro as a paragraph and each section as a table of its own. The type import is the only tie to
 * the page, and it makes the compiler refuse a missing field or a row that isn't a pair.
 */
import type { Guide } from '../guide'

/**
 * The id ends up in element ids such as guide-channel-fx-title, so it has to be unique among the
 * guides and free of spaces. Section titles must differ within the guide, and row names within
 * their section, because they serve as keys. Double asterisks work only in the intro and in the
 * right-hand values, and have to come in pairs; in a title, the summary or a row name they would
 * appear as typed. There is no check or troubleshooting part, so the page ends this guide after
 * its last table.
 */
export const CHANNEL_AND_FX: Guide = {
  id: 'channel-fx',
  title: 'Working on a channel and its effects',
  summary: 'What the channel’s tabs hold, how EQ bands are shaped, and which pictures can be dragged.',
  intro:
    'Press a strip’s name on the Mixer to open its channel. The tabs follow the signal from left to right, and **most of the pictures can be dragged**: what you see moves is what the console does. The full user manual is on Tessmoor’s software page, published with each release.',
  sections: [
    {
      title: 'Channel tabs',
      rows: [
        ['Order', 'The tabs stand in the order in which the console processes the strip.'],
        ['Processing order', 'On the **Config** tab. Changing it changes the sound at once, so you are asked first.'],
        [
          'Insert tabs',
          '**Insert 1** has its place in the processing order, **Insert 2** comes behind it. Each shows the effect that it holds, to be set there.',
        ],
        [
          'EXT BYPASS',
          'In the top bar, as soon as a strip runs through an External effect: takes every external insert out at one press, and puts the same ones back at the next.',
        ],
        [
          'MUTE GROUP, DCA MUTE, OTHER SOLO',
          'Stands under a fader whose own MUTE is dark: a mute group, a DCA or another strip’s solo in place keeps the strip silent.',
        ],
        [
          'ONLY BUS 2',
          'Stands where only BUS 2 plays the strip: its fader is down and BUS 2 takes it before that, or no main has it. **MUTE** silences it there too.',
        ],
        [
          'DCA↓ MAIN 1',
          'A DCA of the strip is down, but MAIN 1 still plays it through a send that is taken before the fader.',
        ],
        ['BUS↓ BUS 6', 'The group or main that brings the strip to the audience is closed, but BUS 6 still plays it.'],
        [
          'ON CH 20',
          'Stands on a strip that is muted or down while its input is open on CH 20, too: mute it there as well.',
        ],
        ['VIA BUS 9', 'With sends on the faders: this one is off, but BUS 9 still brings the strip to that mix.'],
        [
          'CAN HOWL',
          'With sends on the faders: this bus already gets the mix that the send goes to. With each in the other, both can howl.',
        ],
        [
          'CH 2 HEARD, 3 HEARD',
          'Stands at a DCA that is muted or down while a main still plays CH 2, or three of its strips. Spill the DCA: each of them says how.',
        ],
        ['EMPTY', 'Stands at a muted DCA or mute group without members: it mutes nobody.'],
        ['ALT SOURCE', 'The strip plays its alt source in place of its main input. In red: none is chosen.'],
        ['Two quick taps', 'On a fader or a send they mean 0 dB: on earphones that can be loud.'],
        ['NO MAIN', 'Stands under a fader that is up, of a strip that is sent nowhere: see its **Routing** tab.'],
        [
          'NO SOURCE, MAIN MUTE',
          'The strip itself is open, but nothing is patched to it, or the main or group that it goes to is closed. At a matrix: the main that feeds it.',
        ],
      ],
    },
    {
      title: 'EQ',
      rows: [
        ['Move a band', 'Drag its point: sideways for the frequency, up and down for the gain.'],
        [
          'Make it wider or narrower',
          'Turn the wheel over the point, spread two fingers on it, or press **Page Up** and **Page Down**.',
        ],
        ['Exact values', 'The knobs under the graph belong to the selected band. Two quick taps flatten a band.'],
        [
          'Shelves and cuts',
          'The outer bands change their type under the graph; low and high cut choose their slope there.',
        ],
      ],
    },
    {
      title: 'Dragging the graphics',
      rows: [
        [
          'Gate and compressor',
          'Drag the points of the curve: threshold, ratio or range, as far as the model has them.',
        ],
        [
          'Reverb',
          'Drag the points of the tail: when it begins, how long it lasts, and which frequencies it lets through.',
        ],
        ['Delay', 'Drag the first echo sideways for the time, and the second one up or down for the feedback.'],
        ['Modulation, stereo, pitch', 'Drag a point sideways for speed, width or pitch, and up or down for depth.'],
        ['Graphic EQ', 'Draw across the bands in one stroke, or drag a single one.'],
        ['Small steps', 'Select a point and use the **arrow keys**.'],
      ],
    },
    {
      title: 'When a desk goes away',
      rows: [
        [
          'How soon it shows',
          'After a few missed answers the top bar says that it reconnects. After about **15 seconds** the desk counts as switched off and is disconnected.',
        ],
        [
          'Coming back by itself',
          'Settings → Preferences → **Reconnect when a desk comes back** looks for it every few seconds.',
        ],
      ],
    },
  ],
}
