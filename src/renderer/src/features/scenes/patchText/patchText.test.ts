/*
 * Feeds pasted text to the parser and compares the lines and the doubts that come back. Single
 * lines come first, then whole tables and messages, then the sentence that reports what was
 * unclear, and at the end the way from lines to text and back. Two results belong together
 * throughout: where the text doesn't clearly say yes, 48 V stays off, and `doubt` may name the
 * input and the words that were not understood. `parsed` drops the doubt, so the cases that go
 * through it say nothing about that sentence.
 */
import { expect, test } from 'vitest'
import { parsePatchText, patchText } from './patchText'

/** "Kick+" has 48 V. */
const parsed = (text: string) => parsePatchText(text).lines.map(({ name, phantom }) => `${name}${phantom ? '+' : ''}`)

// One line of text on the left, the one input it becomes on the right. A leading number goes if it
// can be a channel: "1. Kick Out" loses it, but "10-Kick" has no space behind its dash and "2 x
// Vox" counts singers, so both stay whole. A mention of 48 V isn't enough, since a refusal, a
// question mark, "optional" or "careful with" all leave it off, in other languages too. "SM48V" is
// one word and asks for nothing. The two spread lists keep the row the same and change the
// microphone cell alone: five that say yes, then seven that don't.
test.each([
  ['1 Kick In, 48V', 'Kick In+'],
  ['1. Kick Out', 'Kick Out'],
  ['1) Overhead L +48', 'Overhead L+'],
  ['Overhead R +48 V', 'Overhead R+'],
  ['Vox, no 48V', 'Vox'],
  ['Sax, do not use 48V', 'Sax'],
  ['1 Ribbon w/o 48V', 'Ribbon'],
  ['Ribbon doesn’t need +48V', 'Ribbon'],
  ['Sax ohne Phantom', 'Sax'],
  ['Ruban jamais de 48V', 'Ruban'],
  ['Bandmik, ej 48V', 'Bandmik'],
  ['Oboe [ ] 48V', 'Oboe'],
  ['2 x Vox', '2 x Vox'],
  ['1 – Lectern – phantom power', 'Lectern+'],
  ['Kick In - B91 (+48V)', 'Kick In - B91+'],
  ['A name that is far too long, Phantom', 'A name that is f+'],
  ['909 L', '909 L'],
  ['48V', '48V+'],
  ['SM48V', 'SM48V'],
  ['10-Kick', '10-Kick'],
  ['"Snare ""Bottom"""', 'Snare "Bottom"'],
  ['TrackL/Click\t48V', 'TrackL/Click+'],
  ['1\tHat\tKM 184\t48V\tboom', 'Hat+'],
  ...['DPA 48V', 'DPA +48V', 'condenser, 48V', 'active DI (48V)', '48V, DPA'].map((mic) => [`1\tHat\t${mic}`, 'Hat+']),
  ...[
    'DPA no 48V',
    '48V?',
    '48V off',
    '48V optional',
    'ribbon, careful with 48V',
    'protect from 48V',
    'Own PSU, 48V',
  ].map((mic) => [`1\tHat\t${mic}`, 'Hat']),
])('%j', (line, input) => {
  // The array has one element, so a line that is dropped, or split into two inputs, fails as well.
  // The title prints the line as JSON, which makes tabs and quotes visible when a case breaks.
  expect(parsed(line)).toEqual([input])
})

