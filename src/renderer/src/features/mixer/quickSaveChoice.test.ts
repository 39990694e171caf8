import { expect, test } from 'vitest'
import type { StripId } from '../../../../shared/domain/entities'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { forStrips, NOTHING_SAVED, offered, remembered, sectionsOf, toggled } from './quickSaveChoice'

const SONG_WITH_SENDS = 'ch.1 open sends save'

// "only" and "all" press for the strips, a section's name its chip, "faders" Sends on Fader.
test.each([
  ['songs keep their sends after a bus', `${SONG_WITH_SENDS} bus.1 open only save ch.2 open`, 'mix sends'],
  ['and after a bus with nothing but sends', `${SONG_WITH_SENDS} bus.1 open only mix save ch.2 open`, 'mix sends'],
  ['and after a look at a bus', `${SONG_WITH_SENDS} bus.2 open only all`, 'mix sends'],
  ['and their levels after a microphone’s EQ', 'ch.1 open only mix eq save ch.2 open', 'mix'],
  ['a bus brings its sends, the song after it none', 'bus.1 open only save open all', 'mix'],
  ['nor does a singer after it', 'bus.1 open only save ch.2 open only', 'only mix'],
  ['the same bus is offered as it was saved', 'bus.1 open only sends eq save open', 'only mix eq'],
  ['the next singer as the last one', 'ch.1 open only eq save ch.2 open only', 'only mix eq'],
  ['sends that came with the faders go with them', 'faders open save faders open', 'mix'],
  ['those that songs had before stay', `${SONG_WITH_SENDS} faders open save faders open`, 'mix sends'],
  ['so does what was left alone', 'faders open mix save faders open', 'sends'],
  ['a press counts for whichever strips', 'bus.1 open only save open eq all', 'mix eq'],
  ['what is called off is forgotten', 'ch.1 open sends only open', 'mix'],
])('%s', (_, steps, expected) => {
  let last = NOTHING_SAVED
  let strip: StripId = 'ch.1'
  let hasFaders = false
  let form = offered(last, strip, hasFaders)
  for (const step of steps.split(' ')) {
    const isMix = strip.startsWith('bus.')
    if (step === 'open') form = offered(last, strip, hasFaders)
    else if (step === 'save') last = { ...remembered(last, form, hasFaders), strip, isMix }
    else if (step === 'only' || step === 'all') form = forStrips(form, step === 'only', isMix)
    else if (step === 'faders') hasFaders = !hasFaders
    else if (step.includes('.')) strip = step as StripId
    else form = toggled(form, step as SceneSection)
  }
  expect([...(form.onlySelected ? ['only'] : []), ...sectionsOf(form)].join(' ')).toBe(expected)
})
