import { CAPS, type FaceControl } from '../../panel/face'
import { column, highCut, k, lowCut, mix, pm, rows, sw } from '../../panel/faces/controls'

const { grey, cyan, blue, green, white, orange, red } = CAPS

const size = k('size', 'Size', blue)
const preDelay = k('pdel', 'Pre-delay', blue)
const decay = k('dcy', 'Decay', blue)
const spread = k('sprd', 'Spread', cyan)
const diffusion = k('diff', 'Diffusion', cyan)
const damping = k('damp', 'Damping', orange)
const filters = [lowCut(grey), highCut(grey)]

const reverb = (shape: FaceControl) => rows(3, 'Reverb', preDelay, size, decay, shape, spread, diffusion)
const tone = rows(2, 'Tone', k('mult', 'Bass mult', orange), damping, ...filters)
const echo = rows(
  2,
  'Echo',
  k('ecl', 'Left', red),
  pm('efl', 'Feed left', red),
  k('ecr', 'Right', red),
  pm('efr', 'Feed right', red),
)
const spin = column('Modulation', k('spin', 'Spin', green))
const highShelf = column('Tone', lowCut(grey), k('hfs', 'High shelf', grey), k('hsg', 'Shelf gain', grey))

export const REVERBS = {
  HALL: [reverb(k('shp', 'Shape', cyan)), tone, column('Modulation', k('mspd', 'Speed', green))],
  ROOM: [reverb(k('shp', 'Shape', cyan)), tone, spin, echo],
  CHAMBER: [
    reverb(k('shp', 'Shape', cyan)),
    tone,
    spin,
    rows(
      2,
      'Echo',
      k('ecl', 'Left', red),
      k('ell', 'Level left', white),
      k('ecr', 'Right', red),
      k('elr', 'Level right', white),
    ),
  ],
  PLATE: [reverb(k('att', 'Attack', cyan)), tone, spin, echo],
  CONCERT: [
    reverb(k('shp', 'Shape', cyan)),
    tone,
    rows(
      2,
      'Reflections',
      k('rfl', 'Left', red),
      k('rfll', 'Level left', white),
      k('rfr', 'Right', red),
      k('rflr', 'Level right', white),
    ),
    column('Modulation', k('depth', 'Depth', green), k('spin', 'Spin', green), k('crs', 'Chorus', green)),
  ],
  AMBI: [
    rows(3, 'Reverb', preDelay, size, decay, k('tail', 'Tail', cyan), diffusion),
    column('Tone', damping, ...filters),
    column('Modulation', k('mod', 'Depth', green)),
  ],
  VSS3: [
    column('Preset', sw('preset', 'Preset'), sw('load', 'Load'), sw('view', 'View')),
    rows(
      3,
      'Early',
      sw('ertype', 'Type'),
      sw('ersize', 'Size'),
      sw('erpos', 'Position'),
      k('erpdly', 'Pre-delay', cyan),
      pm('erbal', 'Balance', cyan),
      pm('ercol', 'Colour', cyan),
      lowCut(cyan, 'erlc'),
      k('erlvl', 'Level', white),
    ),
    rows(
      3,
      'Reverb',
      sw('rvtype', 'Type'),
      sw('rvwide', 'Width'),
      k('rvpdly', 'Pre-delay', blue),
      decay,
      pm('diff', 'Diffusion', blue),
      pm('rvbal', 'Balance', blue),
      k('rvlvl', 'Level', white),
    ),
    rows(
      4,
      'Band decay',
      k('ldcy', 'Low', orange),
      k('lmdcy', 'Low mid', orange),
      k('hmdcy', 'High mid', orange),
      k('hdcy', 'High', orange),
      k('lxo', 'Low xover', grey),
      k('mxo', 'Mid xover', grey),
      k('hxo', 'High xover', grey),
      pm('hsoft', 'High soften', grey),
    ),
    column('Tone', k('lshv', 'Low shelf', grey), k('lsdmp', 'Low damp', grey), highCut(grey, 'hcut')),
    column('Modulation', sw('mtype', 'Type'), pm('mrate', 'Rate', green), k('mwid', 'Width', green)),
  ],
  'V-ROOM': [
    rows(3, 'Reverb', preDelay, size, decay, k('dens', 'Density', cyan), sw('frz', 'Freeze')),
    column('Early', k('erlvl', 'Level', cyan), k('erl', 'Left', cyan), k('err', 'Right', cyan)),
    rows(2, 'Tone', k('lmult', 'Low mult', orange), k('hmult', 'High mult', orange), ...filters),
    column('Output', sw('add', 'Add'), pm('lvl', 'Level', white)),
  ],
  'V-REV': [
    column('Reverb', preDelay, decay, k('mod', 'Modulation', green)),
    rows(2, 'Tone', k('lmult', 'Low mult', orange), k('hmult', 'High mult', orange), ...filters),
    column('Output', sw('out', 'Output'), sw('trans', 'Trafo')),
  ],
  'V-PLATE': [column('Plate', preDelay, decay), column('Tone', lowCut(grey), pm('col', 'Colour', orange))],
  BPLATE: [
    rows(2, 'Reverb', preDelay, size, decay, diffusion),
    rows(3, 'Tone', k('mult', 'Bass mult', orange), k('xover', 'Crossover', orange), damping, ...filters),
    column('Modulation', k('mdep', 'Depth', green), k('msdp', 'Speed', green)),
  ],
  GATED: [
    rows(3, 'Reverb', preDelay, k('att', 'Attack', blue), decay, k('dens', 'Density', cyan), diffusion, spread),
    highShelf,
  ],
  REVERSE: [rows(3, 'Reverb', preDelay, k('rise', 'Rise', blue), decay, diffusion, spread), highShelf],
  'DEL/REV': [
    column('Delay', k('time', 'Time', blue), k('feed', 'Feedback', red), highCut(red, 'fhc')),
    rows(3, 'Reverb', preDelay, size, decay, damping, lowCut(grey, 'rlc')),
    column('Reverb in', k('d2r', 'From delay', green), k('i2r', 'From input', green)),
    column('Output', mix('dly', 'Delay level')),
  ],
  SHIMMER: [
    column('Shimmer', k('shim', 'Shimmer', cyan), k('shine', 'Shine', cyan)),
    rows(2, 'Reverb', preDelay, size, decay, damping),
    column('Filters', ...filters),
  ],
  SPRING: [
    column('Spring', decay, k('dens', 'Density', cyan)),
    column('Tone', pm('low', 'Bass', orange), pm('high', 'Treble', orange)),
  ],
}