// Where channel numbers are believed, the place in `inputs` is the channel and a gap is '': the
// lines for 8, 5, 3-4, 1, 6 and 7 leave just the second place empty. Numbers that begin again,
// such as 1, 2, 3, 1, 2, give way to the order of the text. A few repeats are tolerated: 1, 2, 3,
// 3, 5, 6, 6, 7, 9 has two among nine, and 2 * 4 <= 9. The second 3 takes the free place 4, but 7
// is in use, so both 6s share a line, without the spare's 48 V.
test.each([
  { what: 'a single column with its heading', text: ['Instrument', 'Kick', 'Snare'], inputs: ['Kick', 'Snare'] },
  {
    what: 'a spreadsheet with a heading, a title and a gap',
    text: [
      'Ch\tPatch\tInstrument\tMic\t48V\tStand',
      'DRUMS',
      '1\tA1\tKick\tBeta 91\tx\tx claw',
      '2\tA2\t"Snare ""Bottom"""\tSM57\tno\tsmall',
      '\t\t\t\t\t',
      '4\tB1\tHat\tKM 184\tyes\tboom',
      '\t\tTotal: 3',
    ],
    inputs: ['Kick+', 'Snare "Bottom"', '', 'Hat+'],
  },
  {
    what: 'names that begin with a number of their own',
    text: ['1\t909 L', '2\t57 Snare', '3\t3 Kick'],
    inputs: ['909 L', '57 Snare', 'Kick'],
  },
  {
    what: 'lines that were typed below a table',
    text: ['1\tKick\tB52', '2\tSnare\tSM57', '3 Vox 48V', '4 Gtr'],
    inputs: ['Kick', 'Snare', 'Vox+', 'Gtr'],
  },
  {
    what: 'more names typed below a table than it has rows, and a greeting',
    text: ['1\tHost', '3\tGuest', 'Panel 1', 'Panel 2, 48V', 'Laptop', 'Cheers', 'Anna'],
    inputs: ['Host', '', 'Guest', 'Panel 1', 'Panel 2+', 'Laptop'],
  },
  { what: 'columns without numbers', text: ['Name\tPhantom', 'Kick\t-', 'Snare\tx'], inputs: ['Kick', 'Snare+'] },
  {
    what: 'no 48 V without a clear yes',
    text: [
      ...['Name\t48V', 'A\t✓', 'B\t+48V (DI)', 'C\tn/a', 'D\tribbon!', 'E\t☐', 'F\tno 48V', 'G\tnein', 'H\tY/N'],
      ...['I\ton request', 'J\t48V aus', 'K\tein Bändchen', 'L\tein'],
    ],
    inputs: ['A+', 'B+', 'C', 'D', 'E', 'F', 'G', 'H', 'I', 'J', 'K', 'L+'],
  },
  {
    what: 'numbered lines with a heading, a gap and one more',
    text: ['Input list', '1 Kick', '', '3 Snare', '4', 'Hat, 48V'],
    inputs: ['Kick', '', 'Snare', '', 'Hat+'],
  },
  {
    what: 'numbered lines in any order, and a pair',
    text: ['Support', 'Ch 8: Bass', '#5 Ribbon', '3-4 OH 48V', '1. Kick', '6 - 57 Snare', '7.Vox 48V'],
    inputs: ['Kick', '', 'OH+', 'OH+', 'Ribbon', '57 Snare', '7.Vox+', 'Bass'],
  },
  {
    what: 'stage boxes, whose numbers begin again',
    text: ['1 Kick', '2 Snare', '3 Hat 48V', '1 Vox', '2 Gtr 48V'],
    inputs: ['Kick', 'Snare', 'Hat+', 'Vox', 'Gtr+'],
  },
  {
    what: 'a German sheet of two inputs below its titles',
    text: [
      ...['Festival\t\t\t\t', 'Bühne 2\t\t\t\t', 'Multicore\tPult\tMikrofon\tQuelle\tPhantom'],
      ...['1\t2\tKM 184\tHat\tWAHR', '2\t1\tSM57\tSnare\tFALSCH'],
    ],
    inputs: ['Snare', 'Hat+'],
  },
  {
    what: 'channels in any order under their heading, and a pair',
    text: ['Box\tInstrument\tChannel\tP48', '1\tVox\t5\tx', '2\tKick\t1\t', '3\tOH\t2/3\tx'],
    inputs: ['Kick', 'OH+', 'OH+', '', 'Vox+'],
  },
  {
    what: 'two halves of a sheet side by side',
    text: ['In\tName\t48V\tIn\tName\t48V', '1\tKick\t\t3\tVox\tx', '2\tSnare\tx\t4\tGtr\t', '\t\t\t5\tKeys\t'],
    inputs: ['Kick', 'Snare+', 'Vox+', 'Gtr', 'Keys'],
  },
  {
    what: 'the mixes beside the inputs',
    text: ['#\tName\t48V\t#\tMix', '1\tKick\t\t1\tAnna', '2\tHat\tx\t2\tBen', '3\tVox\t\t\t'],
    inputs: ['Kick', 'Hat+', 'Vox'],
  },
  { what: 'CSV whose rows end where their cells do', text: ['1,Kick,D6', '2,Vox'], inputs: ['Kick', 'Vox'] },
  {
    what: '48 V behind the microphone',
    text: [
      '1\tVox\tKMS 105 (48V)',
      '2\tGtr\tRoyer (no 48V)',
      '3\tHat\tP48',
      '4\tIn\tB91 48V',
      '5\tSax\tRibbon, do not use 48V',
    ],
    inputs: ['Vox+', 'Gtr', 'Hat+', 'In+', 'Sax'],
  },
  {
    what: 'a file of the kind CSV',
    text: ['Ch;Name;48V', ';;', '1;"Kick; in";x', '2;Hat;'],
    inputs: ['Kick; in+', 'Hat'],
  },
  {
    what: 'mistyped numbers, and a title between the inputs',
    text: [
      ...['Ch\tName\t48V', '1\tKick\t', '2\tSnare\t', '3\tHat\t', '4\tRide\t', '5\tTom\t'],
      ...['6O\tOH L\tyes', '#7\tOH R\tyes', 'Box 2\tStage left\t', '8\tVox\t', '9\tGtr\t', '1O\tSax\tyes'],
      ...['M1\tWedge Vox\t', '2x\tXLR 10 m\t'],
    ],
    inputs: ['Kick', 'Snare', 'Hat', 'Ride', 'Tom', 'OH L+', 'OH R+', 'Vox', 'Gtr', 'Sax+'],
  },
  {
    what: 'a number that stands there twice: 10, and a spare microphone',
    text: [
      ...['Ch\tName\t48V', '1\tKick\t', '2\tSnare\t', '3\tHat\t', '3\tOH\tyes', '5\tBass\t'],
      ...['6\tVox\t', '6\tSpare\tyes', '7\tDI\tyes', '9\tSax\t'],
    ],
    inputs: ['Kick', 'Snare', 'Hat', 'OH+', 'Bass', 'Vox / Spare', 'DI+', '', 'Sax'],
  },
  {
    what: 'a mistyped number behind a pair',
    text: [
      ...['Ch\tName\t48V', '1\tKick\t', '2\tSnare\t', '3\tHat\t', '4\tTom\t', '5\tBass\t', '6\tGtr\t', '7\tVox\t'],
      ...['8/9\tKeys\t', '1O\tSax\tyes'],
    ],
    inputs: ['Kick', 'Snare', 'Hat', 'Tom', 'Bass', 'Gtr', 'Vox', 'Keys', 'Keys', 'Sax+'],
  },
  {
    what: 'two stage boxes, each with a title and numbers of its own',
    text: ['Box A', '1\tKick', '2\tSnare\t48V', 'Box B', '1\tHorn', '2\tVox\t48V'],
    inputs: ['Kick', 'Snare+', 'Horn', 'Vox+'],
  },
  {
    what: 'two stage boxes under the same heading',
    text: ['No\tInstrument\t48V', '1\tKick\t', '2\tSnare\tx', 'No\tInstrument\t48V', '1\tHorn\t', '2\tVox\tx'],
    inputs: ['Kick', 'Snare+', 'Horn', 'Vox+'],
  },
  {
    what: 'two stage boxes with titles below one heading',
    text: ['No\tInstrument\t48V', 'Box A', '1\tKick\t', '2\tSnare\tx', 'Box B', '1\tHorn\t', '2\tVox\tx'],
    inputs: ['Kick', 'Snare+', 'Horn', 'Vox+'],
  },
  {
    what: 'a pair and a name with a number among lines without numbers',
    text: ['Kick', 'Snare', '3-4 OH 48V', 'Vox', '12 String Gtr'],
    inputs: ['Kick', 'Snare', 'OH+', 'OH+', 'Vox', '12 String Gtr'],
  },
  {
    what: 'a title above inputs without a heading, and marks for the same microphone',
    text: ['Drums;;', '1;Kick;D112', '2;Snare;"', '3;Hat;"', '4;Tom;"'],
    inputs: ['Kick', 'Snare', 'Hat', 'Tom'],
  },
  {
    what: 'names behind sockets, below a heading that nobody knows',
    text: ['Line\tMusician\tMic', 'A1\tAnna\tSM58', 'A2\tBen\tDI'],
    inputs: ['Musician', 'Anna', 'Ben'],
  },
  {
    what: 'names behind sockets, under a heading that only "48V" gives away',
    text: ['Where\tWhat\tMic\t48V', 'SB1 1\tPiano\tR121\tw/o', 'SB1 2\tHat\tKM184\tyes'],
    inputs: ['Piano', 'Hat+'],
  },
  {
    what: 'a file of the kind CSV without numbers, one row too short',
    text: ['What,Mic,48V', 'Piano,R121', 'Hat,KM184,x', 'Sax,RE20,'],
    inputs: ['Piano', 'Hat+', 'Sax'],
  },
  {
    what: 'a column that forbids 48 V',
    text: ['Ch\tName\tNo 48V', '1\tKick\t', '2\tRibbon\tx'],
    inputs: ['Kick', 'Ribbon'],
  },
  {
    what: 'sockets under "Source"',
    text: ['Ch\tInput\tSource\t48V', '1\tKick\tA1\t', '2\tHat\tA2\tx', '3\tVox\t\t'],
    inputs: ['Kick', 'Hat+', 'Vox'],
  },
  { what: 'a choir', text: ['Ch\tName\tSource', '1\tS1\tDPA', '2\tA1\tDPA'], inputs: ['S1', 'A1'] },
  { what: 'a tab too many', text: ['Ch\tName\tMic', '1\t\tKick\tD6', '2\tVox\tSM58'], inputs: ['Kick', 'Vox'] },
  { what: 'answers before the names', text: ['Ch\t48V\tWhat', '1\tx\tHat', '2\t-\tKick'], inputs: ['Hat+', 'Kick'] },
  {
    what: 'the same answer in three columns',
    text: ['Ch\tName\t48V\tPad\tGate', '1\tKick\tno\tno\tno', '2\tHat\tyes\tno\tyes'],
    inputs: ['Kick', 'Hat+'],
  },
  {
    what: 'an input with 48 V above others without a heading',
    text: ['A 1\tHat\tKM184\t48V', 'A 2\tSnare\tSM57\t', 'A 3\tOH\tcond.\t48V'],
    inputs: ['Hat+', 'Snare', 'OH+'],
  },
  {
    what: 'one title for several rows, before their numbers',
    text: ['Drums\t1\tKick\tD6', '\t2\tSnare\tSM57', 'Vocals\t3\tVox\tSM58'],
    inputs: ['Kick', 'Snare', 'Vox'],
  },
  {
    what: 'a Spanish list with the monitors below',
    text: [
      ...['Canal;Micro;Instrumento;Fantasma', '1;D6;Bombo;', '2;SM57;Caja;', '5;KM184;OH;si', '6;Beta58;Voz;', ';;;'],
      ...['MONITORES;;;', 'Envío;Músico;Tipo;Cantidad', '1;Voz;Cuña;1', '2;Batería;Sidefill;2', '3;Guitarra;Cuña;1'],
    ],
    inputs: ['Bombo', 'Caja', '', '', 'OH+', 'Voz'],
  },
  {
    what: 'more inputs below the monitors, under the first heading',
    text: [
      ...['Ch\tName\t48V', '1\tKick\t', '3\tSnare\tx', 'Monitors\t\t', '1\tAnna\tWedge', '2\tBen\tIEM'],
      ...['Ch\tName\t48V', '4\tSax\tx'],
    ],
    inputs: ['Kick', '', 'Snare+', 'Sax+'],
  },
  {
    what: 'inputs from 2 on, and mixes in pairs',
    text: ['Ch,Name', '2,Kick', '3,Snare', 'Mix,Musician', '1/2,Anna', '3/4,Ben', '5/6,Cleo'],
    inputs: ['', 'Kick', 'Snare'],
  },
  {
    what: 'outputs above the inputs',
    text: ['Outputs', '1\tMain L', '2\tMain R', 'Inputs', '1\tKick', '3\tVox'],
    inputs: ['Kick', '', 'Vox'],
  },
  {
    what: 'lines with an input right above the monitors',
    text: ['1 Kick', '3 Snare 48V', 'Hat', '', 'Monitors', '1 Vox', '2 Drums'],
    inputs: ['Kick', '', 'Snare+', 'Hat'],
  },
  {
    what: 'lines for two stage boxes, the first one with a gap',
    text: ['Stage box A', '1 Kick', '3 Snare 48V', 'Stage box B', '1 Horn', '2 Vox 48V'],
    inputs: ['Kick', '', 'Snare+', 'Horn', 'Vox+'],
  },
  {
    what: 'a column for the stage box, the first one with a gap',
    text: [
      ...['Stagebox\tCh\tInstrument\t48V', 'A\t1\tKick\tno', 'A\t2\tSnare\tno', 'A\t4\tBass\tyes', 'A\t5/6\tKeys\tno'],
      ...['B\t1\tVox\tyes'],
    ],
    inputs: ['Kick', 'Snare', '', 'Bass+', 'Keys', 'Keys', 'Vox+'],
  },
  {
    what: 'stage boxes without a heading',
    text: ['Drums|1|Kick|', 'Drums|2|Snare|48V', 'Front|1|Vox|', 'Front|2|Gtr|48V', 'Front|3|Sax|'],
    inputs: ['Kick', 'Snare+', 'Vox', 'Gtr+', 'Sax'],
  },
  {
    what: 'channels that go on beside the numbers of stage boxes',
    text: ['Box\tCh\tName', 'Drums', '1\t1\tKick', '2\t3\tSnare', 'Vocals', '1\t4\tAnna', '2\t6\tBen'],
    inputs: ['Kick', '', 'Snare', 'Anna', '', 'Ben'],
  },
  {
    what: 'lines, one of them with a tab',
    text: ['1 Kick', '2 Snare', '4\tTom', '5 Vox 48V'],
    inputs: ['Kick', 'Snare', '', 'Tom', 'Vox+'],
  },
  {
    what: 'a table, some of its rows without tabs',
    text: ['Ch\tMic\tName\t48V', '1 Kick', '2\tSM57\tSnare\t', '4 Hat 48V', '5\tDI\tBass\tx'],
    inputs: ['Kick', 'Snare', '', 'Hat+', 'Bass+'],
  },
  {
    what: 'a merged cell beside the names',
    text: ['Ch\tInstrument\tDetail\t48V', '1\tDrums\tKick\t', '2\t\tSnare\t', '3\t\tHat\tx', '4\tVox\t\t'],
    inputs: ['Drums', 'Snare', 'Hat+', 'Vox'],
  },
  { what: 'lines without numbers, with room between them', text: ['Kick', '', 'Snare'], inputs: ['Kick', 'Snare'] },
])('$what', ({ text, inputs }) => {
  // The rows are joined with carriage return and line feed, while the cases for doubts use a bare
  // line feed, so both kinds of line end are covered. Whole arrays are compared, hence a blank in
  // the wrong place fails even if the names are right. An empty row between lines without numbers
  // is mere spacing and adds no input, unlike a missing number.
  expect(parsed(text.join('\r\n'))).toEqual(inputs)
})

