/*
 * Describes the front panels of the reverbs as lists of sections, keyed by effect code. Knobs that
 * many reverbs share are built first, then combined into whole sections, and the table picks from
 * both or builds its own where an effect differs. The same objects therefore appear in several
 * entries, so a change to one at the top reaches each reverb that uses it. Each control carries
 * the token of its parameter, and FX_LAYOUTS merges the table with those of the other effects.
 */
import { CAPS, type FaceControl } from '../../panel/face'
import { bipolarKnob, column, highCut, knob, lowCut, mixKnob, rows, toggle } from '../../panel/faces/controls'

const { grey, cyan, blue, green, white, orange, red } = CAPS

const size = knob('size', 'Size', blue)
const preDelay = knob('pdel', 'Pre-delay', blue)
/**
 * Also used by reverbs that build their own sections, such as VSS3 and SPRING; the token 'dcy' has
 * to fit all of them.
 */
const decay = knob('dcy', 'Decay', blue)
const spread = knob('sprd', 'Spread', cyan)
/**
 * Not used for VSS3, which has the same token but needs a knob with a centre position.
 */
const diffusion = knob('diff', 'Diffusion', cyan)
const damping = knob('damp', 'Damping', orange)
/**
 * A list and not a section, so that it can be spread in among the other controls of a tone section
 * or stand alone, as in SHIMMER.
 */
const filters = [lowCut(grey), highCut(grey)]

/**
 * At a height of three, this gives two columns: pre-delay, size and decay, then the passed knob,
 * spread and diffusion. The parameter exists because PLATE has an attack where the others have a
 * shape. Reverbs that lack one of the fixed knobs, such as AMBI without spread, cannot use this
 * and list their own.
 */
const reverb = (shape: FaceControl) => rows(3, 'Reverb', preDelay, size, decay, shape, spread, diffusion)
/**
 * Fills two rows column by column: bass mult above damping, then low cut above high cut.
 */
const tone = rows(2, 'Tone', knob('mult', 'Bass mult', orange), damping, ...filters)
/**
 * Each side has a column of its own, with the feed below the echo time. CHAMBER shares the tokens
 * 'ecl' and 'ecr' but has levels in place of feeds, so it spells out its own section.
 */
const echo = rows(
  2,
  'Echo',
  knob('ecl', 'Left', red),
  bipolarKnob('efl', 'Feed left', red),
  knob('ecr', 'Right', red),
  bipolarKnob('efr', 'Feed right', red),
)
/**
 * For reverbs with spin as their only modulation. CONCERT has the same token beside depth and
 * chorus and so builds a larger section.
 */
const spin = column('Modulation', knob('spin', 'Spin', green))
/**
 * The tone section of GATED and REVERSE, where a high shelf with its own gain takes the place of
 * the high cut.
 */
const highShelf = column('Tone', lowCut(grey), knob('hfs', 'High shelf', grey), knob('hsg', 'Shelf gain', grey))

/**
 * Where one effect holds two processors, their filters need separate tokens: in DEL/REV the high
 * cut of the delay is 'fhc' and the low cut of the reverb 'rlc'. The band decays of VSS3 rely on a
 * height of four: the decays of the four bands fill the first column, and the three crossovers and
 * the softening fill the second. Adding a control in the middle would move the ones after it into
 * other places.
 */
