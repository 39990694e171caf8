import type { SceneScope } from '../../../../shared/domain/scenes'
import { scopeText } from '../../utils/sceneSections'

/** The first free name of the kind "Snippet 3". */
export function nextSnippetName(existing: readonly string[]): string {
  const taken = new Set(existing.map((name) => name.trim().toLowerCase()))
  let number = 1
  while (taken.has(`snippet ${number}`)) number++
  return `Snippet ${number}`
}

/** What a snippet holds, for the list of scenes. */
export const snippetNotes = (scope: SceneScope): string => `Quick save: ${scopeText(scope)}`

/** Under a name that another scene has already, a button goes on recalling the old one. */
export function takenName(name: string, existing: readonly string[]): string | undefined {
  const isSame = (other: string) => name !== '' && name.localeCompare(other, undefined, { sensitivity: 'accent' }) === 0
  return existing.some(isSame)
    ? 'Another scene already has this name. Consider a unique name so it is easy to find during a show.'
    : undefined
}
