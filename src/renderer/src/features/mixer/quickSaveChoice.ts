import type { StripId } from '../../../../shared/domain/entities'
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'

type Sections = readonly SceneSection[]

/** All strips have sections of their own: a musician's bus is saved with its sends, and the next song as the songs before. */
export interface Choice {
  onlySelected: boolean
  all: Sections
  only: Sections
}

/** The strip that was selected, and whether it is a mix that others are sent to. */
interface Saved extends Choice {
  strip: StripId
  isMix: boolean
}

export const NOTHING_SAVED: Saved = { onlySelected: false, all: ['mix'], only: ['mix'], strip: 'ch.1', isMix: false }

export const sectionsOf = ({ onlySelected, all, only }: Choice): Sections => (onlySelected ? only : all)

/** What a new quick save begins with. */
export function offered(last: Saved, strip: StripId, hasSendsOnFaders: boolean): Choice {
  // Whoever opened another strip since may want the whole mix, and would get that strip alone.
  const onlySelected = last.onlySelected && last.strip === strip
  const choice = { onlySelected, all: last.all, only: last.only }
  // A singer saved after a musician's bus would bring his sends to everybody.
  if (last.isMix && !onlySelected) {
    const only = withSends(last.only, last.all.includes('sends'))
    choice.only = only.length > 0 ? only : last.all
  }
  // Whoever has sends on the faders means to keep what the faders show.
  return hasSendsOnFaders ? { onlySelected, all: withSends(choice.all), only: withSends(choice.only) } : choice
}

export function toggled(choice: Choice, section: SceneSection): Choice {
  const isChosen = !sectionsOf(choice).includes(section)
  return {
    ...choice,
    all: withSection(choice.all, section, isChosen),
    only: withSection(choice.only, section, isChosen),
  }
}

/** Who keeps a musician's bus means what he hears of it. */
export const forStrips = (choice: Choice, onlySelected: boolean, isMix: boolean): Choice => ({
  ...choice,
  onlySelected,
  only: onlySelected && isMix ? withSends(choice.only) : choice.only,
})

/** What the next quick save goes by. */
export function remembered(last: Choice, { onlySelected, all, only }: Choice, hasSendsOnFaders: boolean): Choice {
  if (onlySelected) return { onlySelected, all: last.all, only }
  // With sends on the faders they are offered by themselves: later songs would bring back everybody's, and nobody chose that.
  const chosen = hasSendsOnFaders && !last.all.includes('sends') ? withSends(all, false) : all
  const next = chosen.length > 0 ? chosen : all
  return { onlySelected, all: next, only: next }
}

const withSection = (sections: Sections, section: SceneSection, isChosen: boolean): Sections =>
  SCENE_SECTIONS.filter((each) => (each === section ? isChosen : sections.includes(each)))

const withSends = (sections: Sections, areChosen = true) => withSection(sections, 'sends', areChosen)
