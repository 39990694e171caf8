/*
 * Runs the quick-save choice through short scripts: each row has a name, a string of steps and the
 * sections that must be lit at the end. The loop plays the steps one by one on four variables, the
 * last save, the strip, the faders switch and the open form, by calling the functions of
 * quickSaveChoice as a dialog would. Nothing carries over from row to row.
 */
import { expect, test } from 'vitest'
import type { StripId } from '../../../../shared/domain/entities'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { forStrips, NOTHING_SAVED, offered, remembered, sectionsOf, toggled } from './quickSaveChoice'

/**
 * Leaves "mix sends" in both lists, because a section pressed for a channel is set for all strips
 * and for the selected one.
 */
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
  ['also from one singer to the next', 'ch.1 faders open only save faders ch.2 open only', 'only mix'],
  ['but not from a bus', 'bus.1 faders open only save faders open', 'only mix sends'],
  ['the stream’s master brings its sends', 'main.4 open only', 'only mix sends'],
  ['the PA’s none', 'main.1 open only', 'only mix'],
  ['nor with those of songs, or others on the faders', `${SONG_WITH_SENDS} main.1 faders open only`, 'only mix'],
  ['unless somebody chooses them', 'main.1 open only sends save open', 'only mix sends'],
  ['those that songs had before stay', `${SONG_WITH_SENDS} faders open save faders open`, 'mix sends'],
  ['so does what was left alone', 'faders open mix save faders open', 'sends'],
  ['a press counts for whichever strips', 'bus.1 open only save open eq all', 'mix eq'],
  ['and so do all that are lit', `${SONG_WITH_SENDS} open only sends save ch.2 open eq only`, 'only mix eq sends'],
  ['but for the PA’s sends', `${SONG_WITH_SENDS} main.1 open eq only`, 'only mix eq'],
  ['what is called off is forgotten', 'ch.1 open sends only open', 'mix'],
])('%s', (_, steps, expected) => {
  let last = NOTHING_SAVED
  let strip: StripId = 'ch.1'
  let hasFaders = false
  // Only gives the form a value: a change of strip or faders leaves it as it is, so a row has to
  // say "open" again after one.
  let form = offered(last, strip, hasFaders)
  for (const step of steps.split(' ')) {
    // The last branch takes any other word as a section. A misspelt one lights nothing and raises
    // no error.
    if (step === 'open') form = offered(last, strip, hasFaders)
    else if (step === 'save') last = remembered(last, form, strip, hasFaders)
    else if (step === 'only' || step === 'all') form = forStrips(form, step === 'only', strip)
    else if (step === 'faders') hasFaders = !hasFaders
    else if (step.includes('.')) strip = step as StripId
    else form = toggled(form, step as SceneSection, strip)
  }
  // Sections come in the order of SCENE_SECTIONS, not of the presses. For "bus.1 open only save
  // open all", the save keeps "mix sends" for the one strip and leaves the list for all at "mix",
  // so "all" ends with "mix".
  expect([...(form.onlySelected ? ['only'] : []), ...sectionsOf(form)].join(' ')).toBe(expected)
})
