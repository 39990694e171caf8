import { expect, test, vi } from 'vitest'
import { type OscArg, type OscMessage, osci, oscs } from '../../transport/oscCodec'
import { parseSceneList, sceneNameFromPath, showNameFromPath, WING_LIB, WingLibrary } from './WingLibrary'

/** A library whose console answers with these arguments, and to nothing else. The network may lose first answers. */
function libraryOf(answers: Record<string, OscArg[]>, lost: string[] = []) {
  // Holds writes that get lost as well, so repeated tries show up here.
  const sent: OscMessage[] = []
  // Worked off from the front: a write is lost only if its address is the first in line.
  const lostWrites: string[] = []
  const library = new WingLibrary({
    ask: async (address, tries, args = []) => {
      // An address listed as lost stays silent unless the library allows at least two tries for
      // it.
      const isLost = lost.includes(address) && tries < 2
      // Looked up at the moment of asking: changing the record later does not alter an answer
      // already taken.
      const reply = answers[address]
      // The node describes itself only when it is asked to.
      if (!reply || isLost || (address === WING_LIB.node && args.length === 0)) return undefined
      return { address, args: reply }
    },
    send: async (message) => {
      sent.push(message)
      const { address, args } = message
      // A lost write leaves the old answer standing. One that arrives becomes the new answer,
      // which is how the library can read its number back.
      if (lostWrites[0] === address) lostWrites.shift()
      else answers[address] = [...args]
    },
  })
  const loseWrites = (address: string, count: number) => lostWrites.push(...Array(count).fill(address))
  return { library, sent, loseWrites }
}

/**
 * Has no active index, which then reads as 0 and matches no scene. The trailing NUL of the show
 * has to be stripped.
 */
const openShow = {
  [WING_LIB.show]: [oscs('I:SHOW2\0')],
  [WING_LIB.activePath]: [oscs('I:SHOW2/scene_1.snap')],
  [WING_LIB.node]: [oscs('  $scenes list [scene_1, scene_2]')],
}

const named = { address: WING_LIB.activePath, args: [oscs('I:SHOW2/scene_1.snap')] }

test('reads the open show with its scenes, also when answers get lost', async () => {
  const answers = {
    ...openShow,
    [WING_LIB.activeIndex]: [oscs('1'), osci(0)], // the number is one lower than what the console shows
    [WING_LIB.confirmLoad]: [osci(1)],
  }
  // Each address loses its first answer here, so a question with a single try would leave a hole
  // in the reading.
  const { library } = libraryOf(answers, Object.keys(answers))
  expect(await library.read()).toEqual({
    showOpen: true,
    show: 'SHOW2',
    scenes: [
      { index: 1, name: 'scene_1' },
      { index: 2, name: 'scene_2' },
    ],
    activeIndex: 1,
    activePath: 'I:SHOW2/scene_1.snap',
    listUncertain: false,
    consoleConfirmsLoad: true,
  })
})

test('a scene that was loaded while the link was down is told at the next look, and one that the console has named only once', async () => {
  const answers: Record<string, OscArg[]> = { ...openShow }
  const { library } = libraryOf(answers)
  const loaded = vi.fn()
  library.onLoaded(loaded)
  await library.read()
  await library.look()
  expect(loaded).not.toHaveBeenCalled()
  answers[WING_LIB.activePath] = [oscs('I:SHOW2/scene_2.snap')]
  await library.look()
  expect(loaded).toHaveBeenCalledTimes(1)
  answers[WING_LIB.activePath] = [oscs('I:SHOW2/scene_1.snap')]
  // Counts although it comes right after a look, because the show was not pushed before it. It
  // also makes the library forget the path it held, so the reading below finds nothing to compare
  // and tells of no third load.
  library.pushed(named)
  await library.read()
  expect(loaded).toHaveBeenCalledTimes(2)
})

// Position 1 is scene_1, as in the path. Position 2 is scene_2 and contradicts it. Position 5 is
// beyond the list, so there is nothing to compare.
test.each([
  [1, false],
  [2, true],
  [5, false],
])('with scene 1 loaded, an active position of %i makes the list uncertain: %s', async (index, uncertain) => {
  const { library } = libraryOf({ ...openShow, [WING_LIB.activeIndex]: [osci(index)] })
  expect((await library.read()).listUncertain).toBe(uncertain)
})

test('a list read while the next scene was loaded is read again before it counts as uncertain', async () => {
  const answers = { ...openShow, [WING_LIB.activeIndex]: [osci(2)] }
  const { library } = libraryOf(answers)
  // Not awaited: the first questions have already taken their answers, with position 2 beside the
  // path of scene_1. That mismatch causes the second reading, which finds scene_2.
  const reading = library.read()
  answers[WING_LIB.activePath] = [oscs('I:SHOW2/scene_2.snap')]
  expect(await reading).toMatchObject({ activeIndex: 2, activePath: 'I:SHOW2/scene_2.snap', listUncertain: false })
})