// Pairs of similar texts show where doubt begins. "yes" in a column without a heading could answer
// anything and is reported, whereas "48V" in the same place speaks for itself and gives no doubt.
// A row with a tab too few, "Piano R121", or an unquoted comma, "Piano,L", shifts its cells, so
// its "x" may belong to Pad. A cross is also doubted beside a tick in the same column, or beside a
// note that forbids 48 V. For names the limit is 16 characters: "Backing Vocals Jo" and "Backing
// Vocals Jim" both end as "Backing Vocals J" and are listed together.
test.each([
  [
    'Ch\tName\t48V\n1\tSax\tribbon\n2\tVox\tgerne\n3\tHat\tnein',
    '48V is off where the list isn’t clear: Sax “ribbon”, Vox “gerne”.',
  ],
  ['1\tKick\t\n5\tVox\tyes', '48V is off where the list isn’t clear: Vox “yes”.'],
  [
    'Ch\tName\tMic\t48V\tPad\n1\tHat\tKM184\tx\t\n2\tPiano R121\tno\tx\n3\tVox\tKMS105\t48V',
    '48V is off where the list isn’t clear: Piano R121 “x”.',
  ],
  [
    'Ch,Name,Pad,48V,Ch,Name,Pad,48V\n1,Hat,,x,4,Sax,,x\n2,Piano,L,no,x,5,Vox,x,',
    '48V is off where the list isn’t clear: Piano “x”.',
  ],
  [
    'Ch\tName\t48V\tPad\n1\tHat\tx\t\nCh\tName\tPad\t48V\n2\tPiano\tx\t',
    'Left out: Ch Name. 48V is off where the list isn’t clear: Piano “x”.',
  ],
  ['Ch\tName\t48V\n1\tHat\t✓\n2\tSax\tx', '48V is off where the list isn’t clear: Sax “x”.'],
  ['Ch\tName\t48V\tNotes\n1\tHat\tx\t\n2\tSax\tx\tRibbon, no 48V!', '48V is off where the list isn’t clear: Sax “x”.'],
  ['1 Bass\n2 Vox\nDIs need 48V', '48V is off where the list isn’t clear: DIs need “48V”.'],
  ['Bass\nVox\nAll DIs need 48V', '48V is off where the list isn’t clear: All DIs need “48V”.'],
  ['1 Vox 48V (DI)\n2 Sax 48V off', '48V is off where the list isn’t clear: Vox 48V (DI) “48V (DI)”.'],
  [
    'Acoustic Guitar\nAcoustic Guitar L\nBacking Vocals Jo 48V\nBacking Vocals Jim\nKick Drum Outside\nVox',
    'The same once cut to 16 characters: Acoustic Guitar, Acoustic Guitar L, Backing Vocals Jo, Backing Vocals Jim. Cut to 16 characters: Kick Drum Outside.',
  ],
  ['1-Kick\n2-Snare\n9-Bass 48V', 'Inputs and their 48V are in the order of the text, not by their numbers.'],
  [
    'Box\tCh\tName\nA\t1\tKick\nA\t2\tSnare\nB\t1\tVox',
    'Inputs and their 48V are in the order of the text, not by their numbers.',
  ],
  [
    'Box\tName\nA1\tKick\nA2\tSnare\nA4\tVox',
    'Inputs and their 48V are in the order of the text, not by their numbers.',
  ],
  [
    'Ch\tName\t48V\n1\tKick\t\n2\tVox\t\n2\tSpare\tx\n3\tSax\t',
    'The same number, so one line and one 48V: Vox / Spare.',
  ],
  ['Kick\nSnare\n1 Vox\n2 Vox', 'Left out: Kick, Snare.'],
  ['Box 1\n1 Kick\n2 Snare\nBox 2\n17 Bass\n18 Vox', 'Left out: Box 1, Box 2.'],
  ['1\tKick\tB52\n2\tSnare\tSM57\nVox', 'Left out: Vox.'],
  ['Lectern\nCh\tName\n1\tKick\nHat\nTom\n4\tVox\nGtr\nSax\nThanks, Anna', 'Left out: Lectern, Hat, Tom and 1 more.'],
  ['TB\tTalkback\n1\tKick\n2\tSnare\n\tClick\tDI', 'Left out: TB Talkback, Click DI.'],
  ['Nr\tInstrument\n1\tKick\n2\tSnare', ''],
  ['Name\tMic\t48V\nDrums\t\t\nKick\tD6\t\nHat\tKM184\tx', 'Perhaps titles, not inputs: Drums.'],
  ['Name\tStand\tMix\nKick\ttall\t\nSnare\tlow\t1\nHat\ttall\t1\nVox\tlow\t2\nSax\ttall\t1', ''],
  ['1\tKick\tno\n5\tVox\t48V', ''],
  ['Ch\tName\n1\tKick\n2\tVox\nMonitors\nMix\tWho\n1\tAnna\n2\tBen', 'Left out: Monitors to 2 Ben.'],
  ['Ch\tName\tPh.\n1\tKick\t\n2\tHat\tx', '48V is off where the list isn’t clear: Hat “x”.'],
])('%j says what is not clear', (text, doubt) => {
  // The whole string has to match, so the wording, the order of the sentences and the cut after
  // three names are all fixed here. An empty string is a result of its own: it proves that
  // ordinary lists, such as one with a "Nr" heading or a plain Mix column, don't bother the
  // engineer. A change to a sentence in `doubtAbout` needs the same change in these cases.
  expect(parsePatchText(text).doubt).toBe(doubt)
})

