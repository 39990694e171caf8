import { stripDefaultLabel } from '../../../../shared/domain/entities'
import { SCENE_SECTIONS, type SceneScope } from '../../../../shared/domain/scenes'
import { sectionNames } from './sceneSections'

/** The first free name of the kind "Snippet 3". */
export function nextSnippetName(existing: readonly string[]): string {
  const taken = new Set(existing.map((name) => name.trim().toLowerCase()))
  let number = 1
  while (taken.has(`snippet ${number}`)) number++
  return `Snippet ${number}`
}

/** What a snippet holds, for the list of scenes. */
export function snippetNotes({ sections, strips }: SceneScope): string {
  const what = sections.length === SCENE_SECTIONS.length ? 'Everything' : sectionNames(sections)
  const where = strips === 'all' ? 'all strips' : strips.map(stripDefaultLabel).join(', ')
  return `Quick save: ${what} · ${where}`
}