test('an answer that the network brings twice is no scene being loaded, but a load right after a reading is', async () => {
  const { library } = libraryOf(openShow)
  const loaded = vi.fn()
  library.onLoaded(loaded)
  await library.read()
  // The show has to come first: its second arrival marks the answers as doubled, and only then is
  // the path ignored. The next reading lifts that mark.
  for (const address of [WING_LIB.show, WING_LIB.activePath]) library.pushed({ address, args: openShow[address] })
  expect(loaded).not.toHaveBeenCalled()
  await library.read()
  library.pushed(named)
  expect(loaded).toHaveBeenCalledOnce()
})

test('a console that stays silent or has only an empty path has no open show', async () => {
  const closed = { showOpen: false, scenes: [], activeIndex: 0 }
  expect(await libraryOf({}).library.read()).toEqual(closed)
  expect(await libraryOf({ [WING_LIB.show]: [oscs('\0\0')] }).library.read()).toEqual(closed)
})

test('without a description there is still the first scene', async () => {
  const { library } = libraryOf({ [WING_LIB.show]: [oscs('I:S')], [WING_LIB.scenes]: [oscs('Intro')] })
  expect((await library.read()).scenes).toEqual([{ index: 1, name: 'Intro' }])
})

test('loads by position, which the console must have first, and steps with the position cleared', async () => {
  const { library, sent } = libraryOf({ [WING_LIB.actionIndex]: [osci(5)], [WING_LIB.activeIndex]: [osci(2)] })
  // Started together, yet each number is followed by its own action, because the library queues
  // them. Both steps expect position 2, which the console reports.
  await Promise.all([library.recall(3), library.step('prev', 2), library.step('next', 2)])
  expect(sent.map(({ args }) => args[0]?.value)).toEqual([3, 'GO', 0, 'GOPREV', 0, 'GONEXT'])
  expect(await library.step('next', 1)).toBe(false) // the desk has gone on by itself
  expect(sent.map(({ args }) => args[0]?.value).slice(6)).toEqual([0])

  // The first 3 is lost and 5 is read back, so 3 is sent again before GO.
  const lossy = libraryOf({ [WING_LIB.actionIndex]: [osci(5)] })
  lossy.loseWrites(WING_LIB.actionIndex, 1)
  expect(await lossy.library.recall(3)).toBe(true)
  expect(lossy.sent.map(({ args }) => args[0]?.value)).toEqual([3, 3, 'GO'])
  // Must be no fewer than the library's tries. The number then stays at 3, and scene 4 is refused
  // instead of loading scene 3 again.
  lossy.loseWrites(WING_LIB.actionIndex, 9)
  expect(await lossy.library.recall(4)).toBe(false)
  expect(lossy.sent.filter(({ address }) => address === WING_LIB.action)).toHaveLength(1)
})

test('a comma in a name makes more names than scenes: the list is uncertain, and the loaded scene named right', async () => {
  // Three names against a highest position of 2 make the list uncertain.
  const description = '  $scenes list [Intro, slow, Verse]\0  $actidx r/o int [0 .. 2]'
  const answers = { [WING_LIB.show]: [oscs('I:S')], [WING_LIB.node]: [oscs(description)] }
  expect(await libraryOf(answers).library.read()).toMatchObject({ activeIndex: 0, listUncertain: true })
  // Position 2 holds "slow", a piece of the split name. The path of the loaded scene puts "Verse"
  // there.
  const loaded = { [WING_LIB.activeIndex]: [osci(2)], [WING_LIB.activePath]: [oscs('I:S/Verse.snap')] }
  const { scenes } = await libraryOf({ ...answers, ...loaded }).library.read()
  expect(scenes[1]).toEqual({ index: 2, name: 'Verse' })
})

// Covers entries parted by NUL, by a line break or by spaces only, a value or flags around the
// list, and brackets within a name. A list that is empty, absent or never closed gives no names.
test.each([
  ['  $scenes  list [Soundcheck, Verse 1]\0  $actidx  int [0 .. 4]\0  $active  r/o string', ['Soundcheck', 'Verse 1']],
  ['  $actshow  I:SHOW2  r/o string\n  $scenes  scene_1  r/o list [scene_1, scene_2]', ['scene_1', 'scene_2']],
  ['xx $scenes list [a, b] $actidx int [0 .. 2]', ['a', 'b']],
  ['$scenes list [a, b] r/o $actidx r/o int [0 .. 2]', ['a', 'b']],
  ['  $scenes list [Mix [A], Mix B]\0  $actidx int [0 .. 2]', ['Mix [A]', 'Mix B']],
  ['  $actidx int [0 .. 0]\n  $scenes list []', []],
  ['  $actidx int [0 .. 0]', []],
  ['  $scenes list [cut off', []],
])('finds the scenes in %j', (description, names) => {
  expect(parseSceneList(description)).toEqual(names)
})

test('names come out of the console’s paths', () => {
  expect(['I:SHOW2/scene_1.snap', 'a\\b.SNIP', 'Chorus'].map(sceneNameFromPath)).toEqual(['scene_1', 'b', 'Chorus'])
  // The third path starts with a slash after its drive letter; the empty piece before it is
  // skipped.
  expect(['I:SHOW2', 'I:SHOW2/scene_1.snap', 'i:/X/y'].map(showNameFromPath)).toEqual(['SHOW2', 'SHOW2', 'X'])
})
