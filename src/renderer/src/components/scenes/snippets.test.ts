/*
 * Pins down the name and the note that a snippet gets.
 */
import { expect, test } from 'vitest'
import { SCENE_SECTIONS } from '../../../../shared/domain/scenes'
import { nextSnippetName, snippetNotes } from './snippets'

test('a snippet takes the first free number, whoever wrote the others', () => {
  expect(nextSnippetName([])).toBe('Snippet 1')
  // Case and outer spaces don't count, so 1 and 2 are taken, and the search stops at the gap
  // before 4.
  expect(nextSnippetName(['snippet 1', ' Snippet 2', 'Snippet 4'])).toBe('Snippet 3')
})

test('a snippet says what it holds', () => {
  expect(snippetNotes({ sections: [...SCENE_SECTIONS], strips: 'all' })).toBe('Quick save: Everything · all strips')
  expect(snippetNotes({ sections: ['mix', 'eq'], strips: ['ch.3', 'mtx.1'] })).toBe(
    'Quick save: Mix, EQ & filters · CH 3, MTX 1',
  )
})
