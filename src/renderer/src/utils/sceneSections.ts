/*
 * Puts the scope of a scene into words for the screen. The label table is a full record, so a
 * section without wording does not compile, and both functions take their names from it.
 */
import { stripDefaultLabel } from '../../../shared/domain/entities'
import { SCENE_SECTIONS, type SceneScope, type SceneSection } from '../../../shared/domain/scenes'

/** What a scene section is called, and what it holds. */
export const SCENE_SECTION_LABELS: Readonly<Record<SceneSection, { label: string; hint: string }>> = {
  config: { label: 'Names & colours', hint: 'Also icons, DCA and mute groups, and whether a bus is mono' },
  mix: { label: 'Mix', hint: 'Faders, mutes, pan and width, also of mains and matrices' },
  preamp: { label: 'Preamps', hint: 'Gain, trim, polarity and phantom' },
  gate: { label: 'Gate', hint: 'Gate / expander settings' },
  eq: { label: 'EQ & filters', hint: 'EQ bands, low/high cut, also of mains and matrices' },
  dyn: { label: 'Dynamics', hint: 'Compressor settings' },
  sends: { label: 'Sends', hint: 'Bus and matrix send levels / on, also the musicians’ sends' },
  routing: { label: 'Routing', hint: 'Input and output patch, inserts, delays' },
  fx: { label: 'FX', hint: 'Effects rack parameters' },
}

/**
 * Walks the shared list instead of the argument, so the names come out in that list's order and a
 * section given twice is named once.
 */
export const sectionNames = (sections: readonly SceneSection[]): string =>
  SCENE_SECTIONS.filter((section) => sections.includes(section))
    .map((section) => SCENE_SECTION_LABELS[section].label)
    .join(', ')

/**
 * Sections ['eq'] with strips ['ch.3', 'bus.1'] give "EQ & filters · CH 3, BUS 1". "Everything" is
 * decided by the count alone, which relies on each section being listed once.
 */
export function scopeText({ sections, strips }: SceneScope): string {
  const what = sections.length === SCENE_SECTIONS.length ? 'Everything' : sectionNames(sections)
  const where = strips === 'all' ? 'all strips' : strips.map(stripDefaultLabel).join(', ')
  return `${what} · ${where}`
}
