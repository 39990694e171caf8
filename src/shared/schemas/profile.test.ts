/*
 * Runs whole profiles, layouts and Stream Deck configurations through their schemas to show which
 * damage stays local and which fails the document. Small builders make a complete document and
 * swap in the part under test, so a refusal can be traced to that part. Widgets, mixer buttons and
 * Stream Deck keys are dropped one by one; users, preferences and themes are not.
 */
import { expect, test } from 'vitest'
import { DEFAULT_PREFERENCES } from '../defaults/preferences'
import { createDefaultProfile } from '../defaults/profile'
import { defaultStreamDeckConfig } from '../defaults/streamDeck'
import { layoutDocumentSchema, WIDGET_TYPES } from './layout'
import { profileSchema } from './profile'
import { streamDeckConfigSchema } from './streamDeck'

const rect = { x: 0, y: 0, w: 2, h: 8 }
/**
 * The key has an old leading zero on purpose, so that tests with this widget also see it
 * normalised.
 */
const fader = { id: 'f', type: 'fader', rect, binding: 'ch.01/fader' }
const spacer = (_: unknown, index: number) => ({ id: `s${index}`, type: 'spacer', rect })

/**
 * Columns and rows are left out so that the defaults of a page have to fill them in.
 */
const layoutWith = (widgets: unknown[]) => ({
  schemaVersion: 1,
  id: 'l',
  name: 'Monitors',
  pages: [{ id: 'p', name: 'One', widgets }],
  createdAt: 1,
  updatedAt: 1,
})

/**
 * Changes replace whole top-level fields and are not merged: an empty preferences object really is
 * empty.
 */
const profileWith = (changes: object) => ({ ...createDefaultProfile('p1', 'Show', 1), ...changes })

/**
 * Gives undefined when parsing succeeded, so a comparison with a list of messages fails instead of
 * passing by accident.
 */
const messages = (result: { error?: { issues: { path: PropertyKey[]; message: string }[] } | undefined }) =>
  result.error?.issues.map(({ path, message }) => `${path.join('.')}: ${message}`)

test('what a new installation starts with is a complete document', () => {
  const profile = createDefaultProfile('p1', 'Show', 1)
  expect(profileSchema.parse(profile)).toEqual(profile)
  // With nothing stored, each preference has to come from its own default in the schema. One that
  // lacks a default fails here.
  expect(profileSchema.parse(profileWith({ preferences: {} })).preferences).toEqual(DEFAULT_PREFERENCES)
  for (const keyCount of [6, 15, 32]) {
    const config = defaultStreamDeckConfig(keyCount)
    expect(streamDeckConfigSchema.parse(config)).toEqual(config)
  }
})

test('a bad widget costs a stored profile that widget alone, and fails an imported layout with its place', () => {
  const layout = layoutWith([
    { id: 'h', type: 'hologram', rect },
    fader,
    { ...fader, style: { glow: 3 } },
    { id: 'b', type: 'button', rect, label: 'Go', action: { kind: 'recallScene', sceneId: 's' } },
  ])
  // The hologram has an unknown type, and the third widget a style field that the strict style
  // schema refuses. The other two stay in their order.
  const widgets = profileSchema.parse(profileWith({ layouts: [layout] })).layouts[0]?.pages[0]?.widgets
  expect(widgets).toMatchObject([
    { type: 'fader', binding: 'ch.1/fader', orientation: 'vertical', style: {} },
    { type: 'button', action: { confirm: true } },
  ])
  // The same layout is refused on import. The places count the widgets as given, so the bad ones
  // are 0 and 2.
  const imported = layoutDocumentSchema.safeParse(layout)
  expect(imported.error?.issues.map(({ path }) => path.join('.'))).toEqual([
    'pages.0.widgets.0.type',
    'pages.0.widgets.2.style',
  ])
  expect(messages(layoutDocumentSchema.safeParse(layoutWith([{ ...fader, binding: 'fader' }])))).toEqual([
    'pages.0.widgets.0.binding: Invalid parameter key',
  ])
  expect(layoutDocumentSchema.parse(layoutWith([fader])).pages[0]).toMatchObject({ columns: 48, rows: 27 })
})