export const REVERBS = {
  HALL: [reverb(knob('shp', 'Shape', cyan)), tone, column('Modulation', knob('mspd', 'Speed', green))],
  ROOM: [reverb(knob('shp', 'Shape', cyan)), tone, spin, echo],
  CHAMBER: [
    reverb(knob('shp', 'Shape', cyan)),
    tone,
    spin,
    rows(
      2,
      'Echo',
      knob('ecl', 'Left', red),
      knob('ell', 'Level left', white),
      knob('ecr', 'Right', red),
      knob('elr', 'Level right', white),
    ),
  ],
  PLATE: [reverb(knob('att', 'Attack', cyan)), tone, spin, echo],
  CONCERT: [
    reverb(knob('shp', 'Shape', cyan)),
    tone,
    rows(
      2,
      'Reflections',
      knob('rfl', 'Left', red),
      knob('rfll', 'Level left', white),
      knob('rfr', 'Right', red),
      knob('rflr', 'Level right', white),
    ),
    column('Modulation', knob('depth', 'Depth', green), knob('spin', 'Spin', green), knob('crs', 'Chorus', green)),
  ],
  AMBI: [
    rows(3, 'Reverb', preDelay, size, decay, knob('tail', 'Tail', cyan), diffusion),
    column('Tone', damping, ...filters),
    column('Modulation', knob('mod', 'Depth', green)),
  ],
  VSS3: [
    column('Preset', toggle('preset', 'Preset'), toggle('load', 'Load'), toggle('view', 'View')),
    rows(
      3,
      'Early',
      toggle('ertype', 'Type'),
      toggle('ersize', 'Size'),
      toggle('erpos', 'Position'),
      knob('erpdly', 'Pre-delay', cyan),
      bipolarKnob('erbal', 'Balance', cyan),
      bipolarKnob('ercol', 'Colour', cyan),
      lowCut(cyan, 'erlc'),
      knob('erlvl', 'Level', white),
    ),
    rows(
      3,
      'Reverb',
      toggle('rvtype', 'Type'),
      toggle('rvwide', 'Width'),
      knob('rvpdly', 'Pre-delay', blue),
      decay,
      bipolarKnob('diff', 'Diffusion', blue),
      bipolarKnob('rvbal', 'Balance', blue),
      knob('rvlvl', 'Level', white),
    ),
    rows(
      4,
      'Band decay',
      knob('ldcy', 'Low', orange),
      knob('lmdcy', 'Low mid', orange),
      knob('hmdcy', 'High mid', orange),
      knob('hdcy', 'High', orange),
      knob('lxo', 'Low xover', grey),
      knob('mxo', 'Mid xover', grey),
      knob('hxo', 'High xover', grey),
      bipolarKnob('hsoft', 'High soften', grey),
    ),
    column('Tone', knob('lshv', 'Low shelf', grey), knob('lsdmp', 'Low damp', grey), highCut(grey, 'hcut')),
    column('Modulation', toggle('mtype', 'Type'), bipolarKnob('mrate', 'Rate', green), knob('mwid', 'Width', green)),
  ],
  'V-ROOM': [
    rows(3, 'Reverb', preDelay, size, decay, knob('dens', 'Density', cyan), toggle('frz', 'Freeze')),
    column('Early', knob('erlvl', 'Level', cyan), knob('erl', 'Left', cyan), knob('err', 'Right', cyan)),
    rows(2, 'Tone', knob('lmult', 'Low mult', orange), knob('hmult', 'High mult', orange), ...filters),
    column('Output', toggle('add', 'Add'), bipolarKnob('lvl', 'Level', white)),
  ],
  'V-REV': [
    column('Reverb', preDelay, decay, knob('mod', 'Modulation', green)),
    rows(2, 'Tone', knob('lmult', 'Low mult', orange), knob('hmult', 'High mult', orange), ...filters),
    column('Output', toggle('out', 'Output'), toggle('trans', 'Trafo')),
  ],
  'V-PLATE': [column('Plate', preDelay, decay), column('Tone', lowCut(grey), bipolarKnob('col', 'Colour', orange))],
  BPLATE: [
    rows(2, 'Reverb', preDelay, size, decay, diffusion),
    rows(3, 'Tone', knob('mult', 'Bass mult', orange), knob('xover', 'Crossover', orange), damping, ...filters),
    column('Modulation', knob('mdep', 'Depth', green), knob('msdp', 'Speed', green)),
  ],
  GATED: [
    rows(3, 'Reverb', preDelay, knob('att', 'Attack', blue), decay, knob('dens', 'Density', cyan), diffusion, spread),
    highShelf,
  ],
  REVERSE: [rows(3, 'Reverb', preDelay, knob('rise', 'Rise', blue), decay, diffusion, spread), highShelf],
  'DEL/REV': [
    column('Delay', knob('time', 'Time', blue), knob('feed', 'Feedback', red), highCut(red, 'fhc')),
    rows(3, 'Reverb', preDelay, size, decay, damping, lowCut(grey, 'rlc')),
    column('Reverb in', knob('d2r', 'From delay', green), knob('i2r', 'From input', green)),
    column('Output', mixKnob('dly', 'Delay level')),
  ],
  SHIMMER: [
    column('Shimmer', knob('shim', 'Shimmer', cyan), knob('shine', 'Shine', cyan)),
    rows(2, 'Reverb', preDelay, size, decay, damping),
    column('Filters', ...filters),
  ],
  SPRING: [
    column('Spring', decay, knob('dens', 'Density', cyan)),
    column('Tone', bipolarKnob('low', 'Bass', orange), bipolarKnob('high', 'Treble', orange)),
  ],
}
