/*
 * Gives each scene section a label and a hint, and turns a choice of sections into one line of
 * labels. The Record type makes the compiler ask for an entry here when a section is added.
 */
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'

/** What a scene section is called, and what it holds. */
export const SCENE_SECTION_LABELS: Readonly<Record<SceneSection, { label: string; hint: string }>> = {
  config: { label: 'Names & colours', hint: 'Strip names, colours and icons' },
  mix: { label: 'Mix', hint: 'Faders, mutes, pan and width' },
  preamp: { label: 'Preamps', hint: 'Gain, trim, polarity and phantom' },
  gate: { label: 'Gate', hint: 'Gate / expander settings' },
  eq: { label: 'EQ & filters', hint: 'EQ bands, low/high cut' },
  dyn: { label: 'Dynamics', hint: 'Compressor settings' },
  sends: { label: 'Sends', hint: 'Bus and matrix send levels / on' },
  routing: { label: 'Routing', hint: 'Input sources and inserts' },
  fx: { label: 'FX', hint: 'Effects rack parameters' },
}

/**
 * Filters the full list, not the argument: the order is that of SCENE_SECTIONS, and a section
 * passed twice shows once.
 */
export const sectionNames = (sections: readonly SceneSection[]): string =>
  SCENE_SECTIONS.filter((section) => sections.includes(section))
    .map((section) => SCENE_SECTION_LABELS[section].label)
    .join(', ')