test('the limit of 2000 widgets counts those that can be read', () => {
  const full = Array.from({ length: 2000 }, spacer)
  const read = (widgets: unknown[]) => profileSchema.safeParse(profileWith({ layouts: [layoutWith(widgets)] }))
  // 2001 entries are stored, but the unreadable one is dropped before the count, which leaves
  // 2000. With the fader instead, all 2001 can be read and the page is over its limit.
  expect(read([{ type: 'hologram' }, ...full]).data?.layouts[0]?.pages[0]?.widgets).toHaveLength(2000)
  expect(messages(read([...full, fader]))).toEqual(['layouts.0.pages.0.widgets: Too many widgets on a page'])
})

test('mixer buttons keep the first eight that a mixer can show', () => {
  const mute = { action: { kind: 'mute', strip: 'ch.3' } }
  const talk = { label: 'Talk', action: { kind: 'momentary', key: 'ch.40/mute' } }
  const read = (mixerButtons: unknown) => profileSchema.safeParse(profileWith({ mixerButtons })).data?.mixerButtons
  expect(
    read([
      mute,
      { action: { kind: 'dance' } },
      { action: { kind: 'page', target: 'next' } },
      { action: { kind: 'none' } },
      talk,
    ]),
  ).toEqual([mute, talk])
  const groups = Array.from({ length: 20 }, (_, index) => ({ action: { kind: 'muteGroup', group: index + 1 } }))
  // The "none" button goes before the list is cut, so it uses up none of the eight places and
  // groups 1 to 8 remain. Cutting first would leave seven.
  expect(read([{ action: { kind: 'none' } }, ...groups])).toEqual(groups.slice(0, 8))
  // A missing list is read as empty, but something that isn't a list fails the profile.
  expect(read(undefined)).toEqual([])
  expect(read('none')).toBeUndefined()
})

// Null fails because a default steps in only for undefined. The policy here leaves out deny, which
// has a default, so the unknown grant alone is at fault.
test.each([
  ['no users', { users: [] }],
  [
    'an unknown capability',
    {
      users: [
        {
          id: 'a',
          name: 'A',
          policy: {
            role: 'engineer',
            grant: ['mix.all'],
            scope: { strips: 'all', sendTargets: 'all', visibleKinds: 'all' },
          },
        },
      ],
    },
  ],
  ['a preference out of bounds', { preferences: { meterFps: 5 } }],
  ['null for a preference', { preferences: { meterFps: null } }],
  ['a bad theme', { themes: [{ id: 'x' }] }],
])('%s fails the profile', (_, changes) => {
  expect(profileSchema.safeParse(profileWith(changes)).success).toBe(false)
})

test('a profile of another release is recognised by its version', () => {
  expect(profileSchema.safeParse(profileWith({ schemaVersion: 2 })).error?.issues[0]?.path).toEqual(['schemaVersion'])
})

test('a Stream Deck key that can’t be read is dropped alone', () => {
  const config = (keys: object) => ({ enabled: true, brightness: 70, pages: [{ name: 'One', keys }] })
  const read = streamDeckConfigSchema.parse(
    config({
      3: { action: { kind: 'toggle', key: 'ch.01/mute' } },
      4: { action: { kind: 'dance' } },
      5: { action: { kind: 'set', key: 'ch.1/name', value: 'x'.repeat(65) } },
    }),
  )
  // Key 4 has an unknown kind and key 5 a text of 65 characters, so both go, while key 3 stays
  // with its address normalised. A key number of 100 is another matter: it fails the whole
  // configuration.
  expect(read.pages[0]?.keys).toEqual({ 3: { action: { kind: 'toggle', key: 'ch.1/mute' } } })
  expect(streamDeckConfigSchema.safeParse(config({ 100: { action: { kind: 'none' } } })).success).toBe(false)
})

test('the designer offers its widgets in this order', () => {
  expect(WIDGET_TYPES.join(' ')).toBe(
    'fader meter button muteButton soloButton label text image sceneButton navButton container spacer rta',
  )
})