// Spellings that are clear enough for a cross below them to switch 48 V on. "Ph. Power" counts
// because of its second word: "Ph." alone may be the phase, and the last of the cases above shows
// that a cross below it leaves 48 V off and is reported.
test.each(['Fantom', 'Phant.', 'Ph. Power', 'Fantôme'])('"%s" is the column for 48 V', (heading) => {
  // The empty cell of the first row matters too: the heading by itself must not give Kick 48 V.
  expect(parsed(`Ch\tName\t${heading}\n1\tKick\t\n2\tHat\tx`)).toEqual(['Kick', 'Hat+'])
})

// Guards the agreement between the writer and the parser: whatever `patchText` writes for a line,
// `parsePatchText` must read as the same name, 48 V and place. Change the format of one and the
// other has to follow.
test('lines written as text come back as they were, blank ones too, and end at 64', () => {
  // Awkward on purpose. The second line is wholly blank, the third has 48 V but no name, and "2
  // Toms" begins with a number that must not be taken for its channel, which is 4.
  const lines = ['Kick', '', '', '2 Toms'].map((name, at) => ({ name, phantom: at > 1 }))
  // Full objects are compared here, not the short form with "+", so an additional property on a
  // line would fail too.
  expect(parsePatchText(patchText(lines)).lines).toEqual(lines)
  // A list is pasted behind what stands there.
  expect(patchText([{ name: '', phantom: false }])).toBe('')
  // Sixty-five rows go in, one more than a list may hold. The result stops at 64, and parsing
  // doesn't throw.
  expect(parsePatchText('Input\n'.repeat(65)).lines).toHaveLength(64)
})
