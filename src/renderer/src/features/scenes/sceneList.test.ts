/*
 * Checks which of four scenes `filterScenes` keeps for a query, and in what order.
 */
import { expect, test } from 'vitest'
import { FULL_SCENE_SCOPE, type SceneSummary } from '../../../../shared/domain/scenes'
import { filterScenes } from './sceneList'

const scenes: SceneSummary[] = [['Scene 10'], ['scene 2', 'played at sunset'], ['Main set'], ['Scene 1']].map(
  ([name = '', notes = ''], at) => ({
    id: `${at}`,
    name,
    notes,
    source: 'local',
    createdAt: 0,
    updatedAt: 0,
    scope: FULL_SCENE_SCOPE,
  }),
)

// " Set " is trimmed and lower-cased to "set", which "Main set" holds in its name and "scene 2" in
// its notes, "played at sunset".
test.each([
  ['', ['Main set', 'Scene 1', 'scene 2', 'Scene 10']],
  [' Set ', ['Main set', 'scene 2']],
  ['encore', []],
])('"%s" finds %j', (query, names) => expect(filterScenes(scenes, query).map(({ name }) => name)).toEqual(names))
