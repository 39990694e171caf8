import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import { HALL } from '../../../../shared/domain/outlets'
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'

type Sections = readonly SceneSection[]

/** All strips have sections of their own: a musician's bus is saved with its sends, and the next song as the songs before. */
export interface Choice {
  onlySelected: boolean
  all: Sections
  only: Sections
}

interface Saved extends Choice {
  /** The one that was selected. */
  strip: StripId
}

export const NOTHING_SAVED: Saved = { onlySelected: false, all: ['mix'], only: ['mix'], strip: 'ch.1' }

export const sectionsOf = ({ onlySelected, all, only }: Choice): Sections => (onlySelected ? only : all)

/** What a new quick save begins with. */
export function offered(last: Saved, strip: StripId, hasSendsOnFaders: boolean): Choice {
  // Whoever opened another strip since may want the whole mix, and would get that strip alone.
  const onlySelected = last.onlySelected && last.strip === strip
  const choice = { onlySelected, all: last.all, only: last.only }
  // A singer saved after a musician's bus would bring his sends to everybody, and the PA's master whoever played in it.
  if (!onlySelected && (isMix(last.strip) || strip === HALL)) {
    const only = withSends(last.only, strip !== HALL && last.all.includes('sends'))
    choice.only = only.length > 0 ? only : last.all
  }
  if (!hasSendsOnFaders) return choice
  // Whoever has sends on the faders means to keep what the faders show: never those to the PA.
  return { onlySelected, all: withSends(choice.all), only: strip === HALL ? choice.only : withSends(choice.only) }
}

/** Whoever has chosen sections means all that are lit, for whichever strips he chooses next. */
export function toggled(choice: Choice, section: SceneSection, strip: StripId): Choice {
  const before = sectionsOf(choice)
  const chosen = withSection(before, section, !before.includes(section))
  // Those of a mix are lit by themselves: the song would bring everybody's, and the PA's master whoever played in it.
  const isApart = isMix(strip) && section !== 'sends'
  const next = (own: Sections) => (isApart ? withSends(chosen, own.includes('sends')) : chosen)
  return { ...choice, all: next(choice.all), only: next(choice.only) }
}

/** Who keeps a musician's bus means what he hears of it; who keeps the PA's master means how loud it is. */
export const forStrips = (choice: Choice, onlySelected: boolean, strip: StripId): Choice => ({
  ...choice,
  onlySelected,
  only: onlySelected && isMix(strip) && strip !== HALL ? withSends(choice.only) : choice.only,
})

/** What the next quick save goes by. */
export function remembered(last: Saved, choice: Choice, strip: StripId, hasSendsOnFaders: boolean): Saved {
  const { onlySelected } = choice
  const saved = sectionsOf(choice)
  const before = sectionsOf({ ...offered(last, strip, false), onlySelected })
  // With sends on the faders they are offered by themselves: later songs would bring back everybody's, and later singers
  // theirs, and nobody chose that. A musician's bus has them anyway.
  const cameAlong = hasSendsOnFaders && !before.includes('sends') && !(onlySelected && isMix(strip))
  const chosen = cameAlong ? withSends(saved, false) : saved
  const next = chosen.length > 0 ? chosen : saved
  return { onlySelected, all: onlySelected ? last.all : next, only: next, strip }
}

const isMix = (strip: StripId) => ['bus', 'main', 'mtx'].includes(stripKindOf(strip))

const withSection = (sections: Sections, section: SceneSection, isChosen: boolean): Sections =>
  SCENE_SECTIONS.filter((each) => (each === section ? isChosen : sections.includes(each)))

const withSends = (sections: Sections, areChosen = true) => withSection(sections, 'sends', areChosen)
