/*
 * Holds a short help page that sends the reader to the right settings: the task comes first in
 * each row, the place for it second. The names in bold repeat the path through the settings, so a
 * page that is renamed has to be renamed here as well.
 */
import type { Guide } from '../guide'

export const WHAT_IS_WHERE: Guide = {
  id: 'what-is-where',
  title: 'Tablets, users and layouts',
  summary: 'Where each of them is set up.',
  intro: 'All three are set up on the computer, and take effect at once.',
  sections: [
    {
      title: 'What is where',
      rows: [
        [
          'Let a tablet in',
          '**Settings → Tablets**: allow them, then open the address or scan the code with the tablet.',
        ],
        [
          'Say who may change what',
          '**Settings → Users & permissions**: one user for each person, with a role, strips and a PIN.',
        ],
        ['Sign in as somebody else', 'Press the name at the top right, on the computer or on the tablet.'],
        ['Build a page of your own', '**Settings → Layouts → Open designer**. Tablets see a layout once it is saved.'],
        ['Use it', '**Settings → Layouts → Open**. A tablet opens again where it was last.'],
      ],
    },
  ],
}
